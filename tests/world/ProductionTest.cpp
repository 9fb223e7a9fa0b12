/*
 * Plays through the work of a village against a sandbox server: collecting stock, producing,
 * breaking eggs, taking tribute, filling orders and training warriors. A test enters a prepared
 * village, notes a stock or listens to an event, acts by a tap or a direct call, waits for the
 * outcome and compares it with what was noted. Commands to the sandbox change how the server
 * answers, so that the same action can be refused or lost and then tried again. Order matters:
 * stocks are read before the action, and a refusal is switched on before the request it is meant
 * for.
 */
#include "data/LocalDataManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/OrderInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "scene/avatars/Avatar.h"
#include "tests/world/InVillage.h"
#include "world/OrderManager.h"
#include "world/production/BuildingFactory.h"
#include "world/production/BuildingGodHall.h"
#include "world/production/BuildingProductItem.h"
#include "world/scenery/MineEggBlock.h"
#include "world/scenery/TributeBoat.h"

class AtWork : public InVillage {
 protected:
  static constexpr int Flatbread = 3001;

  // A building has a bubble as long as its list of product items is not empty, whether or not the
  // camera shows it.
  static bool HasBubble(int proto_id) { return !Standing(proto_id).ProductItemList().empty(); }
  void TapBubble(int proto_id) {
    LookAt(proto_id);
    // Without a bubble, at(0) throws, so there must be stock to collect before this is called.
    ClickSoon(Standing(proto_id).ProductItemList().at(0)->Object().Name());
  }
  static int Stock(int product_id) { return Tribe().GetRemainProductStorage(product_id); }
  // Goes from the building's data to its product type and takes the first product of that type.
  // Buildings of the same proto ID therefore give the same product.
  static int FirstProductOf(int factory) {
    return DataBank().GetProductsByType(Standing(factory).MyData()->MyProductType()).at(0)->ID;
  }
  static std::size_t Boats() { return World().AvatarRoot->AllBelow<TributeBoat>().size(); }
};

TEST_F(AtWork, StockIsCollectedWithATapAndGrowsAgain) {
  Enter("young");
  EXPECT_FALSE(HasBubble(MilletField));
  for (const int building : {Lumberyard, GoldHut}) {
    // The stock is read before the tap, as the check below expects exactly 200 more than this.
    const int product = Standing(building).MyData()->ProductID, before = Stock(product);
    TapBubble(building);
    Run(0.3f);
    Snap("Gathered" + std::to_string(building));
    AwaitReplies();
    EXPECT_EQ(Stock(product), before + 200);
    EXPECT_FALSE(HasBubble(building));
    EXPECT_TRUE(Standing(building).Object().FindBelow("DropIcon(Clone)"));
  }
  // The field had no bubble on entering, so its bubble shows that time alone fills a store. The
  // other two were emptied above and must fill again.
  LetPass(370);
  Await([] { return HasBubble(Lumberyard) && HasBubble(GoldHut) && HasBubble(MilletField); });
  Snap("Bubbles");
}

TEST_F(AtWork, ABubbleCanBeTappedAgainAfterARefusal) {
  Enter("young");
  const int before = Stock(CommonManager::MoneyProductID);
  int taken = 0;
  // Counts how often a store is reported as used, to tell one collection from two.
  Listen(BuildingInfo::OnBuldingStorageUsed, [&] { ++taken; });
  sandbox.Tell("game refusing");
  bool is_refused = false;
  // Other requests may fail too. With |= a later failure of another kind does not clear the flag.
  Listen(Requests::OnRequestFailed,
         [&](NetProtocol id) { is_refused |= id == NetProtocol::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE; });
  TapBubble(GoldHut);
  // A second click before the refusal has been awaited. It must not collect again, so the count
  // stays at 1.
  Standing(GoldHut).ProductItemList().at(0)->OnClick();
  EXPECT_EQ(taken, 1);
  Await([&] { return is_refused; });
  sandbox.Tell("game good");
  TapBubble(GoldHut);
  AwaitReplies();
  // Only the last tap counts: a refused one that still added its stock would give 400 instead of
  // 200.
  EXPECT_EQ(Stock(CommonManager::MoneyProductID), before + 200);
  Logged();
}

TEST_F(AtWork, WithoutAConnectionNothingIsChangedLocally) {
  Enter("grown");
  // The order, the price and the stocks are taken while the connection still stands, to be
  // compared after it is cut.
  OrderInst& order = *OrderManager::Instance->CurOrderList().at(0);
  const ProductStacks price = DataBank().GetProductData(Flatbread)->StorageInstList();
  const int woods = Tribe().Woods(), grain = Stock(price.at(0).ProtoID);
  // The bubble has to exist before the connection is cut, or there would be nothing to click on.
  LetPass(370);
  Await([] { return HasBubble(Lumberyard); });
  NetworkDispatcher::DisconnectGameServer();

  // Four actions that would change wood, grain or the order if they were carried out locally. No
  // frame runs between them and the checks, so the checks see what the calls themselves have done.
  Standing(Lumberyard).ProductItemList().at(0)->OnClick();
  Standing<BuildingFactory>(Bakery).TryInsertProduce(Flatbread, true);
  OrderManager::Instance->RejectOrder(order);
  EXPECT_FALSE(OrderManager::Instance->DeleteOrder(order, false));
  EXPECT_EQ(Tribe().Woods(), woods);
  EXPECT_EQ(Stock(price.at(0).ProtoID), grain);
  EXPECT_EQ(order.MyStatus(), OrderState::None);
}

// Two products are made one after the other. A finished product goes into the tribe's store.
TEST_F(AtWork, FactoriesMakeTheProductsInTheirQueues) {
  Enter("grown");
  for (const int id : {Bakery, AnimalFarm}) {
    auto& factory = Standing<BuildingFactory>(id);
    const int product = FirstProductOf(id), before = Stock(product);
    factory.DoUpgrade();
    for (int i = 0; i < 2; ++i) {
      // Waits at the start of each round: first for the reply to the upgrade, then for the reply
      // to the first product. Each request is thus sent after the one before it has been answered.
      AwaitReplies();
      factory.TryInsertProduce(product, false);
    }
    AwaitReplies();
    LookAt(id);
    // Gives the factory time to show its sign and begin its animation before both are checked.
    Run(2.5f);
    Snap("Working" + std::to_string(id));
    EXPECT_TRUE(factory.Object().FindBelow("UIBuildingInWork(Clone)"));
    EXPECT_TRUE(factory.IsAnimationPlaying("Work"));

    LetPass(3600);
    // Waits for the expected number and then checks it again after the last replies, so that a
    // product counted once more by a late reply is noticed.
    Await([&] { return Stock(product) == before + 2; });
    AwaitReplies();
    EXPECT_EQ(Stock(product), before + 2);
    EXPECT_FALSE(factory.Object().FindBelow("UIBuildingInWork(Clone)"));
    // Two products were finished, but the message is expected once.
    EXPECT_EQ(Said(factory.MyData()->Name + Texts::Get("FinishProdce")), 1);
  }
  const Avatar* animal = Standing(AnimalFarm).GetBelow<Avatar>();
  ASSERT_TRUE(animal);
  EXPECT_FALSE(animal->IsDead());
}

TEST_F(AtWork, ASecondFactoryHasAQueueOfItsOwn) {
  Enter("grown");
  // Both bakeries share a proto ID, so the second is reached through the returned building, while
  // RecordOf gives the first record in the list.
  Building& building = BuildSecond(Bakery);
  const BuildingInst& second = *building.MyInst;
  Run(1);
  const int product = FirstProductOf(Bakery), before = Stock(product);
  building.ShowUIOperation();
  // The path leads to the button within the item of this product, as the items of other products
  // may have a button of the same name.
  ClickSoon("FactoryItem_" + std::to_string(product) + "/UIBtnMsgClick");
  ClickSoon("UIBtnProduceCurrent");
  AwaitReplies();
  Run(1);
  Snap("SecondBakery");
  // The queue belongs to the record of the instance. If it were kept by proto ID, the first bakery
  // would show the product too.
  EXPECT_EQ(second.ProduceQueueList().size(), 1u);
  EXPECT_TRUE(RecordOf(Bakery).ProduceQueueList().empty());
  LetPass(3600);
  Await([&] { return Stock(product) == before + 1; });
}

TEST_F(AtWork, AFactoryCollectsItsMoneyOnce) {
  Enter("young");
  // Puts money into the bakery's store by hand. The record is tied to the tribe and to the
  // building by their instance IDs, and must be registered before the building is told of the
  // update.
  StorageInst& money = *Create<StorageInst>();
  money.ID = StorageInfo::GetNewInstID();
  money.ProtoID = CommonManager::MoneyProductID;
  money.TribeInstID = Tribe().ID;
  money.BuildingInstID = RecordOf(Bakery).ID;
  money.Count = 5;
  StorageInfo::UpdateInst(money);
  int taken = 0;
  Listen(BuildingInfo::OnBuldingStorageUsed, [&] { ++taken; });
  BuildingInfo::OnBuildingStorageUpdate(RecordOf(Bakery));
  // One update must lead to one collection, though the money record is still being handled when
  // the event is raised.
  EXPECT_EQ(taken, 1);
}

// The event OnMineEggBlockBombing tells when the effect begins (true) and ends (false).
TEST_F(AtWork, BreakingAnEggEndsAfterItsEffectEvenIfTheRequestFails) {
  Enter("grown");
  std::vector<bool> told;
  Listen(MineEggBlock::OnMineEggBlockBombing, [&](bool start) { told.push_back(start); });
  auto& hall = Standing<BuildingGodHall>(GodHall);
  // Called four times below, but only three effects are expected: the second call comes while the
  // first is still under way and must be ignored.
  const auto break_egg = [&] { hall.TryBreakEgg(CommonManager::BigBombProtoID, false, false, 1); };
  LookAt(GodHall);

  sandbox.Tell("game refusing");
  break_egg();
  break_egg();
  // Each effect adds two entries, so a size of 2 means that the first has ended in spite of the
  // refusal.
  Await([&] { return told.size() == 2; });
  // Now the request gets no answer at all, and then the connection breaks. The effect must end
  // even so, which brings the entries to 4.
  sandbox.Tell("game silent");
  break_egg();
  sandbox.Tell("game drop");
  sandbox.Tell("game good");
  Await([&] { return told.size() == 4; });
  AwaitConnectionBack();
  EXPECT_FALSE(IsShown("UIGetReward"));
  Logged();

  break_egg();
  Run(0.6f);
  Snap("Egg");
  EXPECT_NE(Hand::Click("GodHall"), "") << "whoever goes on tapping hits no building";
  Await([&] { return IsShown("UIGetReward"); });
  EXPECT_FALSE(IsShown("UIMaskTransparent"));
  EXPECT_FALSE(hall.IsBombing());
  // Three pairs in strict turn: no effect begins before the last has ended, and none ends twice.
  EXPECT_EQ(told, (std::vector{true, false, true, false, true, false}));
  StopListening();
}

TEST_F(AtWork, TheCartArrivesBeforeTheRewardIsShown) {
  Enter("grown");
  MineEggBlock& block = *HomeManager::Instance->MineEggRoot;
  block.TryBreakEgg(CommonManager::BigBombProtoID, false, false);
  // Long enough for the cart to be under way, but too short for it to arrive.
  Run(1);
  Snap("Cart");
  EXPECT_TRUE(block.IsBombing());
  EXPECT_FALSE(IsShown("UIGetReward"));
  AwaitShown("UIGetReward");
}

TEST_F(AtWork, TheEggRockShowsFreeBombsAndLeadsToTheGodHall) {
  Enter("grown");
  EXPECT_EQ(Read("TitleBomb/UILabelNUms"), "1");
  Click("TitleBomb");
  Await([] { return std::abs(CameraX() - Standing(GodHall).CurWorldPos().x) <= 10; });

  // Changes the records directly and loads the village from them, as if the tribe had not yet
  // unlocked the hall.
  Tribe().Grade = 1;
  RecordOf(GodHall).State = BuildingInstState::Locked;
  Reload();
  LookAt(GreatHouse);
  // The state was set without an event, so the event is raised by hand to make the rock refresh
  // its number.
  BuildingInfo::OnBuildingChangeState(RecordOf(GodHall));
  Frame();
  EXPECT_FALSE(IsShown("TitleBomb/UILabelNUms"));
  Click("TitleBomb");
  // The message says that the hall is unlocked when the tribe reaches level 2, one above the grade
  // set here.
  EXPECT_EQ(Said("部落达到2级后解锁"), 1);
}

// Boats bring the tribute of islands to the village. A click on a boat collects it.
TEST_F(AtWork, BoatsBringTributeAndSailAway) {
  Enter("grown");
  EXPECT_EQ(Boats(), 0u);
  Await([] { return Boats() == 1; });
  Run(11);
  Snap("Boats");
  // Both stocks are noted, because this boat must add money and leave the wood alone.
  const int woods = Tribe().Woods(), money = Tribe().Money();
  TributeBoat& boat = *World().AvatarRoot->AllBelow<TributeBoat>()[0];

  // A reply about wood, which another boat brings. This boat must not react to it.
  TaskMessages::OnGatherTotalIslandTributeData(CommonManager::WoodsProductID, 5);
  bool is_refused = false;
  Listen(Requests::OnRequestFailed,
         [&](NetProtocol id) { is_refused |= id == NetProtocol::EVENT_MGS_GATHER_ISLAND_TRIBUTE; });
  sandbox.Tell("game refusing");
  boat.OnClick();
  Await([&] { return is_refused; });
  sandbox.Tell("game good");
  Logged();

  // After the refusal the boat must still be there and take another click.
  ClickSoon("TributeBoat");
  AwaitReplies();
  EXPECT_EQ(Tribe().Woods(), woods);
  EXPECT_GT(Tribe().Money(), money);
  Run(11.5f);
  EXPECT_EQ(Boats(), 0u);
}

// An order is marked (Achieved) while the tribe has enough products for it.
TEST_F(AtWork, OrdersAreMarkedFinishedAndDeleted) {
  Enter("grown");
  OrderManager& orders = *OrderManager::Instance;
  const auto is_listed = [&](const OrderInst* order) { return std::ranges::count(orders.CurOrderList(), order) == 1; };
  const RecordPtr<OrderInst> filled = orders.CurOrderList().at(0), rejected = orders.CurOrderList().at(2);
  EXPECT_TRUE(filled->Achieved);
  const ProductStack asked = filled->Products().at(0);
  // Leaves one less than the order asks for. With 10 in store and 4 asked, 7 are taken and 3
  // remain.
  const int too_many = Stock(asked.ProtoID) - asked.Count + 1;
  Tribe().UseStorage(asked.ProtoID, too_many, DiamondEventType::Unknown);
  EXPECT_FALSE(filled->Achieved);
  Tribe().AddStorage(asked.ProtoID, too_many, DiamondEventType::Unknown);
  EXPECT_TRUE(filled->Achieved);

  orders.SetNewTipText({"第一", "第二"});
  orders.FinishOrder(*filled, PayWith::Goods);
  // The tips must come one after the other: when the first is said, the second must not have been
  // said yet.
  Await([&] { return Said("第一") == 1; });
  EXPECT_EQ(Said("第二"), 0);
  Await([&] { return Said("第二") == 1; });
  EXPECT_FALSE(is_listed(filled));

  EXPECT_TRUE(rejected->Achieved);
  orders.RejectOrder(*rejected);
  // A rejected order stays in the list but still follows the stock, so it loses its mark when its
  // goods are used up.
  const int goods = rejected->Products().at(0).ProtoID;
  Tribe().UseStorage(goods, Stock(goods), DiamondEventType::Unknown);
  EXPECT_FALSE(rejected->Achieved);
  Run(31);
  EXPECT_TRUE(is_listed(rejected));
  // The order outlasted the first wait because it had time left. With none left, the same wait
  // must remove it.
  rejected->SetRemainDeleteTime(0);
  Run(31);
  EXPECT_FALSE(is_listed(rejected));
}

// The server has carried out the requests, but its replies are lost.
TEST_F(AtWork, AfterALostAnswerTheVillageIsCorrected) {
  Enter("grown");
  Standing<BuildingFactory>(Bakery).TryInsertProduce(Flatbread, false);
  Await([] { return Boats() == 1 && IsShown("Bakery/UIBuildingInWork"); });
  const OrderManager& orders = *OrderManager::Instance;
  const RecordPtr<OrderInst> order = orders.CurOrderList().at(0);

  // Shortens the wait for an answer, so that each lost reply is soon noticed.
  Requests::AnswerTimeout = 1;
  // Completes the message name: FINISH_ORDERINST_ORDER becomes the command "game lose
  // EVENT_MGS_FINISH_ORDERINST_ORDER". The command has to come before the request whose answer it
  // takes away.
  const auto lose = [this](const char* answer, const std::function<void()>& ask) {
    sandbox.Tell(std::string("game lose EVENT_MGS_") + answer);
    ask();
    AwaitReplies();
  };
  lose("FINISH_BUILDINGINST_PRODUCE", [] { Standing<BuildingFactory>(Bakery).TryFinishProduce(true, false); });
  lose("FINISH_ORDERINST_ORDER", [&] { OrderManager::Instance->FinishOrder(*order, PayWith::Goods); });
  lose("GATHER_ISLAND_TRIBUTE", [] { World().AvatarRoot->AllBelow<TributeBoat>()[0]->OnClick(); });
  // None of the three replies arrived, so the sign, the order and the boat can go only if the
  // village learns the server's state in another way.
  Await([&] { return !IsShown("Bakery/UIBuildingInWork") && std::ranges::count(orders.CurOrderList(), order) == 0; });
  Await([] { return Boats() == 0; });
}

TEST_F(AtWork, TheTrainingGroundContinuesOneTrainingAndCancelsTheOthers) {
  constexpr int TrainingGround = 113;
  Enter("grown");
  std::vector<AvatarInst*> warriors = Tribe().AvatarInstList();
  std::erase_if(warriors, [](const AvatarInst* each) { return each->MyType() != AvatarType::Warrior; });
  AvatarInst &other = *warriors.at(0), &trainee = *warriors.at(1);
  other.IsUpgrading = trainee.IsUpgrading = true;
  // Both warriors are marked as training, but the record of the ground names one. On loading, that
  // one goes on and the other is reset.
  RecordOf(TrainingGround).ProductID = trainee.ID;
  Reload();
  EXPECT_FALSE(other.IsUpgrading);
  EXPECT_TRUE(trainee.IsUpgrading);
  EXPECT_TRUE(IsShown("TrainingGround/UIBuildingInWork"));

  // Calls the handler directly, as if the server had reported the end of the training.
  AvatarMessages::OnAvatarInstFinishUpgradeData(true, &trainee, false);
  EXPECT_FALSE(IsShown("TrainingGround/UIBuildingInWork"));
  EXPECT_EQ(Said(trainee.Name + Texts::Get("AvatarUpgrade")), 1);
}
