/*
 * Follows goods through the panels of the village: they are produced in a factory, stored in the
 * warehouse or the bag, sold, or made from a recipe. The tests reach most icons by names that
 * contain the product ID, and compare the shown amounts with the stock of the tribe. Production
 * and sales are confirmed by the server, so a test waits for replies or for a certain text before
 * it checks the result. Several expected numbers depend on the goods that the entered village
 * already has.
 */
#include "app/openers/GoodsOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "tests/world/InVillage.h"
#include "ui/home/goods/UIFactory.h"
#include "ui/home/goods/UIFactoryItems.h"

namespace {

class GoodsPanels : public InVillage {
 protected:
  // The same IDs occur as plain numbers in object names such as "MakeItem_3601", so both have to
  // be changed together.
  static constexpr int Millet = 3101, Flatbread = 3001, RiceBall = 3003, Handle = 3601, Bracer = 4001;

  static int Stock(int product) { return Tribe().GetRemainProductStorage(product); }
  static std::string Stored(int product) { return "Stored_" + std::to_string(product); }

  void OpenPanelOf(int building) {
    Tap(building);
    ClickSoon("BtnOperation");
    Run(0.5f);
  }
  // Needs an open factory panel. After the reply, the ingredients have left the stock and the
  // product is in the queue.
  void Queue(int product) {
    ClickSoon("FactoryItem_" + std::to_string(product) + "/UIBtnMsgClick");
    Frame();
    Snap("FactoryPage");
    Click("UIBtnProduceCurrent");
    AwaitReplies();
  }
  void OpenStored(int tab, int product) {
    // Opens the tab first, because a tab shows just its own goods and the icon could not be
    // clicked from another one.
    ClickSoon("BtnGroupList" + std::to_string(tab));
    ClickSoon(Stored(product));
    Run(0.5f);
  }
};

// Puts three products into the queue of the bakery, cancels one, pays for a missing ingredient with diamonds, and at
// last pays to finish all.
TEST_F(GoodsPanels, ProductsCanBeQueuedCancelledAndFinishedForDiamonds) {
  Enter("grown");
  OpenPanelOf(Bakery);
  std::vector<int> listed;
  for (const auto& icon : UIManager::Find<UIFactory>()->CurItemList()) listed.push_back(icon->ProductID);
  // The order counts as well, and the locked product is listed with the others; its icon names the
  // grade it needs and cannot be clicked.
  EXPECT_EQ(listed, (std::vector{3001, 3002, 3003, 3004, 3005}));
  EXPECT_EQ(Read("FactoryItem_3005/UILabelLock"), "需要烤饼屋达到5级");
  EXPECT_FALSE(IsShown("FactoryItem_3005/UIBtnMsgClick"));
  Snap("FactoryEmpty");

  const int pies = Stock(3004), millet = Stock(Millet), diamonds = Tribe().Diamond;
  Queue(3004);
  Queue(Flatbread);
  // Ingredients are taken when a product is queued, not when its production begins: 8 millet for
  // the first and 3 for the flatbread.
  EXPECT_EQ(Stock(Millet), millet - 8 - 3);
  // Cancels the waiting flatbread, which returns its 3 millet. The product in work keeps its 8.
  Click("WaitingRoot/UIBtnMinus");
  AwaitReplies();
  EXPECT_EQ(Stock(Millet), millet - 8);

  Queue(RiceBall);  // the tribe has too few fish for this product
  ClickSoon("UIDiamondInstead/UIBtnConfirm");
  AwaitReplies();
  EXPECT_LT(Tribe().Diamond, diamonds);
  // The queue holds product 3004 and the rice ball, as the flatbread was cancelled.
  EXPECT_EQ(Read("UILabelProducing"), FormatText("2/{0}", RecordOf(Bakery).QueueNum()));
  Run(1);
  Snap("Factory");

  Click("UIFactory/UIBtnClose");
  Run(0.5f);
  const std::string time = Read("UIBuildingInWork/UILabelTime");
  Snap("InWork");
  LetPass(60);
  Frame();
  EXPECT_NE(Read("UIBuildingInWork/UILabelTime"), time);

  OpenPanelOf(Bakery);
  // Reads the purse again, because diamonds were already spent on the missing fish and would
  // otherwise be counted into this price.
  const int purse = Tribe().Diamond, price = std::stoi(Read("UIFactory/UILabelFinish"));
  Click("UIFactory/UIBtnFinish");
  // One payment has to finish the whole queue, the waiting rice ball as well as the product in
  // work.
  Await([&] { return Stock(3004) == pies + 1 && Stock(RiceBall) == 1; });
  EXPECT_EQ(purse - Tribe().Diamond, price);
  EXPECT_FALSE(IsShown("CurWorkingItem"));
}

TEST_F(GoodsPanels, AFactoryShowsWhatOrdersStillNeedAndCanMakeItAtOnce) {
  Enter("grown");
  OpenPanelOf(Bakery);
  const std::string need = "FactoryItem_3003/UILabelNeedNum", at_once = "FactoryItem_3003/UIBtnProduceNow";
  EXPECT_EQ(Read(need), "需要×2");
  // Without fish the button must produce nothing and name the missing ingredient. The same click
  // succeeds after the gift and lowers the need from 2 to 1.
  Click(at_once);
  AwaitReplies();
  EXPECT_EQ(Said("还差海鱼"), 1);

  sandbox.Tell("game give 3201 10");  // gives the tribe 10 fish
  Click(at_once);
  AwaitText(need, "需要×1");
  EXPECT_TRUE(IsShown("UIPopGetReward"));
  Run(0.3f);
  Click(at_once);  // the message about the reward does not cover this button
}

// The longer the player holds "plus", the larger are the steps: 10, then 100, then 1000.
TEST_F(GoodsPanels, ALongPressOnPlusCountsFasterAndFasterAndThatAmountIsSold) {
  Enter("grown");
  sandbox.Tell("game give 3001 2400");  // gives the tribe 2400 loaves of flatbread
  AwaitReplies();
  OpenPanelOf(Warehouse);
  // The bracer belongs to the bag, so the warehouse must not list it.
  EXPECT_FALSE(IsShown(Stored(Bracer)));
  Snap("Warehouse");
  OpenStored(2, Flatbread);
  EXPECT_FALSE(IsShown(Stored(Millet)));

  Press("UIBtnPlus");
  for (const auto& [seconds, count] :
       {std::pair(0.4f, "10"), {1.8f, "100"}, {0.2f, "200"}, {1.6f, "1000"}, {0.2f, "2000"}}) {
    // The times add up over one unbroken press, to 0.4, 2.2, 2.4, 4.0 and 4.2 seconds. Changing
    // one of them shifts the checks after it.
    Run(seconds);
    EXPECT_EQ(Read("UILabelSellNums"), count);
  }
  Run(0.5f);
  Release("UIBtnPlus");
  // The next step of 1000 would lead to 3000, but the count stops at the stock: 100 loaves from
  // the village and 2400 from the gift.
  EXPECT_EQ(Read("UILabelSellNums"), "2500");
  Click("UIBtnMinus");  // the long press has ended, so this click counts
  EXPECT_EQ(Read("UILabelSellNums"), "2499");
  Snap("Sell");

  const int money = Tribe().Money(), price = std::stoi(Read("UIPriceItemSell"));
  Click("UIBtnSell");
  // 2499 of 2500 loaves are sold, which leaves 1.
  AwaitText("UIProductInfoWarehouse/UILabelCount", "1");
  EXPECT_EQ(Tribe().Money(), money + price);
  EXPECT_EQ(Read(Stored(Flatbread)), "1");

  // Sells the last loaf. With nothing left to show, the panel closes itself and the icon leaves
  // the warehouse.
  ClickSoon("UIBtnPlus");
  ClickSoon("UIBtnSell");
  Await([] { return !IsShown("UIProductInfoWarehouse"); });
  EXPECT_FALSE(IsShown(Stored(Flatbread)));
}

TEST_F(GoodsPanels, AnEmptyTabShowsATextInsteadOfGoods) {
  Enter("young");
  OpenPanelOf(Warehouse);
  ClickSoon("BtnGroupList3");
  Frame();
  Snap("WarehouseEmpty");
  EXPECT_TRUE(IsShown("UILabelEmpty"));
}

TEST_F(GoodsPanels, ARefusedSaleCanBeTriedAgain) {
  Enter("grown");
  OpenPanelOf(Warehouse);
  OpenStored(2, Flatbread);
  Click("UIBtnPlus");
  bool has_failed = false;
  // Reacts to a failed sale and to no other request; |= keeps the flag set if another failure
  // follows.
  Listen(Requests::OnRequestFailed, [&](NetProtocol id) { has_failed |= id == NetProtocol::EVENT_MGS_SELL_PRODUCT; });
  sandbox.Tell("game refusing");
  Click("UIBtnSell");
  // The refusal has to arrive before the server is switched back, or the first sale might still
  // succeed.
  Await([&] { return has_failed; });
  sandbox.Tell("game good");
  Logged();
  // Clicks again without choosing an amount, so the panel must have kept the 1 from before. The
  // stock then falls from 100 to 99.
  ClickSoon("UIBtnSell");
  AwaitText("UIProductInfoWarehouse/UILabelCount", "99");
}

// A bracer needs a handle, and a handle needs wood. The player looks at the recipes one after the other, goes back, and
// makes the bracer.
TEST_F(GoodsPanels, ThePlayerCanFollowARecipeToItsIngredientsAndMakeTheProduct) {
  Enter("grown");
  OpenPanelOf(Warehouse);
  Click("TabBag");
  Run(0.5f);
  EXPECT_FALSE(IsShown(Stored(Millet)));
  Snap("Bag");
  OpenStored(1, Bracer);
  Snap("Item");
  Click("UIBtnShowMake");
  Run(0.5f);
  Snap("Recipe");
  // Each click on an ingredient goes one level deeper, from the bracer to the handle and on to the
  // wood. Wood has no recipe, so its page offers no button to make it.
  Click("MakeItem_3601/UIBtnIcon");
  EXPECT_EQ(Read("UILabelTitleFrom"), "硬木柄的来源");
  Click("MakeItem_5/UIBtnIcon");
  EXPECT_EQ(Read("UILabelTitleFrom"), "木材的来源");
  EXPECT_FALSE(IsShown("UIBtnMake"));
  // Goes from the wood straight back to the bracer, over two levels. The path must be cut to this
  // one entry and not grow by another.
  Click("NaviRoot/UIBtnIcon");
  EXPECT_EQ(Read("UILabelTitleFrom"), "硬木护臂的来源");
  EXPECT_EQ(Hand::Find("NaviRoot")->Children().size(), 1u);
  Click("MakeItem_4101/UIBtnIcon");
  EXPECT_TRUE(IsShown("UIItemTaskSlot"));
  Snap("Sources");
  Click("UIBtnReturn");

  const int bracers = Stock(Bracer);
  Click("UIBtnMake");
  AwaitText("UIProductInfo/UILabelCount", std::to_string(bracers + 1));
  // The village starts with 100 handles, and one bracer uses up one.
  EXPECT_EQ(Stock(Handle), 99);
  Run(0.2f);
  Snap("Made");
  // Closes the recipe but leaves the product panel and the bag open, so these two are closed
  // separately below.
  Click("BtnReturn");
  Run(0.5f);
  EXPECT_FALSE(IsShown("UILabelTitleFrom"));

  Click("UIProductInfo/UIBtnClose");
  Click("UIBag/UIBtnClose");
  Frame();
  EXPECT_FALSE(IsShown("UIWareHouseBtn"));
  // The mask must go with the last panel.
  EXPECT_FALSE(IsShown("UIMask"));
}

TEST_F(GoodsPanels, NoProductIsMadeWithoutAConnection) {
  Enter("grown");
  UIManager::ShowResourceBagProdInfo(DataBank().GetProductData(Bracer));
  ClickSoon("UIBtnShowMake");
  AwaitShown("UIBtnMake");
  NetworkDispatcher::DisconnectGameServer();
  // Calls the button itself instead of touching the screen, so nothing that lies over it can catch
  // the click.
  Hand::Find("UIBtnMake")->Get<Button>()->Click();
  // The full 100 shows that no ingredient is taken in advance for a request that cannot be sent.
  EXPECT_EQ(Stock(Handle), 100);
  Logged();
}

TEST_F(GoodsPanels, TheGoToButtonLeadsToTheBuildingThatMakesTheProduct) {
  Enter("grown");
  OpenPanelOf(Warehouse);
  OpenStored(2, Flatbread);
  Click("UIBtnGoto");
  Run(2);
  EXPECT_FALSE(IsShown("UIWareHouseBtn"));
  // Measures the tolerance by the bakery itself, so the camera need not stand exactly over its
  // position.
  EXPECT_NEAR(CameraX(), Standing(Bakery).Object().Position.x, Standing(Bakery).BodyRect.x);
  Snap("GoTo");
}

// `Case` lists a product and what its panel has to show: tips, the source, a button that leads there, and a production
// time.
TEST_F(GoodsPanels, EachTypeOfProductShowsWhereItComesFrom) {
  struct Case {
    int Product;
    const char *Tips, *Source;
    bool HasWay, TakesTime = false;
  };
  // Read returns this text for a label that is not shown, so hidden and visible labels can be
  // compared in the same way.
  constexpr const char* None = "(hidden)";
  Enter("grown");
  for (const Case& each :
       {Case{8, None, "占领岛屿", false}, Case{5001, None, "海边的巨蛋", true},
        Case{3102, "在椰子林里成熟后收获", None, false}, Case{3201, None, None, false},
        Case{3401, "在烧烤架里制作", None, true, true}, Case{6, "打赢关卡就能收集到灵魂", None, false}}) {
    // Adds the product ID to a failure message, as the cases share the same checks.
    SCOPED_TRACE(each.Product);
    UIManager::ShowProduceProdInfo(DataBank().GetProductData(each.Product));
    Run(0.3f);
    EXPECT_EQ(Read("UILabelProduceTips"), each.Tips);
    EXPECT_EQ(Read("SourceItem"), each.Source);
    EXPECT_EQ(IsShown("UIBtnGoto"), each.HasWay);
    EXPECT_EQ(IsShown("UILabelTime"), each.TakesTime);  // not shown for products that are gathered
    Snap("Product" + std::to_string(each.Product));
  }
  // Without a product there is no panel, and the caller gets a null pointer.
  EXPECT_EQ(UIManager::ShowProduceProdInfo(nullptr), nullptr);

  UIManager::ShowUIProduceFromInfo(DataBank().GetProductData(5004));
  Run(0.5f);
  EXPECT_TRUE(IsShown("UIItemTaskSlot"));
  Snap("SpiritSources");
}

TEST_F(GoodsPanels, ALongPressOnAChipDescribesItsProductUntilTheRelease) {
  Enter("grown");
  ClickSoon("BtnBag");
  ClickSoon("BtnGroupList1");
  Run(0.5f);
  // Holds the icon instead of clicking it, which shows the description; the release must remove it
  // at once, since no time runs before the last check.
  Press(Stored(Bracer));
  Run(0.5f);
  EXPECT_EQ(Read("UIProductPop/UILabelTitle"), "硬木护臂");
  Snap("HeldChip");
  Release(Stored(Bracer));
  EXPECT_FALSE(IsShown("UIProductPop"));
}

}  // namespace
