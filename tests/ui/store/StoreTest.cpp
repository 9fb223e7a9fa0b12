/*
 * Buys goods, power and diamonds in a running game and checks the tribe's possessions, the
 * messages and the panels that remain open. The sandbox plays the server and can be told to
 * refuse, fall silent or close. StoreOnAPhone adds a shop and a video player whose answers the
 * test gives itself. A payment there has two halves: Shop.Answer ends it on the phone, and the
 * command "game pay" brings what was bought. Replies come later, so tests wait for them before
 * they compare amounts.
 */
#include <gmock/gmock.h>

#include "app/Common.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "app/scenes/Advertisements.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/model/ClipPlayer.h"
#include "platform/model/Renderer.h"
#include "tests/support/AtHome.h"
#include "tests/support/PhoneKits.h"
#include "ui/store/UIMainStore.h"
#include "ui/store/UIOnlineReward.h"
#include "ui/store/UIStoreContentBase.h"
#include "world/WorldManager.h"

namespace {

class Store : public AtHome {
 protected:
  // Clicks and waits for the animations of the panels.
  static void Tap(std::string_view name) {
    Click(name);
    Run(0.6f);
  }
  // Finds out by really clicking, and takes an empty result as success. The object receives that
  // click, so this is not a mere query.
  static bool IsInTheMiddle(std::string_view name) { return Hand::Click(name).empty(); }
};

// PhoneKits stands first among the bases, so the shop and the video player exist before the game
// is set up and are destroyed after it. The inheritance is private, and tests get just the two
// names below.
class StoreOnAPhone : private PhoneKits, public Store {
 protected:
  using PhoneKits::Shop;
  using PhoneKits::Video;
  // Reports the reward for a video that the test has started before, then lets everything that
  // follows from it finish, so that the next step finds the panels at rest.
  void WatchToTheEnd() {
    Video.Tell(VideoNotice::Reward);
    AwaitReplies();
    AwaitReplies();  // after the reward, the client also asks how many videos are left today
    Run(4);          // waits until the message about the reward has closed
  }
};

// The store has a button for each type of goods, such as buildings that gather, workshops and horses.
TEST_F(Store, EachButtonOpensItsShopAndThePlayerCanReturn) {
  Enter("grown");
  Tap("BtnStore");
  Snap("Tabs");
  EXPECT_EQ(Read("StoreBuilding105/UILabelNUms"), "4") << "the tribe has too few fish for more buildings";
  EXPECT_TRUE(IsShown("StoreBuilding1000"));
  EXPECT_FALSE(IsShown("StoreBuilding102")) << "no buildings of this type are ever sold";
  Tap("StoreBuilding106/UIBtnCatelog");
  Snap("Buildings");
  // The text says that another one can be built from grade 13 on. Until then the goods stay in the
  // list, but without a button to buy them.
  EXPECT_EQ(Read("Goods507/UILabelTips"), "部落13级后可以再建");
  EXPECT_FALSE(IsShown("Goods507/UIBtnBuy"));
  // A drag by -200 goes to the left, so x has to become smaller. How far the list scrolls is left
  // open.
  const float place = Hand::Find("Goods505")->WorldPosition().x;
  Drag("Goods505/ItemIcon", {-200, 0});  // the list has to scroll although the finger is on an icon
  EXPECT_LT(Hand::Find("Goods505")->WorldPosition().x, place);
  Tap("UIBtnReturn");
  Tap("StoreHorse/UIBtnCatelog");
  Snap("Horses");
  EXPECT_TRUE(Hand::Find("UIStoreContentBase")->GetBelow<ClipPlayer>()->IsPlaying("Idle"));
  // UIBtnReturn above led from a shop back to the list of shops. Back closes the whole store
  // instead, even from within a shop.
  Back();
  Run(1);
  EXPECT_EQ(UIManager::Find<UIMainStore>(), nullptr);

  Tap("BtnStore");
  Tap("StoreHorse/UIBtnCatelog");
  EXPECT_EQ(Read("Goods7002/LablePrice"), "") << "the tribe already has this horse";
  EXPECT_EQ(Read("Goods7003/LablePrice"), "150");
  // For a horse that the tribe already has, the button opens the board of horses and closes the
  // store.
  Tap("Goods7002/UIBtnBuy");
  Snap("HorseBoard");
  EXPECT_EQ(Read("CurInfo/UILabelName"), "斑纹野猪");
  EXPECT_EQ(UIManager::Find<UIMainStore>(), nullptr);
  EXPECT_TRUE(IsShown("Horse_7001"));
}

TEST_F(Store, OfAModelWithAGroundPlateOnlyThePlateIsShown) {
  Enter("grown");
  SceneObject& part = WorldManager::GetHorseMesh(7001)->AllBelow<Renderer>().back()->Object();
  const std::string name = part.Name();
  part.SetName("DiMian");  // makes this part a ground plate; no model in content/ has one
  Tap("BtnStore");
  Tap("StoreHorse/UIBtnCatelog");
  // The mesh comes from WorldManager and can be used again, so it gets its name back. This happens
  // before the assertions, because a failing ASSERT_NE leaves the test at once.
  part.SetName(name);

  const SceneObject* article = SceneObject::Find("Goods7001");
  ASSERT_NE(article, nullptr);
  EXPECT_EQ(std::ranges::count_if(article->FindBelow("ModelRoot")->AllBelow<Renderer>(), &Renderer::IsOn), 1);
}

// A second lumberyard costs 100 wood more than the tribe has. The player pays for the missing wood with diamonds.
TEST_F(Store, ASecondBuildingOfAKindIsBoughtAtTheRequiredGrade) {
  Enter("young");
  sandbox.Tell("game give 7 200");  // gives the tribe 200 points of experience
  // The experience raises the tribe's grade, and the message about it has to be closed before the
  // store can be used.
  ClickSoon("UIPopTribeUpgrade/BtnClose");
  Run(0.6f);
  UIManager::ShowStore(ShopType::Building, BuildingType::Production);
  Run(0.6f);
  // One building of this kind stands and two are allowed at the new grade.
  EXPECT_EQ(Read("Goods501/LableCount"), "1/2");
  EXPECT_EQ(Read("Goods504/UILabelTips"), "部落9级后可以再建");

  sandbox.Tell("game give 4 4800");    // gives the tribe 4800 coins
  sandbox.Tell("game give 5 3000");    // gives the tribe 3000 pieces of wood
  sandbox.Tell("game give 3101 300");  // gives the tribe 300 units of millet
  // Waits for the last of the three gifts only. This relies on their arriving in the order in
  // which they were sent.
  Await([] { return Tribe().ValidStorage(3101, 300); });
  Snap("BuildingTooDear");
  EXPECT_EQ(Read("Goods501/UILabelInfo"), "还差木材100");
  Tap("Goods501/UIBtnBuy");
  Snap("BuildingForDiamonds");
  const int diamonds = Tribe().Diamond;
  Click("UIDiamondInstead/UIBtnConfirm");
  AwaitReplies();
  EXPECT_LT(Tribe().Diamond, diamonds);
  // All the wood is spent and the diamonds cover the missing 100, so nothing is left over.
  EXPECT_EQ(Tribe().Woods(), 0);
  EXPECT_EQ(UIManager::Find<UIMainStore>(), nullptr);
  EXPECT_EQ(Tribe().FindBuildingInstsByProtoID(501).size(), 2u);
  // The new building is the last of its kind in the list and waits in the state before
  // construction.
  EXPECT_EQ(Tribe().FindBuildingInstsByProtoID(501).back()->MyState(), BuildingInstState::PreBuild);
}

TEST_F(Store, MoneyIsBoughtForDiamonds) {
  Enter("young");
  const int money = Tribe().Money(), diamonds = Tribe().Diamond;
  Tap("UISpriteIconMoney");
  Snap("MoneyTips");
  EXPECT_NE(Read("UILabelProduceHome"), "0");
  Tap("UIBtnPlusMoney");
  Snap("Money");
  // The shop for money must not contain goods of other shops: 1 belongs to the treasures and 211
  // to the wood.
  EXPECT_FALSE(IsShown("Goods1") || IsShown("Goods211"));
  Click("Goods201/UIBtnBuy");
  AwaitShown("UIPopPurchaseCompleted");
  Run(0.6f);
  Snap("Purchased");
  // These goods give 500 coins for 50 diamonds. The label is awaited, because it may not show the
  // new amount at once.
  AwaitText("UILabelMoney", std::to_string(money + 500));
  EXPECT_EQ(Read("UILabelDiamond"), std::to_string(diamonds - 50));
}

TEST_F(Store, TheShopStaysOpenIfAPurchaseIsImpossible) {
  Enter("young");
  // 60 diamonds are too few for Goods202 but enough for Goods201, which costs 50. The last
  // purchase below therefore fails for want of a connection and not of diamonds.
  Tribe().UpdateClientDiamonds(60);
  UIManager::ShowStore(ShopType::Treasure, 0);
  Run(0.6f);
  Snap("Treasure");
  Tap("Goods1/UIBtnBuy");
  EXPECT_TRUE(Said(Texts::Get("PaymentNotAvailable")));
  // The flag must not stay set after an impossible payment, as a running payment makes the store
  // ignore further ones.
  EXPECT_FALSE(Common::Instance->IsStorePaying);

  UIManager::ShowStore(ShopType::Treasure, ProductType::Money);
  Run(0.6f);
  Tap("Goods202/UIBtnBuy");
  EXPECT_TRUE(Said("钻石不够!"));

  sandbox.Tell("game close");
  AwaitShown("ConnectingDlg");
  // The dialog about the connection is open by now, so the click goes straight to the button
  // instead of to a place on the screen.
  Hand::Find("Goods201/UIBtnBuy")->Get<Button>()->Click();
  Frame();
  EXPECT_TRUE(IsShown("Goods201"));
  EXPECT_EQ(Tribe().Diamond, 60);
}

TEST_F(Store, ARefusedOrUnansweredPurchaseChangesNothing) {
  Enter("young");
  const int diamonds = Tribe().Diamond;
  int failures = 0;
  Listener ear;
  // Requests of other kinds may fail too, above all when the connection drops. The comparison adds
  // 1 for a purchase and 0 for anything else.
  ear.Listen(Requests::OnRequestFailed,
             [&failures](NetProtocol id) { failures += id == NetProtocol::EVENT_MGS_FINISH_GOODSINST_PURCHASEBYCODE; });
  // The shop is opened while the server still answers, and the command follows just before the
  // purchase. So the purchase is what meets the changed server.
  const auto buy_while = [this](const char* server_is) {
    ClickSoon("UIBtnPlusWoods");
    Run(0.6f);
    sandbox.Tell(server_is);
    Click("Goods211/UIBtnBuy");
  };
  buy_while("game refusing");
  Await([&failures] { return failures == 1; });
  // The server has to answer normally again before the second attempt, or the shop would be opened
  // under the wrong conditions.
  sandbox.Tell("game good");
  buy_while("game silent");
  Run(1);
  // A silent server never refuses, so the request stays open until the connection is lost. That
  // loss has to count as its failure.
  sandbox.Tell("game drop");
  Await([&failures] { return failures == 2; });
  EXPECT_FALSE(IsShown("UIPopPurchaseCompleted"));
  EXPECT_EQ(Tribe().Diamond, diamonds);
  Logged();
}

TEST_F(Store, NothingCanBeBoughtWhileVisitingAnotherTribe) {
  Enter("grown");
  VisitAFriend();
  const int diamonds = Tribe().Diamond;
  Tap("UIBtnPlusMoney");
  Click("Goods201/UIBtnBuy");
  EXPECT_TRUE(Said(Texts::Get("BuyAtHome")));
  // If a purchase had been sent by mistake, its reply would have arrived after this wait and the
  // diamonds would differ.
  AwaitReplies();
  EXPECT_TRUE(IsShown("Goods201"));
  EXPECT_EQ(Tribe().Diamond, diamonds);
}

TEST_F(Store, AnOrderWithoutGoodsShowsNoMessage) {
  Enter("young");
  // The goods are absent for both codes, the one that looks like a real code and the unknown one.
  // Neither call may fail or open the message.
  for (const char* code : {"d60", "unknown"}) StoreMessages::OnSendPurchaseOrderCompleteData(3, code, std::nullopt);
  EXPECT_FALSE(IsShown("UIPopPurchaseCompleted"));
}

TEST_F(Store, ArrowsAndDragsTurnThePagesOfPrivileges) {
  Enter("grown");
  Tap("UIBtnPay");
  Run(1);
  Snap("Privileges");
  EXPECT_TRUE(IsInTheMiddle("Vip3"));
  EXPECT_EQ(Read("Vip3/TitleLabel"), "3");
  Tap("BtnRight");
  Run(1);
  EXPECT_TRUE(IsInTheMiddle("Vip4"));
  // A drag to the right brings back the page on the left, so Vip4 gives way to Vip3.
  Drag("Vip4", {300, 0});
  Run(2);
  EXPECT_TRUE(IsInTheMiddle("Vip3"));
  // Three steps lead from page 3 over 2 and 1 to 0. That is the first page, so the arrow to the
  // left has to vanish there.
  for (int turn = 0; turn < 3; ++turn) Tap("BtnLeft");
  EXPECT_TRUE(IsInTheMiddle("Vip0"));
  EXPECT_FALSE(IsShown("BtnLeft"));
}

TEST_F(Store, TheMonthCardGivesDiamondsOnceADay) {
  Enter("grown");
  const int diamonds = Tribe().Diamond;
  Tap("UIBtnPlusDiamond");
  Snap("Diamonds");
  const int days = std::stoi(Read("UILabelTime"));
  Click("UIBtnGetReward");
  AwaitReplies();
  EXPECT_EQ(Tribe().Diamond, diamonds + CommonManager::MyCommonData().MonthlyCardDiamonds);
  EXPECT_FALSE(IsShown("UIBtnGetReward"));
  // Taking today's diamonds uses up one day of the card, and the button is gone until the next.
  EXPECT_EQ(Read("UILabelTime"), std::to_string(days - 1));
}

TEST_F(Store, PowerBecomesMoreExpensiveUntilTheDailyLimit) {
  Enter("young");
  sandbox.Tell("game take 50 " + std::to_string(Tribe().Power - 5));  // leaves 5 points of power
  AwaitText("UILabelPower", "5");
  Tap("UIBtnPlusPower");
  const std::string time = Read("UILabelRemainTime");
  // Nothing is tapped here: the remaining time has to change by itself while the dialog is open.
  Await([&time] { return Read("UILabelRemainTime") != time; });
  Snap("Power");
  EXPECT_FALSE(IsShown("UIBtnBuyPowerAD")) << "this machine cannot play videos";
  const int power = Tribe().Power;
  std::vector<int> prices;
  // The button vanishes at the daily limit, which ends the loop. The bound of 9 ends it too if the
  // button never vanishes.
  while (IsShown("UIBuyPowerDialog/UIBtnBuy") && prices.size() < 9) {
    prices.push_back(std::stoi(Read("UIPriceItemDiamonds")));
    Click("UIBuyPowerDialog/UIBtnBuy");
    AwaitReplies();
  }
  // Both prices are read by index below, so the test has to stop here if there are not exactly
  // two.
  ASSERT_EQ(prices.size(), 2u);
  Snap("PowerUsedUp");
  EXPECT_LT(prices[0], prices[1]);
  EXPECT_EQ(Tribe().Power, power + 2 * CommonManager::MyCommonData().BuyPowerNums);
}

TEST_F(Store, WithoutVideosTheOffersNeedACodeThatReplacesThem) {
  Enter("young");
  const int diamonds = Tribe().Diamond;
  Tap("BtnMore");
  EXPECT_FALSE(IsShown("BtnVideo") || IsShown("BtnOffers"));
  // The code unlocks the offers but not the video button. After it, an offer gives its reward
  // without any video.
  StoreMessages::SubmitTribeUseGiftCard(Tribe().ID, "NOADS030");
  AwaitReplies();
  EXPECT_FALSE(IsShown("BtnVideo"));
  Tap("BtnOffers");
  Snap("Offers");
  Click("BtnDiamonds");
  AwaitReplies();
  EXPECT_GT(Tribe().Diamond, diamonds);
}

TEST_F(Store, ALockedBuildingSaysWhichGradeItNeeds) {
  Enter("young");
  Tap("BtnStore");
  Tap("StoreBuilding106/UIBtnCatelog");
  Snap("BuildingsLocked");
  // The text ends with the words for reaching grade 4. Just the end is compared, so the name of
  // what must reach it does not matter.
  EXPECT_THAT(Read("Goods509/UILabelTips"), testing::EndsWith("达到4级"));
  EXPECT_FALSE(IsShown("Goods509/LableCount"));
}

TEST_F(Store, TheOnlineRewardCountsDown) {
  Enter("young");
  UIManager::Show<UIOnlineReward>();
  Run(1);
  Snap("OnlineReward");
  EXPECT_TRUE(IsShown("TimeLabel"));
  EXPECT_FALSE(IsShown("BtnGet"));
  // Ends the countdown at once. The button has to take its place without the panel being opened
  // again.
  Tribe().SetRemainOnlineRewardTime(0);
  AwaitShown("BtnGet");
  Tap("BtnGet");
  EXPECT_FALSE(IsShown("UIOnlineReward"));
}

// While a payment is running, the game must not send heartbeats.
TEST_F(StoreOnAPhone, APaymentBringsDiamondsAndANewVipLevel) {
  Enter("young");
  const int diamonds = Tribe().Diamond;
  Tap("UIBtnPlusDiamond");
  Tap("Goods2/UIBtnBuy");
  Tap("Goods1/UIBtnBuy");  // is ignored, because the first payment is still running
  // Besides the goods, the order names the account, the tribe and the server, so the payment can
  // be assigned to the right tribe. The code d300 brings the 300 diamonds checked below.
  const std::string order =
      FormatText("d300,30,{0},{1},{2}", AccountInfo::AccountID, Tribe().ID, TribeMessages::GetConnectedGameServerID());
  ASSERT_THAT(Shop.Orders, testing::ElementsAre(order));

  // Replies to earlier requests must be in before the counting starts, or a heartbeat sent before
  // the payment would be counted.
  AwaitReplies();
  int heartbeats = 0;
  Listener ear;
  ear.Listen(TribeMessages::OnSyncDateTimeData, [&heartbeats] { ++heartbeats; });
  Run(40);
  EXPECT_EQ(heartbeats, 0);

  Shop.Answer(true);
  Frame();
  EXPECT_TRUE(Said(Texts::Get("SubmitPaySuccess")));
  EXPECT_FALSE(IsShown("Goods2"));
  // The answer of the shop has closed the purchase on the phone. The diamonds and the VIP level
  // arrive with this command from the server.
  sandbox.Tell("game pay " + order);
  AwaitShown("UIPopVipPlus");
  Run(0.6f);
  Snap("VipPlus");
  EXPECT_EQ(Read("UIPopVipPlus/UILabelName"), "2");
  EXPECT_EQ(Tribe().Diamond, diamonds + 300);
  // Heartbeats resume after the payment. This also proves that the listener works and that the 0
  // above was not due to a deaf one.
  Await([&heartbeats] { return heartbeats > 0; });
  Run(4);
  EXPECT_FALSE(IsShown("UIPopVipPlus") || IsShown("UIPopPurchaseCompleted"));
}

TEST_F(StoreOnAPhone, ANewVipLevelIsShownEvenIfTheMessageOfTheLastOneIsJustClosing) {
  Enter("young");
  UIManager::ShowVipPlus();
  Frame();
  UIManager::CloseVipPlus();
  // Closing and showing follow each other without a frame between them, so the first message is
  // still on its way out. Its end must not take the second one with it, which the run of 0.6
  // leaves time to reveal.
  UIManager::ShowVipPlus();
  Run(0.6f);
  EXPECT_TRUE(IsShown("UIPopVipPlus"));
}

TEST_F(StoreOnAPhone, TheResultOfAPaymentIsHandledEvenIfTheStoreHasClosed) {
  Enter("young");
  Tap("UIBtnPlusDiamond");
  Tap("MyStoreItem/UIBtnBuy");
  Shop.Answer(false);
  EXPECT_TRUE(Said(Texts::Get("PaymentFailed")));
  // A failed payment has to release the store, so that the same goods can be ordered again. This
  // second order is the one at index 1 below.
  Tap("MyStoreItem/UIBtnBuy");
  Tap("UIBtnClose");
  // The store is already closed when the answer comes, yet the payment still has to be marked as
  // finished.
  Shop.Answer(true);
  EXPECT_FALSE(Common::Instance->IsStorePaying);
  sandbox.Tell("game pay " + Shop.Orders.at(1));
  Await([] { return Tribe().ValidMonthlyCardExpiration(); });
}

TEST_F(StoreOnAPhone, AVideoIsLoadedOnceAndRewardedAtItsEnd) {
  Enter("young");
  const int diamonds = Tribe().Diamond;
  Tap("BtnMore");
  Tap("BtnVideo");
  Tap("BtnVideo");
  EXPECT_TRUE(Said("加载广告中,稍后自动播放"));
  // The two taps above may load the video just once. When it is ready, it starts without another
  // tap.
  Video.Tell(VideoNotice::Loaded);
  EXPECT_EQ(std::pair(Video.Loads, Video.Shown), std::pair(1, 1));
  Video.Tell(VideoNotice::VideoClosed);  // the player closes the video before its end
  AwaitReplies();
  EXPECT_EQ(Tribe().Diamond, diamonds);
  WatchToTheEnd();
  EXPECT_GT(Tribe().Diamond, diamonds);
  // The video that was closed early is not counted, so the first reward makes it 1 of 20.
  EXPECT_EQ(Read("countLabel"), "1/20");
}

TEST_F(StoreOnAPhone, EachOfferGivesItsRewardAndThenHasACoolDown) {
  Enter("young");
  // A video is ready at once, so no notice about loading is needed before it is shown.
  Video.Ready = true;
  const int diamonds = Tribe().Diamond, power = Tribe().Power;
  Tap("BtnMore");
  Tap("BtnOffers");
  for (const char* offer : {"BtnDiamonds", "BtnPower", "BtnFragments"}) {
    // Every reward starts a cool-down that would block the next offer. Setting its end to the
    // present time lifts it.
    AccountInfo::LastSeeAdTime2 = Clock::LocalNow();
    ClickSoon(offer);
    WatchToTheEnd();
  }
  EXPECT_GT(Tribe().Diamond, diamonds);
  EXPECT_GT(Tribe().Power, power);
  EXPECT_EQ(Read("CountLable"), "3/20");
  AccountInfo::LastSeeAdTime2 = Clock::LocalNow().AddSeconds(50);
  ClickSoon("BtnPower");
  EXPECT_THAT(Read("PowerLable"), testing::EndsWith("s"));
  // This number is what remains for today, so 0 means that no video is left. The cool-down of 50
  // seconds has not ended yet, but the thanks have to replace its countdown.
  AccountInfo::SeeADCount2 = 0;
  Tap("BtnPower");
  EXPECT_EQ(Read("PowerLable"), "谢谢支持");
  EXPECT_TRUE(Said("广告已看完,明日再来"));
  // Three videos were shown for the three offers. The taps during the cool-down and after the
  // limit started none.
  EXPECT_EQ(Video.Shown, 3);
}

TEST_F(StoreOnAPhone, AVideoGivesPowerAtItsEnd) {
  Enter("young");
  Video.Ready = true;
  const int power = Tribe().Power;
  Tap("UIBtnPlusPower");
  Tap("UIBtnBuyPowerAD");
  // If power were given at the start of the video, it would have arrived after this wait.
  AwaitReplies();
  EXPECT_EQ(Tribe().Power, power);
  WatchToTheEnd();
  EXPECT_EQ(Tribe().Power, power + CommonManager::MyCommonData().BuyPowerNums);
  Tap("UIBtnBuyPowerAD");
  EXPECT_EQ(Video.Shown, 1) << "the next video has a cool-down";
}

TEST_F(StoreOnAPhone, GoodsForAVideoCostNoMoney) {
  Enter("young");
  // This is a copy of the row, so the changed code does not reach the data bank that other tests
  // use. With this code the price is a video instead of money.
  GoodsData goods = DataBank().GoodsDB.Find(ShopType::Treasure)->front();
  goods.Code = "iap_1024";
  UIStoreItem* item = UIManager::Add<UIStoreItem>({.Template = "Store/TreasureItem"}, nullptr, goods);
  Frame();
  EXPECT_EQ(Read("LablePrice"), Texts::Get("SeeAD"));
  item->OnClickBuy();
  EXPECT_EQ(Video.Loads, 1);
  // The purchase goes to the video player and must not reach the shop as well.
  EXPECT_TRUE(Shop.Orders.empty());
}

TEST_F(StoreOnAPhone, AVideoThatDoesNotLoadCanBeTriedAgain) {
  Enter("young");
  Tap("BtnMore");
  Tap("BtnVideo");
  Video.Tell(VideoNotice::LoadFailed);
  EXPECT_TRUE(Said(Texts::Get("VideoLoadFailed")));
  // The same text is awaited again below, so the first message needs time to disappear.
  Run(5);
  Tap("BtnVideo");
  Haste = 20;
  // This time the video player reports nothing, neither success nor failure. The message has to
  // come from the game's own time limit.
  Await([] { return Said(Texts::Get("VideoLoadFailed")); });
  Video.Tell(VideoNotice::Loaded);  // comes too late, because the game has stopped waiting for the video
  // Both attempts loaded a video, but neither showed one: the first failed and the second arrived
  // too late.
  EXPECT_EQ(std::pair(Video.Loads, Video.Shown), std::pair(2, 0));
}

TEST_F(StoreOnAPhone, AVideoWatchedWithoutAConnectionIsRewardedLater) {
  Enter("young");
  Video.Ready = true;
  const int diamonds = Tribe().Diamond;
  Tap("BtnMore");
  Tap("BtnVideo");
  sandbox.Tell("game close");
  AwaitShown("ConnectingDlg");
  // The reward is reported while the server cannot be reached. The client has to keep it and
  // deliver it once the server is open again.
  Video.Tell(VideoNotice::Reward);
  sandbox.Tell("game open");
  Await([diamonds] { return Tribe().Diamond > diamonds; });
}

}  // namespace
