#include "app/network/TribeCorrection.h"
#include "app/openers/BuildingOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "tests/missions/kinds/home/OnVillageMission.h"
#include "ui/avatars/warriors/UIWarriorUpMain.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "world/HomeManager.h"
#include "world/production/BuildingFactory.h"

namespace {

class GoodsMissions : public OnVillageMission {
 protected:
  static constexpr int Flatbread = 3001, Coconut = 3102;

  // Whether the building is on the screen. It need not be in the middle, because the camera stops at the ends of the
  // village.
  static bool IsInView(const Building& building) {
    return building.DistanceFromView() < WorldManager::ScreenWidth() / 2;
  }
  static int Stock(int product) { return Tribe().GetRemainProductStorage(product); }
  static std::string Bubble(int building, int product) {
    return FormatText("BtnProduct_{0}_{1}", Standing(building).InstID, product);
  }
  void BakeOne() {
    ClickSoon("FactoryItem_3001/UIBtnMsgClick");
    ClickSoon("UIBtnProduceCurrent");
    AwaitReplies();
    LetPass(30);
  }
  void AwaitEggOpened() {
    Await([] {
      if (SceneObject* recruit = Hand::Find("UIAvatarRecruit")) recruit->Destroy();
      return IsShown("UIGetReward/UIBtnFinish");
    });
  }
};

TEST_F(GoodsMissions, AFlatbreadThatIsOrderedAndFinishedAtOnceCountsOnce) {
  AddOwn("MissionProduct", R"(TargetID="3001" TotalCount="2" IndicateTypeValue="1")");
  Enter("guided");
  EXPECT_TRUE(Guide(Own).CanAction);
  Follow({At(Bakery), "BtnOperation"});
  AwaitHand();
  Snap("Product");
  TapHand();
  Run(0.5f);
  EXPECT_EQ(TapHand(), "UIBtnProduceCurrent");
  AwaitReplies();
  EXPECT_EQ(Standing(Bakery).ProductID(), Flatbread);
  ClickSoon("UIFactory/UIBtnClose");
  Follow({"BtnFinish_" + std::to_string(Standing(Bakery).InstID)});
  Await([] { return Count(Own) > 0; });
  AwaitReplies();
  EXPECT_EQ(Count(Own), 1);

  Guide(Own);
  Follow({At(Bakery), "BtnOperation"});
  BakeOne();
  AwaitAchieved(Own);
  EXPECT_EQ(Count(Own), 2);
}

TEST_F(GoodsMissions, TheHandGoesOnWhenTheBakeryIsClosedBeforeTheServerAnswers) {
  AddOwn("MissionProduct", R"(TargetID="3001" TotalCount="1" IndicateTypeValue="1")");
  Enter("guided");
  Guide(Own);
  Follow({At(Bakery), "BtnOperation"});
  TapHand();
  sandbox.Tell("game stall");
  ClickSoon("UIBtnProduceCurrent");
  ClickSoon("UIFactory/UIBtnClose");
  sandbox.Tell("game go-on");
  Await([&] { return IsShown("Fingertip") && AwaitHand().starts_with("BtnFinish_"); });
}

TEST_F(GoodsMissions, AHarvestCountsEverythingThatWasInTheBubble) {
  AddOwn("MissionProduct", R"(TargetID="3102" TotalCount="5")");
  Enter("guided");
  const int stock = Stock(Coconut);
  Guide(Own);
  EXPECT_EQ(AwaitHand(), At(PalmGrove)) << "and not the millet field, which makes crops, too";
  LetPass(3600);
  AwaitShown(Bubble(PalmGrove, Coconut));
  Run(0.5f);
  FollowHandUntilAchieved(Own);
  EXPECT_EQ(Count(Own), Stock(Coconut) - stock);
}

TEST_F(GoodsMissions, AWarningNamesTheBuildingThatIsMissing) {
  AddOwn("MissionProduct", R"(TargetID="3401" TotalCount="1")");
  AddOther(9902, "MissionFactory", R"(TargetID="1300" TotalCount="1")");
  Enter("young");
  Guide(Own);
  AwaitSaid("先建一座烧烤架，才能制作");
  Guide(9902);
  AwaitSaid("先建一座战旗吧");
}

TEST_F(GoodsMissions, ABakerysProductsCountOnlyForTheBakeryAndTheirType) {
  AddOwn("MissionFactory", R"(TargetID="505" TotalCount="1")");
  AddOther(9902, "MissionProductType", R"(TargetID="14" TotalCount="2")");
  AddOther(9903, "MissionProductType", R"(TargetID="15" TotalCount="1")");
  Enter("guided");
  Begin(9902);
  Begin(9903);
  Guide(Own);
  Follow({At(Bakery), "BtnOperation"});
  BakeOne();
  AwaitAchieved(Own);

  Guide(9902);
  Follow({At(Bakery), "BtnOperation"});
  BakeOne();
  AwaitAchieved(9902);
  EXPECT_EQ(Count(9903), 0);
  EXPECT_EQ(Count(5006), 0) << "the grill";
  EXPECT_EQ(Count(6003), 2) << "any workshop";
}

TEST_F(GoodsMissions, AProductMadeAtOnceCountsForAllMissionsAboutIt) {
  AddOwn("MissionProduct", R"(TargetID="3001" TotalCount="3")");
  AddOther(9902, "MissionFactory", R"(TargetID="505" TotalCount="3")");
  AddOther(9903, "MissionProductType", R"(TargetID="14" TotalCount="3")");
  AddOther(9904, "MissionFactory", R"(TargetID="506" TotalCount="3")");
  Enter("guided");
  for (const int goal : {9902, 9903, 9904}) Begin(goal);
  Guide(Own);
  Follow({At(Bakery), "BtnOperation"});
  for (int made = 1; made <= 3; ++made) {
    EXPECT_EQ(AwaitHand(), "UIBtnMsgClick");
    ClickSoon("FactoryItem_3001/UIBtnProduceNow");
    AwaitReplies();
    for (const int goal : {Own, 9902, 9903}) EXPECT_EQ(Count(goal), made) << goal;
  }
  Run(0.5f);
  EXPECT_FALSE(IsShown("Fingertip"));
  EXPECT_EQ(Count(9904), 0) << "the grill";
  EXPECT_EQ(Count(6003), 3) << "any workshop";
}

TEST_F(GoodsMissions, AnIdolIsOrderedInTheListOfTheGodHall) {
  constexpr int Idol = 99002, ItsBoss = 100902;
  AddRows("LocalProductData", R"(<Data ID="99002" Type="97" Name="鳄王像" Icon="Egg"/>)");
  AddOwn("MissionProductIdol", R"(TargetID="99002" TotalCount="1")");
  Enter("guided");
  Guide(Own);
  EXPECT_EQ(AwaitHand(), At(GodHall));

  // Opens the menu of the god hall and the list of bosses by function calls, because a tap on the god hall opens the
  // panel for breaking eggs.
  UIManager::ShowBuildingPopMenu(Standing(GodHall));
  Frame();
  UIManager::ShowBossIdolMain(&Standing(GodHall));
  Run(1);
  TapHand();
  EXPECT_EQ(UIManager::AvatarInWarriorUpgrade(), Tribe().FindAvatarInstByProtoID(ItsBoss)->ID);
  BuildingMessages::OnGatherBuildingStorageData(Standing(GodHall).InstID, ProductStacks{{Idol, 1}});
  EXPECT_TRUE(IsAchieved(Own));
}

TEST_F(GoodsMissions, TheHandPointsAtTheBubbleAndTheHarvestCountsOnce) {
  Enter("guided");
  const int stock = Stock(Coconut);
  LetPass(2 * 3600);
  AwaitShown(Bubble(PalmGrove, Coconut));
  Guide(5023);
  Run(2.5f);
  FollowHandUntilAchieved(5023);
  AwaitReplies();
  EXPECT_EQ(Count(5023), Stock(Coconut) - stock);
}

TEST_F(GoodsMissions, TheFirstHarvestOfAProductCountsOnce) {
  constexpr int Millet = 3101;
  AddOwn("MissionGatherStorage", R"(TargetID="3101" TotalCount="100000")");
  Enter("young");
  Begin(Own);
  ASSERT_EQ(Stock(Millet), 0);
  LetPass(3600);
  WorldManager::Instance->MoveCameraToTarget(Standing(MilletField), 0, 0.01f, true);
  ClickSoon(Bubble(MilletField, Millet));
  AwaitReplies();
  EXPECT_GT(Stock(Millet), 0);
  EXPECT_EQ(Count(Own), Stock(Millet));
}

// The client subtracts the ingredients of an order at once. The server also sends the new stock after each order. If it
// is slow, this stock does not include the latest orders yet, so the client's stock seems to rise again. This must not
// count as a harvest.
TEST_F(GoodsMissions, OrdersWhileTheServerIsSlowDoNotCountAsHarvests) {
  constexpr int Millet = 3101, Flatbread = 3001, Loaves = 4;
  AddOwn("MissionGatherStorage", R"(TargetID="3101" TotalCount="100000")");
  Enter("grown");
  Begin(Own);
  const int stock = Stock(Millet);
  sandbox.Tell("game stall");
  for (int i = 0; i < Loaves; ++i) {
    Standing<BuildingFactory>(Bakery).TryInsertProduce(Flatbread, false);
    Run(0.5f);
  }
  sandbox.Tell("game go-on");
  AwaitReplies();
  Frame();
  EXPECT_LT(Stock(Millet), stock);
  EXPECT_EQ(Count(Own), 0);
}

// After a refused harvest, the player logs in to a new account, and harvests wood twice there. The server accepts the
// first of these harvests, but refuses the request for another formation. The second time, it refuses the harvest.
// After each refusal, the client fetches the tribe again. Both times, the player also upgrades the bakery, which takes
// wood from the same stock. Only the harvest that the server has accepted may count for the mission.
TEST_F(GoodsMissions, OnlyARefusedHarvestDoesNotCount) {
  constexpr int Woods = 5;
  AddOwn("MissionGatherToTribe", R"(TargetID="5" TotalCount="100000")");
  Enter("grown");
  sandbox.Tell("game refuse EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE");
  BuildingMessages::SubmitGatherStorage2Tribe(Standing(Lumberyard).InstID, {{Woods, 0}});
  Await([] { return TribeCorrection::IsUnderWay(); });
  Enter("grown-anew");  // a new account, which gets another tribe
  Begin(Own);
  sandbox.Tell("game delay 0.3");
  int gathered = 0;
  for (const bool is_refused : {false, true}) {
    LetPass(3600);
    WorldManager::Instance->MoveCameraToTarget(Standing(Lumberyard), 0, 0.01f, true);
    AwaitShown(Bubble(Lumberyard, Woods));
    AwaitReplies();
    const int stock = Stock(Woods);
    sandbox.Tell(is_refused ? "game refuse EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE"
                            : "game refuse EVENT_MGS_CHANGE_AVATAR_GROUP");
    ClickSoon(Bubble(Lumberyard, Woods));
    const int harvest = Stock(Woods) - stock;
    if (!is_refused) gathered = harvest;
    BuildingMessages::SubmitBuildingUpgradeNow(Standing(Bakery).InstID);
    AvatarMessages::SubmitChangeAvatarGroup(1);
    Frame();
    Standing<BuildingFactory>(Bakery).TryInsertProduce(Flatbread, false);
    Await([] { return TribeCorrection::IsUnderWay(); });
    Await([] { return !TribeCorrection::IsUnderWay(); });
    Frame();
    EXPECT_GT(harvest, 0);
    EXPECT_LT(Stock(Woods), stock);
    EXPECT_EQ(Count(Own), gathered);
  }
  Logged();  // discards the logged messages about refused requests
}

// Missions about goods do not count while the player is in a battle, logs in or visits another tribe. So the goods from
// a battle have to count afterwards.
TEST_F(GoodsMissions, GoodsWonInBattlesCountOnceAtHomeEvenAfterANewLogin) {
  constexpr int Woods = 5, Shallows = 110101;
  AddOwn("MissionGatherToTribe", R"(TargetID="5" TotalCount="100000")");
  Enter("guided");
  Begin(Own);
  const int stock = Stock(Woods);
  for (int fights = 1; fights <= 2; ++fights) {
    BattleInfo::Instance().BeginTask(Shallows);
    AwaitFight();
    BattleManager::Instance->WaitToGameOver(0, BattleManager::AllStars);
    AwaitShown("UIBattleResult/UIBtnContinue");
  }
  LogInAgain();
  AwaitHome();
  EXPECT_GT(Stock(Woods), stock);
  EXPECT_EQ(Count(Own), Stock(Woods) - stock);

  VisitAFriend();
  sandbox.Tell("game give 5 7");  // gives the tribe 7 pieces of wood
  AwaitReplies();
  HomeManager::Instance->ReloadTribe(Tribe().ID);
  AwaitHome();
  EXPECT_EQ(Count(Own), Stock(Woods) - stock);
}

TEST_F(GoodsMissions, TheHandPointsAtTheLumberyardThatHasWood) {
  constexpr int Woods = 5;
  AddOwn("MissionGatherToTribe", R"(TargetID="5" TotalCount="9")");
  Enter("grown");
  const Building& second = BuildSecond(Lumberyard);
  LetPass(2 * 3600);
  Run(6);  // waits until both lumberyards have added the wood of the last hours to their stock
  WorldManager::Instance->MoveCameraToTarget(Standing(Lumberyard), 0, 0.01f, true);
  ClickSoon(Bubble(Lumberyard, Woods));
  AwaitReplies();
  EXPECT_FALSE(IsInView(second));
  Guide(Own);
  Run(2.5f);
  EXPECT_TRUE(IsInView(second));
}

TEST_F(GoodsMissions, TheHandPointsAtTheBakeryThatHasRoomInItsQueue) {
  AddOwn("MissionProduct", R"(TargetID="3001" TotalCount="9" IndicateTypeValue="1")");
  Enter("grown");
  const Building& second = BuildSecond(Bakery);
  auto& first = dynamic_cast<BuildingFactory&>(Standing(Bakery));
  while (first.MyInst->IsProduceQueueValible()) {
    first.TryInsertProduce(Flatbread, false);
    AwaitReplies();
  }
  WorldManager::Instance->MoveCameraToTarget(Standing(GreatHouse), 0, 0.01f, true);
  Run(0.1f);
  EXPECT_FALSE(IsInView(second));
  Guide(Own);
  Run(2.5f);
  EXPECT_TRUE(IsInView(second));
}

TEST_F(GoodsMissions, AMissionCanEndIfThereIsNothingToGather) {
  AddOwn("MissionGatherOrSkip", R"(TargetID="3001" TotalCount="7")");
  Enter("young");
  Guide(Own);
  AwaitAchieved(Own);
}

TEST_F(GoodsMissions, TributeFromIslandsCounts) {
  AddOwn("MissionGatherTribute", R"(TargetID="5" TotalCount="1")");
  AddOther(9902, "MissionGatherTribute", R"(TargetID="4" TotalCount="1")");
  Enter("guided");
  Begin(9902);
  ClickSoon("BtnStore");
  Guide(Own);
  Await([] { return !IsShown("UIMainStore"); });
  const int goods = Tribe().Woods() + Tribe().Money();
  AwaitShown("TributeBoat");
  Run(11);
  // Moves the camera back, because the guide hand has moved it to the building that makes the product.
  WorldManager::Instance->MoveCameraToTarget(Standing(GreatHouse), 0, 0.01f, true);
  ClickSoon("TributeBoat");
  Await([] { return IsAchieved(Own) || IsAchieved(9902); });
  EXPECT_EQ(Count(Own) + Count(9902), Tribe().Woods() + Tribe().Money() - goods);
}

TEST_F(GoodsMissions, TheHandLeadsToAnOrderWhoseMoneyCountsAsAGain) {
  AddOwn("MissionOrder", R"(TotalCount="1")");
  AddOther(9902, "MissionGatherToTribe", R"(TargetID="4" TotalCount="1")");
  Enter("guided");
  Begin(9902);
  EXPECT_TRUE(Guide(Own).CanAction);
  Follow({At(OrderBoard)});
  AwaitHand();
  Snap("Order");
  TapHand();
  Follow({"UIBtnFinish"});
  AwaitAchieved(Own);
  AwaitAchieved(9902);
  EXPECT_EQ(Count(5007), 1);
}

TEST_F(GoodsMissions, AnOrderCountsForTheDayEvenIfItsAnswerWasLost) {
  Enter("guided");
  sandbox.Tell("game lose EVENT_MGS_FINISH_ORDERINST_ORDER");
  ClickSoon("BtnOrder");
  ClickSoon("Order_0");
  ClickSoon("OrderInfoRoot/UIBtnFinish");
  Await([] { return Count(6002) == 1; });
  AwaitReplies();
  EXPECT_EQ(Count(6002), 1);
}

TEST_F(GoodsMissions, AStoryAboutAnOrderEndsWhenTheBoardIsClosed) {
  AddOwn("MissionOrder", R"(TotalCount="1")", MissionType::Story);
  Enter("guided");
  const Ref<MissionBase> story = Begin(Own);
  FollowHandUntilAchieved(Own);
  Run(1);
  EXPECT_TRUE(story);
  ClickSoon("UIOrderBoard/UIBtnClose");
  Await([&story] { return !story; });
}

TEST_F(GoodsMissions, TheHandAppearsOnceTheCameraHasReachedTheBuilding) {
  constexpr float TimeToTap = 0.4f;
  Enter("guided");
  Guide(6021);
  Await([] { return IsShown("Fingertip"); });
  const Vec2 seen = Camera::ToPixels(Hand::Find("Fingertip")->WorldPosition());
  Run(TimeToTap);
  const SceneObject* touched = Touches::Pick(seen);
  EXPECT_EQ(touched ? touched->Name() : "nothing", Standing(Market).Object().Name());
}

TEST_F(GoodsMissions, TheHandLeadsToTheMarket) {
  Enter("guided");
  Guide(6021);
  Follow({At(Market)});
  ClickSoon("Box_0");
  ClickSoon("UIBtnYes");
  AwaitAchieved(6021);
}

TEST_F(GoodsMissions, AStoryAboutEggsEndsWhenTheBoardIsClosed) {
  AddOwn("MissionBombEgg", R"(TargetID="61" TotalCount="1")", MissionType::Story);
  Enter("guided");
  const Ref<MissionBase> story = Begin(Own);
  EXPECT_TRUE(story->CanAction);
  Follow({At(GodHall), "UIBtnSmall"});
  AwaitEggOpened();
  Follow({"UIBtnFinish"});
  AwaitShown("UIBombBoard");
  EXPECT_TRUE(story && IsAchieved(Own));
  ClickSoon("UIBombBoard/UIBtnClose");
  Await([&story] { return !story; });

  // Begins the mission again. It also counts the free eggs that the player has opened earlier on the same day. So the
  // egg from above is enough to reach the goal, and the mission ends immediately.
  BeginAnew(Own);
  Await([] { return !Live(Own); });
}

TEST_F(GoodsMissions, TenEggsAtOnceCountAsTenAndOnlyWarriorsCountAsWarriors) {
  AddOwn("MissionBombEggWarrior", R"(TotalCount="3")");
  Enter("guided");
  Guide(5008);
  Follow({At(GodHall)});
  ClickSoon("UIBtnSmallGroup");
  AwaitAchieved(5008);
  EXPECT_EQ(Count(5008), 10);

  Begin(Own);  // the test sends its own reply, because the content of an egg is random in the sandbox
  ActivityMessages::OnDoBreakEggData(61, true, ProductStacks{{5001, 9}, {100500, 2}, {4, 50}, {100501, 1}}, 1);
  EXPECT_TRUE(IsAchieved(Own));
  EXPECT_EQ(Count(Own), 3);

  BeginAnew(5008);
  ActivityMessages::OnDoBreakEggData(63, true, ProductStacks{{5001, 9}}, 10);
  EXPECT_EQ(Count(5008), 100) << "ten groups at once";
}

TEST_F(GoodsMissions, AMissionCanBeActedOnWhenTheNextFreeBlowIsDue) {
  Enter("guided");
  MissionBase& mission = Begin(5008);
  Tribe().SetRemainFreeBigBombTime(500);
  Tribe().SetRemainFreeSmallBombTime(20);
  mission.CheckMissionCanAction();
  EXPECT_FALSE(mission.CanAction);
  // The mission checks again after 20 seconds of game time. Run plays these seconds faster than real time, but the next
  // free blow with the hammer is due after 20 seconds of real time. So the test makes the blow due now.
  Tribe().SetRemainFreeSmallBombTime(0);
  Run(21);
  EXPECT_TRUE(mission.CanAction);
}

}  // namespace
