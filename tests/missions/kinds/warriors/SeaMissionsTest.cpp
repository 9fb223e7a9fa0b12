/*
 * Plays missions on the sea map: boats, explorations, discoveries, freed islands and the arena.
 * The tests add or pick a mission, let the hand lead from the village to the map, and then start
 * events or battles by taps or by direct calls. Missions, tasks and the map share the tribe's
 * data, and some counts change only when the player is back home. Time matters in several tests,
 * which move the clock or set remaining times and must then wait for the missions to catch up.
 */
#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "app/scenes/SceneChange.h"
#include "app/scenes/UIFogBoard.h"
#include "battle/BattleInfo.h"
#include "data/rows/TaskRows.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "tests/support/OnMission.h"
#include "ui/battle/arena/UIChallengeBoard.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/social/ranks/UIRankTribeItem.h"

namespace {

class SeaMissions : public OnMission {
 protected:
  static constexpr int Row = 9421;
  // Ids of tasks, not of missions. They serve as targets of the rows that the tests add.
  static constexpr int Discover = 1202, Oracle = 1211, GoldSand = 120301;

  // The task must exist in the tribe that has entered, as the result is used without a check.
  static TaskInst& Task(int task_id) { return *Tribe().FindTaskInstByProtoID(task_id); }

  void AddStep(const std::string& kind, int target, int row = Row) {
    AddMission(FormatText(R"(ID="{0}" Type="107" ParentID="9400" TargetID="{1}" TotalCount="1" PrefabName="{2}")", row,
                          target, kind));
  }
  // Returns the id of the task whose item on the map contains the hand's target, or 0 if the
  // target lies outside such an item. It waits for the hand but does not tap.
  int PointedTask() {
    AwaitHand();
    const UITaskItem* item = Common::CurIndicator()->MyUITarget->GetAbove<UITaskItem>();
    return item ? item->MyData->ID : 0;
  }
};

// The first mission is live when the boat sets sail. The second begins only afterwards and must
// recognize the earlier departure.
TEST_F(SeaMissions, ABoatCountsWhenItLeavesAndIfItHasLeftBefore) {
  AddStep("MissionBoat", GoldSand);
  AddStep("MissionBoat", GoldSand, Row + 1);
  Enter("guided");
  EXPECT_TRUE(Guide(Row).CanAction);
  EXPECT_EQ(TapHand(), "BtnMap");
  AwaitHand();
  Snap("HandOnBoat");
  EXPECT_EQ(TapHand(), "UIBtnBoat");
  AwaitReplies();
  EXPECT_TRUE(IsAchieved(Row)) << "the player may go home before the boat arrives";
  Begin(Row + 1);
  EXPECT_TRUE(IsAchieved(Row + 1));
}

TEST_F(SeaMissions, ANewGradeClearsTheFogOverItsPortWhileTheMapIsOpen) {
  constexpr int FirstPort = 1201;
  ChangeRow("LocalTaskData", FirstPort, R"(HomeGrade="13")");
  Enter("rising");
  ClickSoon("BtnMap");
  AwaitShown("UIBtnBackToHome");
  // The same board is asked before and after the new grade, without reopening the map, so the fog
  // has to clear on the open map itself.
  const UIFogBoard& fog = *UITaskBoard::Instance->CurFogBoard();
  const Vec2 port = UITaskBoard::PlaceOfTask(FirstPort).value();
  EXPECT_FALSE(fog.IsClearAt(port));
  sandbox.Tell("game give 7 1");  // gives the tribe the last point of experience that it needs for grade 13
  Await([&] { return fog.IsClearAt(port); });
  EXPECT_TRUE(fog.IsClearAt(port));
}

// During the exploration, the test only checks where the hand points. It does not tap there, but opens the island and
// begins its battles by function calls.
TEST_F(SeaMissions, TheHandLeadsThroughEachLegOfARouteAndThroughAnExploration) {
  // One exploration serves three missions: one about this port, a daily one and one with target 0,
  // which accepts any port. All three must stay open until the last of the three levels is won.
  constexpr int Explorer = Row + 1, Daily = Row + 2, Anywhere = Row + 3, Levels[] = {121101, 121102, 121103};
  AddStep("MissionBoatForward", Oracle);
  AddStep("MissionExplorer", Oracle, Explorer);
  AddStep("MissionExplorerDaily", 0, Daily);
  AddStep("MissionExplorer", 0, Anywhere);
  Enter("guided");
  // The daily mission is not valid yet, since no boat has reached the port. After the route is
  // done, the same mission can lead the hand there.
  EXPECT_FALSE(Begin(Daily).CheckValid(false));
  Guide(Row);
  FollowHandUntilAchieved(Row);
  EXPECT_TRUE(Begin(Explorer).CanAction);
  Begin(Anywhere);
  Guide(Daily);
  EXPECT_EQ(PointedTask(), Oracle);

  UITaskBoard::ShowPortEvent(Task(Oracle));
  ClickSoon("UIBtnStart");
  AwaitReplies();
  for (const int level : Levels) {
    EXPECT_FALSE(IsAchieved(Explorer) || IsAchieved(Daily) || IsAchieved(Anywhere));
    // Removes the hand of the previous round; otherwise PointedTask could read the old target
    // instead of the next level.
    Common::CloseUIPointer();
    Guide(Explorer);
    EXPECT_EQ(PointedTask(), level);
    ASSERT_TRUE(BattleInfo::Instance().BeginTask(level));
    WinAndReturn();
  }
  EXPECT_TRUE(IsAchieved(Explorer));
  EXPECT_TRUE(IsAchieved(Anywhere));
  EXPECT_TRUE(IsAchieved(Daily));
}

// A mission of the kind MissionPortStart is achieved when an event of its port starts: here, when a ship leaves for a
// discovery. The daily mission is achieved when the ship returns.
TEST_F(SeaMissions, ADiscoveryCountsWhenItStartsOrEndsAsTheMissionAsks) {
  constexpr int Daily = 6044;
  AddStep("MissionPortStart", Discover);
  Enter("guided");
  Begin(Row);
  // A report of a port event that did not really start a discovery: with these arguments the
  // mission must stay open.
  TaskMessages::OnStartPortEventData(Task(Discover).ID, 0, false);
  EXPECT_FALSE(IsAchieved(Row));
  Guide(Daily);
  EXPECT_EQ(TapHand(), "BtnMap");
  EXPECT_EQ(TapHand(), "UIBtnClick");
  ClickSoon("DiscoverShip/UIBtnGo");
  AwaitAchieved(Row);

  MissionBase& daily = *Live(Daily);
  // Shortens the voyage to its last second. The mission first cannot act, and turns to being able
  // to act by itself when that second is over.
  Task(Discover).SetRemainTime(1);
  daily.CheckMissionCanAction();
  EXPECT_FALSE(daily.CanAction);
  Await([&daily] { return daily.CanAction; });
  Await([] { return Task(Discover).CheckPortEventState() == TaskState::Achieved; });
  // Asks again once the task counts as achieved, because the answer must not flip back after the
  // ship's return.
  daily.CheckMissionCanAction();
  EXPECT_TRUE(daily.CanAction);
  AwaitAchieved(Daily);  // The mission is achieved although the player has not unloaded the ship yet.
  // The remaining time was changed in the client's task only. The sandbox has to move its own
  // clock before it can accept the unloading.
  sandbox.Tell("game clock 7200");
  AwaitReplies();
  Guide(Daily);
  TapHand();
  ClickSoon("UIBtnFinish");
  AwaitAchieved(Daily);
}

TEST_F(SeaMissions, AShipCountsOnTheDayOfItsReturnOnly) {
  constexpr int Daily = 6044, HalfADay = 43200;
  Enter("guided");
  // 43200 - 1800 are 41400 seconds, or 11.5 hours. The ship leaves then and is back within the 4
  // hours that pass next.
  LetPass(HalfADay - 1800);
  Guide(Daily);
  TapHand();
  TapHand();
  ClickSoon("DiscoverShip/UIBtnGo");
  AwaitReplies();
  LetPass(4 * 3600);
  AwaitAchieved(Daily);
  AwaitReplies();
  // A full day passes, 86400 seconds, so the daily mission starts over while the ship still lies
  // there unloaded. The wait sees the reset; the two seconds after it would reveal a wrong second
  // achievement.
  LetPass(2 * HalfADay);
  Await([] { return !IsAchieved(Daily); });
  AwaitReplies();
  Run(2);
  EXPECT_FALSE(IsAchieved(Daily)) << "nobody has unloaded it";
}

// The hand for the general mission only reaches the map, where a text asks the player to find an
// island. The daily mission's hand leads on to a battle, and that one victory counts for both.
TEST_F(SeaMissions, AFreedIslandCountsWhenThePlayerIsBackHome) {
  constexpr int Islands = 5050, Daily = 6043;
  Enter("guided");
  EXPECT_EQ(Record(Islands)->FinishCount, 1);
  EXPECT_EQ(Record(Daily)->FinishCount, 0);
  Guide(Islands);
  EXPECT_EQ(TapHand(), "BtnMap");
  AwaitText("LableWarningText", Texts::Get("FindIslandToAttack"));

  EXPECT_TRUE(Guide(Daily).CanAction);
  EXPECT_EQ(TapHand(), "MySeaStuff");
  EXPECT_EQ(TapHand(), "UIBtnBattle");
  WinAndReturn();
  EXPECT_TRUE(IsAchieved(Islands));
  EXPECT_TRUE(IsAchieved(Daily));
}

TEST_F(SeaMissions, EachOfSeveralFreedIslandsCounts) {
  AddMission(FormatText(R"(ID="{0}" Type="107" ParentID="9400" TotalCount="3" PrefabName="MissionPVP")", Row));
  Enter("guided");
  Begin(Row);
  const int before = Record(Row)->FinishCount;
  // Any island that somebody holds will do. Its holder is remembered, because freeing the island
  // sets the target to 0.
  const RecordPtr<IslandInst> island =
      Tribe().FindChild<IslandInst>([](const IslandInst& each) { return each.TargetID > 0; });
  const int holder = island->TargetID;
  // The mission counts only islands that the tribe has freed since the mission's record last changed. The time of
  // this change may come from the sandbox, whose clock may be slightly ahead of the client's. So the test sets an
  // earlier time.
  Record(Row)->LastUpdateTimeOA = island->CreateTime0A;
  // Each round occupies the same island again and frees it, then loads the home scene, where the
  // mission counts. Two rounds must add 2, so neither liberation may be lost or counted twice.
  for (int freed = 1; freed <= 2; ++freed) {
    island->SetTargetID(holder, false);
    island->SetTargetID(0, false);
    SceneChange::LoadScene("home");
    AwaitHome();
    EXPECT_EQ(Record(Row)->FinishCount, before + freed);
  }
}

TEST_F(SeaMissions, TheHandLeadsToTheWeakestOpponentOfTheArena) {
  AddStep("MissionPK", 0);
  Enter("guided");
  Click("BtnMap");
  Guide(Row);
  EXPECT_EQ(TapHand(), "UIBtnClick");
  EXPECT_EQ(AwaitHand(), "UIBtnPK");
  Snap("HandOnOpponent");
  const UIRankTribeItem& chosen = *Common::CurIndicator()->MyUITarget->GetAbove<UIRankTribeItem>();
  // The chosen opponent is in this list too, so the comparison has to allow equal points.
  for (const Ref<UIRankTribeItem>& each : UIManager::Find<UIChallengeBoard>()->RankTribeItemList()) {
    EXPECT_LE(chosen.TotalPoint, each->TotalPoint);
  }
  TapHand();
  ClickSoon("UIBtnBattle");
  WinAndReturn();
  EXPECT_TRUE(IsAchieved(Row));
  EXPECT_EQ(Record(5049)->FinishCount, 1);
}

TEST_F(SeaMissions, AtHomeTheHandPointsAtTheFlagThatLeadsToTheArena) {
  Enter("guided");
  Guide(6042);
  FollowHandUntil([] { return IsShown("UIChallengeBoard"); });
  AwaitShown("Target2");
  // Gives the hand time to appear, as its absence right after the opponents are shown would prove
  // nothing.
  Run(1);
  EXPECT_FALSE(IsShown("Fingertip")) << "a daily task leaves the choice to the player";
}

}  // namespace
