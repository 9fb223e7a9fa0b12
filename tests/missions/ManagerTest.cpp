/*
 * Checks that missions progress, open dialogs and pay rewards correctly when the server refuses,
 * loses or delays something, and when the player visits a friend. A test that needs its own
 * mission rows adds them before it enters the game, then acts on a live mission through
 * DoMissionAction and GetReward. The client counts progress at once and the server confirms or
 * corrects it later, so the tests wait for replies, and for TribeCorrection where needed, before
 * they compare the live mission with its record. Commands to the sandbox change how the server
 * behaves in the middle of a test.
 */
#include <gmock/gmock.h>

#include "app/Common.h"
#include "app/network/TribeCorrection.h"
#include "app/openers/WarriorOpeners.h"
#include "app/scenes/UIFogBoard.h"
#include "missions/MissionManager.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "tests/support/Impatience.h"
#include "tests/support/OnMission.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

namespace {

// Missions with the template "Plain" do not count anything themselves, so a test decides about their progress with
// DoMissionAction.
class LiveMissions : public OnMission {
 protected:
  LiveMissions() { Templates::Declare("Mission/Plain", "<MissionBase/>"); }
  // The attributes come first and PrefabName is appended to them, so callers must not pass a
  // PrefabName of their own.
  void AddPlain(const std::string& attributes) { AddMission(attributes + R"( PrefabName="Plain")"); }
  // Requests the tribe from the server and waits for the reply, so that the checks after it see
  // what the server knows and not only what the client has counted.
  void FetchTribe() {
    TribeMessages::SubmitGetTribeInstIntegrated(AccountInfo::TribeInstID);
    AwaitReplies();
  }
};

TEST_F(LiveMissions, AMissionStartsWhenTheOneBeforeItIsClaimedWhichDoesNotReturn) {
  AddPlain(R"(ID="9001" Type="101" TotalCount="1" DialogID="201")");
  AddPlain(R"(ID="9002" Type="101" ParentID="9001" TotalCount="1")");
  Enter("young");
  MissionBase& first = Guide(9001);
  HearDialog();
  EXPECT_EQ(first.MyInst->MyStep(), MissionStep::Dialog);
  first.DoMissionAction(1);
  EXPECT_TRUE(IsAchieved(9001));
  // Achieving the first mission is not enough: its child only becomes live after GetReward.
  EXPECT_FALSE(Live(9002));
  first.GetReward(false);
  Await([] { return Live(9002) != nullptr; });
  EXPECT_FALSE(Live(9001));

  // Delivers the finished record once more, as a late reply could. It must not bring the claimed
  // mission back to life.
  RecordEvents::OnGetMissionInstData(*Record(9001));
  EXPECT_FALSE(Live(9001));
}

TEST_F(LiveMissions, DialogsOpenOneAfterTheOtherAndOneWithoutLinesIsSkipped) {
  AddPlain(R"(ID="9001" Type="108" TotalCount="1" DialogID="77")");
  AddPlain(R"(ID="9002" Type="108" TotalCount="1" DialogID="201")");
  AddPlain(R"(ID="9003" Type="108" TotalCount="1" DialogID="202")");
  Enter("young");
  // All three calls succeed although only one dialog can be open at a time, so the later ones have
  // to wait in a queue.
  for (const int row : {9001, 9002, 9003}) EXPECT_TRUE(Live(row)->ShowDialog(false));
  HearDialog();
  EXPECT_THAT(Logged(), testing::Contains("Dialog 77 has no lines"));
  // Hearing one dialog moves two records on: 9001, whose dialog 77 is skipped, and 9002, whose
  // dialog 201 is the one that was heard. 9003 stays at None until its own dialog is heard.
  EXPECT_EQ(Record(9001)->MyStep(), MissionStep::Dialog);
  EXPECT_EQ(Record(9002)->MyStep(), MissionStep::Dialog);
  EXPECT_EQ(Record(9003)->MyStep(), MissionStep::None);
  HearDialog();
  EXPECT_EQ(Record(9003)->MyStep(), MissionStep::Dialog);
}

TEST_F(LiveMissions, ADialogWaitsForTheCurtainToOpen) {
  AddPlain(R"(ID="9001" Type="108" TotalCount="1" DialogID="201" IndicateTypeValue="4")");
  SetOut("young");
  AwaitShown("UIGodDialog");
  // Checked as soon as the dialog shows, because a dialog that had opened too early would still be
  // behind the fog here.
  EXPECT_FALSE(UIFogBoard::HidesScene());
}

TEST_F(LiveMissions, ARecordWithoutTemplateOrRowIsLoggedAndGetsNoLiveMission) {
  AddMission(R"(ID="9001" Type="108" TotalCount="1" PrefabName="Nowhere")");
  AddPlain(R"(ID="9002" Type="108" TotalCount="1")");
  Enter("young");
  EXPECT_THAT(Logged(), testing::Contains("Nowhere Not Found!!!"));
  EXPECT_TRUE(Live(9002));

  MissionInst& record = *Record(9001);
  // Points the client's record at a row that does not exist, which reaches the second error: the
  // template was missing above, now the row is.
  record.ProtoID = 9999;
  EXPECT_FALSE(MissionManager::Instance->CreateMission(record));
  EXPECT_THAT(Logged(), testing::Contains("Mission 9999 has no row"));
}

TEST_F(LiveMissions, ALostConnectionDoublesNeitherMissionsNorRewards) {
  AddPlain(R"(ID="9001" Type="108" TotalCount="1" ResourceID1="1" ResourceNum1="7")");
  AddPlain(R"(ID="9002" Type="108" TargetID="1000" ParentID="9001" TotalCount="1")");
  Enter("young");
  // Taken before the reward is claimed. The reward is 7 diamonds, so a total of 7 more proves one
  // payment, while 14 more would mean that the reconnection has paid it twice.
  const int diamonds = Tribe().Diamond;
  Live(9001)->DoMissionAction(1);
  Live(9001)->GetReward(false);
  AwaitReplies();
  const std::size_t missions = MissionManager::Instance->CurMissionList.size();

  sandbox.Tell("game drop");
  // Waits first until the client has noticed the loss. Without this step, the next wait could end
  // at once on the old connection, and the test would never see a reconnection.
  Await([] { return !CanSend(Guard::OwnTribe); });
  Await([] { return CanSend(Guard::OwnTribe); });
  FetchTribe();
  Await([] { return Live(9002) != nullptr; });
  EXPECT_EQ(Tribe().Diamond, diamonds + 7);
  EXPECT_EQ(MissionManager::Instance->CurMissionList.size(), missions);
  EXPECT_FALSE(Live(9001));
}

TEST_F(LiveMissions, AFreshRecordCorrectsWhetherAMissionIsAchieved) {
  AddPlain(R"(ID="9001" Type="108" TotalCount="1")");
  Enter("young");
  AwaitShown("Ace9001");
  const auto is_purple = [] { return IsShown("Ace9001/UISpriteAchieved"); };
  sandbox.Tell("game refuse EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT");
  Live(9001)->DoMissionAction(1);
  // The client shows the mission as achieved before the server has answered. The refusal then has
  // to take this back and reset the count to 0.
  EXPECT_TRUE(is_purple());
  Await([&] { return !is_purple(); });
  EXPECT_EQ(Record(9001)->FinishCount, 0);

  sandbox.Tell("game good");
  // Reports the progress to the server directly and not through the live mission, so only the
  // fetched record can turn the sprite purple again.
  TaskMessages::SubmitMissionAddFinCount(Record(9001)->ID, 1);
  FetchTribe();
  EXPECT_TRUE(is_purple());
  Logged();  // discards the logged message about the refused request
}

TEST_F(LiveMissions, AnOutdatedTribeDoesNotUndoProgressThatWasCountedSince) {
  AddPlain(R"(ID="9001" Type="108" TotalCount="1")");
  Enter("young");
  Listener listener;
  // The action runs when the reply with the time arrives. The tribe was requested before that, so
  // the tribe in the second reply does not contain this progress yet and must not overwrite it.
  listener.ListenOnce(TribeMessages::OnSyncDateTimeData, [] { Live(9001)->DoMissionAction(1); });
  TribeMessages::SubmitSyncDateTime();
  TribeMessages::SubmitGetTribeInstIntegrated(AccountInfo::TribeInstID);
  std::this_thread::sleep_for(std::chrono::milliseconds(500));  // so that both replies arrive in the same frame
  AwaitReplies();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  EXPECT_TRUE(IsAchieved(9001));
}

TEST_F(LiveMissions, ProgressAtMidnightCountsForTheServersDay) {
  AddPlain(R"(ID="9001" Type="3" TotalCount="1")");
  Enter("young");
  // The server's clock is now 14 hours ahead, which the client does not know yet. So after 10 a.m., the server's date
  // is already the next day.
  sandbox.Tell("game clock 50000");
  Live(9001)->DoMissionAction(1);
  AwaitReplies();
  Await([] { return !TribeCorrection::IsUnderWay(); });
  EXPECT_TRUE(IsAchieved(9001));
}

TEST_F(LiveMissions, AGoalForALaterDayCountsWhatTheTribeHasOnThatDay) {
  constexpr int ThirdGradeOnTheSecondDay = 8121, Day = 86'400;
  Enter("grown");
  EXPECT_FALSE(IsAchieved(ThirdGradeOnTheSecondDay));
  // Nothing but time passes between the two checks, so the goal has to be met by what the tribe
  // already owns.
  LetPass(Day);
  AwaitAchieved(ThirdGradeOnTheSecondDay);
}

TEST_F(LiveMissions, ARefusedPlayerActionEarnsNoReward) {
  constexpr int Archer = 100501;
  AddMission(R"(ID="9001" Type="108" TargetID="100501" TotalCount="2" PrefabName="MissionWarriorUpgrade")");
  Enter("young");
  sandbox.Tell("game give 6 100");  // gives the tribe 100 souls
  AwaitReplies();
  for (const bool is_refused : {true, false}) {
    sandbox.Tell(is_refused ? "game refuse EVENT_MGS_AVATARINST_USE_EXPWATER" : "game good");
    UIManager::ShowUIWarriorLevelUpConfirm(*Tribe().FindAvatarInstByProtoID(Archer));
    ClickSoon("UIWarriorLevelUpConfirm/UIBtnConfirm");
    Frame();
    // Holds in both rounds, because the client counts the upgrade before the server answers. The
    // reward is therefore claimed too early on purpose, and in the first round the refusal has to
    // undo the claim as well.
    ASSERT_TRUE(Live(9001) && IsAchieved(9001));
    Live(9001)->GetReward(false);
    AwaitReplies();
    FetchTribe();
    Await([] { return !TribeCorrection::IsUnderWay(); });
    EXPECT_EQ(Record(9001)->MyStep(), is_refused ? MissionStep::None : MissionStep::Finished);
    // The count follows the grade of the warrior and not the number of attempts, so a refused
    // upgrade must leave both equal.
    EXPECT_EQ(Record(9001)->FinishCount, Tribe().FindAvatarInstByProtoID(Archer)->Grade);
  }
  Logged();  // discards the logged message about the refused request
}

// The server refuses the progress of two missions. After each refusal the client fetches the tribe, reports the
// progress again, and is refused again. The pauses between these attempts have to grow.
TEST_F(LiveMissions, IfTheServerRefusesAGoalAgainAndAgainTheTribeIsFetchedLessOften) {
  AddMission(R"(ID="9001" Type="108" TotalCount="1" PrefabName="MissionWarriorUpgrade")");
  Enter("young");
  int tribes = 0;
  Listener listener;
  // Adds 1 only for a reply that contains the whole tribe, so partial updates do not distort the
  // count.
  listener.Listen(RecordEvents::OnGetTribeInstData, [&tribes](TribeInst&, bool is_whole) { tribes += is_whole; });
  sandbox.Tell("game refuse EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT");
  for (const int goal : {9001, 1000}) sandbox.Tell(FormatText("game mission {0}", goal));
  for (int seconds = 0; seconds < 15; ++seconds) {
    AwaitReplies();
    Run(1);
  }
  EXPECT_GT(tribes, 1);
  // The loop runs for about 15 seconds. Fetching once per second would give about 15 tribes, so
  // fewer than 8 shows that the pauses grow, and more than 1 shows that the client keeps trying.
  EXPECT_LT(tribes, 8);
  Logged();  // discards the logged messages about refused requests
}

TEST_F(LiveMissions, AStarIsPaidEvenIfTheAnswerToAnActionForTheNextStarWasLost) {
  constexpr int SecondFormation = 1;
  AddPlain(R"(ID="9001" Type="10" TotalCount="1" Star1="1" Star2="2" Star3="9")");
  Enter("young");
  // Two actions are enough for star 1, which needs 1, and for star 2, which needs 2. The third
  // action below does not reach the 9 of star 3, so exactly two rewards can be claimed at the end.
  for (int i = 0; i < 2; ++i) Live(9001)->DoMissionAction(1);
  AwaitReplies();
  {
    const Impatience half_a_second(0.5);
    sandbox.Tell("game lose EVENT_MGS_CHANGE_AVATAR_GROUP");
    Tribe().ChangeCurrentGroup(SecondFormation);
    AvatarMessages::SubmitChangeAvatarGroup(SecondFormation);
    Live(9001)->DoMissionAction(1);
    // The correction has to begin before its end can be awaited; otherwise the second wait would
    // pass immediately.
    Await([] { return TribeCorrection::IsUnderWay(); });
    Await([] { return !TribeCorrection::IsUnderWay(); });
  }
  for (const int star : {1, 2}) {
    EXPECT_EQ(Record(9001)->CurStar, star);
    EXPECT_TRUE(IsAchieved(9001));
    Live(9001)->GetReward(false);
    AwaitReplies();
  }
  EXPECT_FALSE(IsAchieved(9001));
}

TEST_F(LiveMissions, ProgressCountsForTheNextStarWhileOneWaitsToBeClaimed) {
  AddPlain(R"(ID="9001" Type="10" TotalCount="1" Star1="1" Star2="3" Star3="5")");
  Enter("young");
  int achievements = 0;
  Listener listener;
  listener.Listen(MissionBase::OnMissionAchieved, [&achievements] { ++achievements; });
  // The first action reaches star 1 and is announced. The third one reaches the 3 of star 2, but
  // silently, because star 1 is still unclaimed. A count of 4 stays below the 5 of star 3.
  for (int i = 0; i < 4; ++i) Live(9001)->DoMissionAction(1);
  EXPECT_EQ(achievements, 1);
  for (const int star : {1, 2}) {
    EXPECT_EQ(Record(9001)->CurStar, star);
    EXPECT_TRUE(IsAchieved(9001));
    AwaitReplies();
    Live(9001)->GetReward(false);
  }
  EXPECT_FALSE(IsAchieved(9001));
  FetchTribe();
  EXPECT_EQ(Record(9001)->CurStar, 2);
  EXPECT_EQ(Record(9001)->FinishCount, 4) << "the server has heard of all";
}

TEST_F(LiveMissions, NoDialogOpensDuringAVisit) {
  AddPlain(R"(ID="9001" Type="108" ParentID="9999" TotalCount="1" DialogID="201" IndicateTypeValue="4")");
  Enter("guided");
  VisitAFriend();
  // The parent 9999 is not among the rows added here, so the mission arrives by this command, in
  // the middle of the visit.
  sandbox.Tell("game mission 9001");
  Await([] { return Live(9001) != nullptr; });
  Run(3);
  EXPECT_FALSE(IsShown("UIGodDialog"));
  HomeManager::Instance->OnClickBackHome();
  // The dialog is only postponed by the visit: it has to open once the player is home.
  HearDialog();
  EXPECT_EQ(Record(9001)->MyStep(), MissionStep::Dialog);
}

TEST_F(LiveMissions, TheCameraStaysWhenThePlayerHasScrolledAwayFromTheGuideHand) {
  AddMission(R"(ID="9001" Type="101" TargetID="501" TotalCount="2" PrefabName="MissionBuildingUpgrade")");
  Enter("young");
  Guide(9001);
  const std::string target = AwaitHand();
  for (int drags = 0; drags < 4; ++drags) {
    Hand::Drag(target, {-400, 0});
    Run(1);
  }
  // Click returns an empty text if the tap succeeds, so a text here confirms that the drags have
  // moved the target out of reach.
  ASSERT_NE(Hand::Click(target), "") << "it is off the screen";
  const float place = WorldManager::Instance->CameraPos().x;
  // Leaves enough time for the camera to jump back to the target, if it were going to.
  Run(8);
  EXPECT_NEAR(WorldManager::Instance->CameraPos().x, place, 1);
}

TEST_F(LiveMissions, TheGuideHandReturnsWhileTheMenuOfAnotherBuildingIsOpen) {
  AddMission(R"(ID="9001" Type="101" TargetID="501" TotalCount="2" PrefabName="MissionBuildingUpgrade")");
  Enter("young");
  Guide(9001);
  const std::string target = AwaitHand();
  Common::CloseUIPointer();
  WorldManager::OldestBuilding(CommonManager::StoreProtoID)->OnClick();
  AwaitShown("UIBuildingPopMenu");
  Run(8);
  EXPECT_TRUE(IsShown("UIBuildingPopMenu")) << "the player may be reading it";
  EXPECT_EQ(AwaitHand(), target);
}

TEST_F(LiveMissions, NoProgressIsCountedDuringAVisit) {
  AddPlain(R"(ID="9001" Type="108" TotalCount="2")");
  Enter("guided");
  VisitAFriend();
  Live(9001)->DoMissionAction(1);
  EXPECT_EQ(Record(9001)->FinishCount, 0);

  HomeManager::Instance->OnClickBackHome();
  AwaitHome();
  Live(9001)->DoMissionAction(1);
  // The count is 1 and not 2: the action during the visit is dropped, not saved up for later.
  EXPECT_EQ(Record(9001)->FinishCount, 1);
}

TEST_F(LiveMissions, WhatTheTribeGetsDuringAVisitCountsBackHome) {
  constexpr int Fans = 5020, Grades = 5002, Soup = 6101, VipsGift = 6102, Day = 86'400;
  Enter("guided");
  // Claims both gifts first, so that they can only be back at Achieve in the end if the client has
  // noticed the new day that began during the visit.
  for (const int gift : {Soup, VipsGift}) Live(gift)->GetReward(false);
  AwaitReplies();
  VisitAFriend();
  sandbox.Tell("game fan");
  sandbox.Tell("game give 7 1000000");  // gives the tribe 1000000 points of experience
  LetPass(Day);
  AwaitReplies();
  HomeManager::Instance->OnClickBackHome();
  AwaitHome();
  EXPECT_EQ(Record(Fans)->FinishCount, static_cast<int>(Tribe().FansInstList().size()));
  EXPECT_EQ(Record(Grades)->FinishCount, Tribe().Grade);
  for (const int gift : {Soup, VipsGift}) EXPECT_EQ(Record(gift)->MyStep(), MissionStep::Achieve) << gift;
}

}  // namespace
