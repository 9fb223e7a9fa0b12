/*
 * Plays missions about upgrading, building, moving, introducing and placing buildings, and checks
 * where the guide hand points and when each mission counts. Rows are added before Enter, then a
 * mission is begun or guided, and Follow taps the named targets in the order in which the hand has
 * to show them. Where the sandbox would be too quick or would need a long wait, the tests change
 * the state of a building, let time pass, or call the handlers of server messages themselves.
 */
#include "app/Common.h"
#include "app/openers/BuildingOpeners.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/buildings/StorageInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "tests/missions/kinds/home/OnVillageMission.h"

namespace {

class BuildingMissions : public OnVillageMission {
 protected:
  // Turns a building into a construction site that takes this number of seconds.
  static void MakeSite(int proto_id, float seconds) {
    BuildingInst& record = *Standing(proto_id).MyInst;
    Standing(proto_id).CurStateMachine.ChangeState(BuildingBuildState::Instance());
    // The time is set after the change of state, so nothing that the state does on entry can
    // replace it. With 0 seconds, the site is due at once.
    record.SetRemainTime(seconds);
  }
};

TEST_F(BuildingMissions, TheHandLeadsFromTheSeaMapToAnUpgrade) {
  constexpr int EachDay = 9902;
  AddOwn("MissionBuildingUpgrade", R"(TargetID="501" TotalCount="2")");
  // This row has no TargetID, so an upgrade of whichever building counts. Its goal of 9 keeps it
  // from being achieved by the single upgrade below.
  AddOther(EachDay, "MissionBuildingUpgrade", R"(TotalCount="9")", MissionType::Daily);
  Enter("young");
  EXPECT_TRUE(Begin(Own).CanAction);
  Begin(EachDay);
  GoToSea();
  Guide(Own);
  Follow({"UIBtnBackToHome", At(Lumberyard), "BtnUpgrade"});
  AwaitHand();
  Snap("Upgrade");
  Back();  // returns from the panel to the building's menu
  Follow({"BtnUpgrade", "UIBtnUpgrade"});
  AwaitAchieved(Own);
  // The same upgrade gives different counts. The mission with a target counts the grade, which is
  // now 2, while the daily one counts upgrades, of which there was one.
  EXPECT_EQ(Count(Own), 2) << "the grade";
  EXPECT_EQ(Count(EachDay), 1) << "the upgrade";
  EXPECT_EQ(Count(5001), 1) << "the grade of another building";
}

TEST_F(BuildingMissions, AnUpgradeCountsEvenIfItsAnswerWasLostWithTheConnection) {
  AddOwn("MissionBuildingUpgrade", R"(TargetID="501" TotalCount="2")");
  Enter("young");
  Begin(Own);
  // The server carries out the upgrade, but its answer gets lost. The client can learn the new
  // grade only after the connection has been dropped and made again.
  sandbox.Tell("game lose EVENT_MGS_FINISH_BUILDINGUPGRADING2");
  BuildingMessages::SubmitBuildingUpgradeNow(Standing(Lumberyard).InstID);
  AwaitReplies();
  sandbox.Tell("game drop");
  AwaitAchieved(Own);
}

TEST_F(BuildingMissions, AnUpgradeCanBeActedOnWhileThereIsEnoughWood) {
  AddOwn("MissionBuildingUpgrade", R"(TargetID="501" TotalCount="2")");
  Enter("young");
  const MissionBase& mission = Begin(Own);
  const int woods = Tribe().Woods();
  // Takes all the wood, so the upgrade can no longer be paid. The flag has to follow the stock at
  // once in both directions, without a new start of the mission.
  ASSERT_TRUE(Tribe().UseWoods(woods, DiamondEventType::GMAdd));
  EXPECT_FALSE(mission.CanAction);
  Tribe().AddWoods(woods, DiamondEventType::GMAdd);
  EXPECT_TRUE(mission.CanAction);
}

TEST_F(BuildingMissions, AnUpgradeThatStartsCountsItsNewGradeOnly) {
  AddOwn("StartUpgrade", R"(TargetID="501" TotalCount="3")");
  Enter("young");
  // The row names this template, so it has to exist before the mission is guided.
  Templates::Declare("Mission/StartUpgrade", R"(<MissionBuildingUpgrade OnlyStartUpgrade="true"/>)");
  Guide(Own);
  Follow({At(Lumberyard), "BtnUpgrade", "UIBtnUpgrade"});
  AwaitReplies();
  EXPECT_EQ(Count(Own), 2);

  // In the sandbox, upgrades take no time. So this part simulates a server whose upgrades take time.
  BuildingInst* lumberyard = Standing(Lumberyard).MyInst;
  // The lumberyard has grade 2 here, and the running upgrade leads to grade 3. This is the goal,
  // so the mission has to be achieved although the upgrade is not finished.
  lumberyard->IsUpgrading = true;
  BuildingMessages::OnBuildingStartUpgradeData(lumberyard, true);
  EXPECT_TRUE(IsAchieved(Own));
}

TEST_F(BuildingMissions, ForARunningUpgradeAWarningOrTheButtonToFinishItIsShown) {
  AddOwn("MissionBuildingUpgrade", R"(TargetID="501" TotalCount="2")");
  AddOther(9902, "MissionBuildingUpgrade", R"(TargetID="501" TotalCount="2" IndicateTypeValue="1")");
  Enter("young");
  Building& lumberyard = Standing(Lumberyard);
  // The record, the state and the remaining time are set by hand to get an upgrade that runs for
  // an hour.
  lumberyard.MyInst->IsUpgrading = true;
  lumberyard.CurStateMachine.ChangeState(BuildingUpgradeState::Instance());
  lumberyard.MyInst->SetRemainTime(3600);
  lumberyard.StartBuildingUpgrading();
  EXPECT_TRUE(Guide(Own).IsProcessing);
  AwaitSaid(Texts::Get("IsUpgrading"));
  // This mission has the same goal as the first one. It differs in IndicateTypeValue, which makes
  // the hand point at the button instead of giving a warning.
  Guide(9902);
  EXPECT_EQ(AwaitHand(), "BtnFinish_" + std::to_string(lumberyard.InstID));
}

TEST_F(BuildingMissions, AGradeReachedBeforeCountsAtOnce) {
  AddOwn("MissionBuildingUpgrade", R"(TargetID="501" TotalCount="2")");
  Enter("guided");
  Begin(Own);
  // There is no wait here: the mission has to look at the present grade when it begins.
  EXPECT_TRUE(IsAchieved(Own));
}

TEST_F(BuildingMissions, ABuildingThatTheTribesGradeUnlocksCounts) {
  constexpr int FishHouse = 8031;
  Enter("young");
  Begin(FishHouse);
  // The mission has begun before the building is unlocked, so it has to react to the tribe's new
  // grade.
  EXPECT_FALSE(IsAchieved(FishHouse));
  sandbox.Tell("game give 7 50");  // gives the tribe 50 points of experience
  AwaitAchieved(FishHouse);
}

TEST_F(BuildingMissions, TheHandLeadsToTheButtonThatMovesABuilding) {
  Enter("young");
  Guide(5022);
  Follow({At(Bakery), "BtnMove"});
  // Choosing to move the building is not enough. The mission counts only after a step to the side.
  EXPECT_FALSE(IsAchieved(5022));
  ClickSoon("UIBtnMoveRight");
  AwaitAchieved(5022);
}

TEST_F(BuildingMissions, ABuildingIsIntroducedWhenItIsUnlocked) {
  AddOwn("MissionIntroBuilding", R"(TargetID="114" TotalCount="1")");
  Enter("young");
  // The building is still locked, so there is nothing to introduce. The mission must neither be
  // valid nor count as achieved.
  EXPECT_FALSE(Guide(Own).CheckValid(false));
  Run(1);
  EXPECT_FALSE(IsAchieved(Own));

  sandbox.Tell("game give 7 50");  // gives the tribe 50 points of experience
  Await([] { return Standing(GodHall).IsIdle(); });
  // The first guidance came too early, so the mission is guided again once the god hall stands.
  Guide(Own);
  AwaitAchieved(Own);
}

TEST_F(BuildingMissions, AnIntroductionCanWaitForTheOperationButton) {
  AddOwn("MissionIntroOperation", R"(TargetID="505" TotalCount="1")");
  Enter("young");
  Guide(Own);
  AwaitHand();
  EXPECT_FALSE(IsAchieved(Own));
  Follow({At(Bakery), "BtnOperation"});
  EXPECT_TRUE(IsAchieved(Own));
}

TEST_F(BuildingMissions, OpeningTheMenuWithoutGuidanceEndsTheIntroduction) {
  AddOwn("MissionIntroOperation", R"(TargetID="505" TotalCount="1")");
  AddOther(Own + 1, "MissionIntroBuilding", R"(TargetID="501" TotalCount="1")");
  Enter("young");
  Begin(Own);
  Begin(Own + 1);
  // The second pass first checks that the menu of the lumberyard has not ended the mission about
  // the bakery.
  for (const auto& [building, goal] : {std::pair(Lumberyard, Own + 1), std::pair(Bakery, Own)}) {
    EXPECT_FALSE(IsAchieved(goal));
    Standing(building).OnClick();
    AwaitShown("UIBuildingPopMenu");
    // The mission gets one frame to notice the menu.
    Frame();
    EXPECT_TRUE(IsAchieved(goal));
  }
}

TEST_F(BuildingMissions, TheHandPointsAtTheButtonThatFinishesABuildingSite) {
  AddOwn("MissionBuild", R"(TargetID="505" TotalCount="1" IndicateTypeValue="1")");
  Enter("young");
  WorldManager::Instance->MoveCameraToTarget(Standing(Bakery), 0, 0.01f, true);
  MakeSite(Bakery, 3600);
  Guide(Own);
  // The building site exists already, so the mission skips buying and placing, and goes straight
  // to waiting.
  EXPECT_EQ(Record(Own)->MyStep(), MissionStep::WaitToAchieve);
  Follow({"BtnFinish_" + std::to_string(Standing(Bakery).InstID)});
  AwaitAchieved(Own);
}

TEST_F(BuildingMissions, TheHandLeadsThroughBuyingAndPlacingASecondBuilding) {
  AddOwn("MissionBuild", R"(TargetID="501" TotalCount="2")");
  Enter("guided");
  // The second lumberyard needs a free plot, so one is created if the village has none.
  if (WorldManager::Instance->FindBuildingsByID(Plot).empty()) WorldManager::Instance->CreateLocalBuilding(Plot, 30);
  EXPECT_TRUE(Guide(Own).CanAction);
  Await([] { return Live(Own)->IsGuiding(); });
  EXPECT_EQ(WorldManager::Instance->CurBindTarget(), &Standing(Plot));
  // An upgrade also ends with a finished lumberyard, but the village still has only one. So the
  // count must stay at 1 of 2.
  BuildingMessages::SubmitBuildingUpgradeNow(Standing(Lumberyard).InstID);
  AwaitReplies();
  EXPECT_EQ(Record(Own)->GetFinishCount(), 1) << "one that has grown is no second one";

  ClickSoon("BtnStore");
  Follow({"UIBtnCatelog", "UIBtnBuy", "UIBtnMoveOK"});
  EXPECT_FALSE(IsAchieved(Own));
  EXPECT_EQ(Record(Own)->MyStep(), MissionStep::WaitToAchieve);
  Run(1);
  EXPECT_FALSE(IsShown("Fingertip")) << "whoever waits pays nothing";
  // The time comes from the product data, so the test stays right if the building time changes.
  LetPass(static_cast<int>(DataBank().GetProductData(Lumberyard)->ProduceTime));
  AwaitAchieved(Own);
}

TEST_F(BuildingMissions, APedestalCountsWhenItIsFinished) {
  AddOwn("MissionBossIdol", R"(TotalCount="1")");
  Enter("guided");
  MakeSite(BossIdol, 3600);
  GoToSea();
  Guide(Own);
  Follow({"UIBtnBackToHome", At(GodHall)});
  EXPECT_FALSE(IsAchieved(Own));
  LetPass(3600);
  AwaitAchieved(Own);

  // Begun again, the mission has to count the pedestal that is already there.
  BeginAnew(Own);
  AwaitAchieved(Own);
}

// An idol is a product in the god hall, shown by a bubble above the hall. A tap on the bubble opens a panel with the
// button UIBtnPlace.
TEST_F(BuildingMissions, TheHandLeadsToPlacingAnIdol) {
  AddOwn("MissionPlaceIdol", R"(TargetID="115" TotalCount="1")");
  Enter("guided");
  // The idol is put into the god hall by hand. The same record is changed and sent again below.
  StorageInst& idol = *Create<StorageInst>();
  idol.ID = StorageInfo::GetNewInstID();
  idol.ProtoID = BossIdol;
  idol.TribeInstID = Tribe().ID;
  idol.BuildingInstID = Standing(GodHall).InstID;
  idol.Count = 1;
  StorageInfo::UpdateInst(idol);
  Guide(Own);
  EXPECT_EQ(AwaitHand(), At(GodHall));

  // The test opens the menu of the god hall itself, because a tap on the hall opens something else.
  UIManager::ShowBuildingPopMenu(Standing(GodHall));
  Frame();
  // Calls the handler as if the server had sent the stock, which makes the bubble appear.
  BuildingMessages::OnGetStorageInstData(idol);
  const std::string bubble = FormatText("BtnProduct_{0}_{1}", Standing(GodHall).InstID, BossIdol);
  Click(bubble);
  Run(1);
  Follow({"UIBtnPlace"});
  MakeSite(BossIdol, 0);
  AwaitAchieved(Own);
  // A stock of zero stands for an idol that has been taken out, so its bubble has to go.
  idol.Count = 0;
  BuildingMessages::OnGetStorageInstData(idol);
  EXPECT_FALSE(IsShown(bubble));
  // The server sends the hall again with all its goods, first with the idol and then without it.
  for (const int count : {1, 0}) {
    idol.Count = count;
    RecordEvents::OnGetBuildingInstData(*Standing(GodHall).MyInst);
    EXPECT_EQ(IsShown(bubble), count > 0);
  }
}

TEST_F(BuildingMissions, TheHandLeadsToTheBossThatIsTheTarget) {
  AddOwn("MissionBossSelection", R"(TargetID="100902" TotalCount="1")", MissionType::Story);
  // Both missions want the same boss. 9902 begins before the choice and must not count yet, while
  // 9903 begins after it and has to count the choice already made.
  for (const int other : {9902, 9903}) AddOther(other, "MissionBuildBossIdol", R"(TargetID="100902" TotalCount="1")");
  Enter("guided");
  Begin(9902);
  EXPECT_FALSE(IsAchieved(9902));
  // The reference shows whether the mission still exists, which is more than whether it is
  // achieved. A story stays until the player closes the list.
  const Ref<MissionBase> story = Begin(Own);
  EXPECT_TRUE(story->CanAction);
  Follow({At(BossIdol), "BtnOperation"});
  FollowHandUntilAchieved(Own);
  Run(1);
  EXPECT_TRUE(story) << "it waits for the list to close";
  ClickSoon("UIBossList/UIBtnClose");
  Await([&story] { return !story; });

  Begin(9903);
  AwaitAchieved(9903);
}

TEST_F(BuildingMissions, TheMissionsFromTheGrillToTheHorseFollowEachOther) {
  Enter("guided");
  for (int row = 8032; row <= 8036; ++row) {
    SCOPED_TRACE(row);
    // Each mission has to appear by itself after the reward of the one before has been taken.
    Await([row] { return Live(row) != nullptr; });
    // A mission may be achieved as soon as it begins, and then needs no guidance.
    if (!IsAchieved(row)) Guide(row);
    // For this mission, the hand leads to a panel that the test has to close before the hand can
    // go on.
    if (row == 8033) {
      FollowHandUntil([] { return IsShown("Mission6002"); });
      ClickSoon("UIBtnClose");
    }
    FollowHandUntilAchieved(row);
    Live(row)->GetReward(false);
  }
}

}  // namespace
