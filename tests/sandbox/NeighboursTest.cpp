/*
 * Founds tribes in the sandbox's world, moves the clock by hand and calls the world's own
 * functions for attacks, duels, thrones, orders, hunts and calls for help. The effects are then
 * read from the records of the tribe, such as its combats, mails and orders, or from shared lists
 * of news and activities. Nothing happens between two calls unless a test moves the clock or calls
 * a function, so the order of founding, waiting and checking matters. Tests that save and load the
 * world keep the ID of a tribe and look it up again afterwards.
 */
#include <gmock/gmock.h>

#include <map>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/CombatReport.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/Replays.h"
#include "sandbox/world/Saved.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "tests/sandbox/SandboxWorldTest.h"

// How the neighbours, which are computer tribes, and other players affect a player. These tests use no client.

namespace {

class PlayerWithNeighbours : public SandboxWorldTest {
 protected:
  PlayerWithNeighbours() : SandboxWorldTest(DateTime(2026, 3, 10, 12)) {}

  static constexpr double Hour = 3600;

  // The player leaves the game and returns after this number of hours.
  static void StayAway(TribeInst& tribe, double hours) {
    // Noted before the clock moves, since the absence is measured from this moment.
    tribe.LastOfflineTimeOA = CommonManager::CurDateTimeOA();
    Clock::Advance(hours * Hour);
    SimulateAttackDuringAbsence(tribe);
  }
};

TEST_F(PlayerWithNeighbours, IsAttackedWhileAwayButNotBeforeTheEndOfTheTutorial) {
  TribeInst& tribe = *FoundTribe(1, "anna");
  StayAway(tribe, 30);
  EXPECT_TRUE(tribe.IslandCombatInstList.empty()) << "the tutorial is not finished";
  // Marks the missions as finished directly, which stands for the end of the tutorial; no mission
  // is played.
  for (MissionInst* each : tribe.MissionInstList()) each->CurStepValue = MissionStep::Finished;
  // One hour is too short for an attack, ten more are enough, and the eight hours after that
  // attack bring no second one.
  StayAway(tribe, 1);
  EXPECT_TRUE(tribe.IslandCombatInstList.empty());
  StayAway(tribe, 10);
  ASSERT_EQ(tribe.IslandCombatInstList.size(), 1);
  EXPECT_FALSE(tribe.HasBeenAttacked) << "the main house was defended, so it is not in ruins";
  const CombatInst& defence = *tribe.IslandCombatInstList.back();
  EXPECT_GT(defence.DefenceDiamonds, 0);
  EXPECT_GT(defence.TotalTime, 15) << "long enough for a replay";
  EXPECT_TRUE(IsNews(defence));
  StayAway(tribe, 8);
  EXPECT_EQ(tribe.IslandCombatInstList.size(), 1);
}

TEST_F(PlayerWithNeighbours, SeesThatNeighboursPlayDaily) {
  // Nobody plays in these 30 days, so the visits would be 30 days old if the update did not renew
  // them.
  Clock::Advance(30 * 24 * Hour);
  UpdateLastVisitsOfNeighbours();
  for (const TribeInst* each : Ranking(TribeRankType::PK))
    EXPECT_LT(CommonManager::CompareDateTime(each->LastOfflineTime()), 24 * Hour) << each->Name;
}

TEST_F(PlayerWithNeighbours, LosesFewerDefencesWithMoreWatchtowers) {
  constexpr int WatchTower = 1003, LastPlace = 90, Evenings = 60;
  const int id = FoundTribe(1, "grown")->ID;
  std::vector<int> lost;
  // The first round adds no tower and gives the number to compare with. The second adds three, at
  // 90, 91 and 92, to the same tribe.
  for (const int further_towers : {0, 3}) {
    for (int i = 0; i < further_towers; ++i)
      BuildingInfo::PlaceBuildingInst(id, WatchTower, LastPlace + i, 8, BuildingInstState::Idle, true);
    int attacks = 0;
    lost.push_back(0);
    for (int evening = 0; evening < Evenings; ++evening) {
      QoNetwork::QoBuffer world;  // saves and loads the world, as when the program ends and starts again
      WriteWorld(world);
      ASSERT_TRUE(ReadWorld(world));
      // Looked up by ID after each load, because a reference from before ReadWorld need not belong
      // to the world that was loaded.
      TribeInst& tribe = *TribeInfo::GetInst(id);
      // Needs at least one earlier combat, which the tribe founded as "grown" brings with it.
      const double last = tribe.IslandCombatInstList.back()->StartTimeOA;
      tribe.HasBeenAttacked = false;  // the player has seen the report of the last attack
      StayAway(tribe, 24);
      // An attack took place if the latest combat began later than the latest one before the
      // absence.
      attacks += tribe.IslandCombatInstList.back()->StartTimeOA > last;
      lost.back() += tribe.HasBeenAttacked;
    }
    // One attack in three days: 20 in 60 evenings.
    EXPECT_EQ(attacks, Evenings / 3);
  }
  // Of the 20 attacks in each round, at most 10 may be lost at first. With more towers it must be
  // fewer, but at least 2, so that attacks remain a danger: 8 and then 3 pass, 8 and 8 do not.
  EXPECT_THAT(lost, testing::ElementsAre(testing::Le(10), testing::AllOf(testing::Ge(2), testing::Lt(lost[0]))));
}

TEST_F(PlayerWithNeighbours, SeesTheChiefInEachReplay) {
  const TribeInst& tribe = *FoundTribe(1, "grown");
  const CombatInst& combat = *tribe.IslandCombatInstList.front();
  // The second copy of the same combat must have its chief as well, so making a copy may not use
  // up anything in the original.
  for (int time = 0; time < 2; ++time) EXPECT_TRUE(CopyForReplay(combat, tribe.ID)->MasterAvatarInst()) << time;
}

// The result in the report comes from a simulation of the battle. The replay must end with the same result.
TEST_F(PlayerWithNeighbours, SeesTheSameResultInReportAndReplay) {
  TribeInst& tribe = *FoundTribe(1, "grown");
  // The house counts as destroyed if the replay has a BuildingDeath among its actions. The last
  // action must also come before the end of the combat, or the replay would stop too early to show
  // it.
  const auto is_house_destroyed_in_replay = [](CombatInst& combat) {
    const std::vector<ActionInst*> actions = ActionsForReplay(combat);
    EXPECT_LT(actions.back()->ActionTime, combat.TotalTime);
    return std::ranges::count(actions, ActionType::BuildingDeath, &ActionInst::ActionTypeValue) > 0;
  };
  // First the combats that the tribe has from its founding, then two new attacks below.
  for (CombatInst* each : tribe.IslandCombatInstList) EXPECT_EQ(is_house_destroyed_in_replay(*each), each->AttackWin);

  // The strong defence has to come first, because the towers and the warriors taken away for the
  // second round do not come back.
  for (const bool is_weak : {false, true}) {
    if (is_weak) {
      for (BuildingInst* tower : WatchtowersOf(tribe)) BuildingInfo::RemoveInst(*tower, false);
      for (PositionInst* seat : tribe.GetGroupPositions(tribe.CurFormationID, AvatarType::None)) seat->AvatarInstID = 0;
    }
    // Read before the absence, to compare it with what the attack leaves.
    const int money = tribe.Money();
    StayAway(tribe, 100);
    CombatInst& combat = *tribe.IslandCombatInstList.back();
    EXPECT_EQ(combat.AttackWin, is_weak);
    EXPECT_EQ(is_house_destroyed_in_replay(combat), is_weak);
    EXPECT_EQ(combat.GetTargetRewards().empty(), !is_weak);
    // The first reward of a victorious attacker is the money he took: with 1000 before and a
    // reward of 200, 800 must be left. After a successful defence there are no rewards, so front()
    // is called only in the weak case.
    EXPECT_EQ(tribe.Money(), is_weak ? money - combat.GetTargetRewards().front().Count : money);
  }
}

TEST_F(PlayerWithNeighbours, GetsAReportOfALostDuelWithTheLostRank) {
  TribeInst &anna = *FoundTribe(1, "young"), &ben = *FoundTribe(2, "grown");
  const int rank = anna.CurRank;
  // The first defeat costs Anna her rank, and the report has it in BindID. In the second duel she
  // has no such rank to lose, so the report has 0.
  for (const int lost_rank : {rank, 0}) {
    Clock::Advance(Hour);
    CombatErrorEnum error;
    CombatInst* fight = BeginBattle(CombatType::PK, ben, anna.ID, 0, error);
    ASSERT_TRUE(fight) << error.Name();
    FinishBattle(*fight, 60, 3, 0);
    // Compares pointers: the report in Anna's list is the very combat that Ben began.
    EXPECT_EQ(anna.PKCombatInstList.back(), fight);
    EXPECT_TRUE(IsNews(*fight));
    EXPECT_EQ(fight->BindID, lost_rank);
  }
}

TEST_F(PlayerWithNeighbours, GetsAReportOfALostIsland) {
  TribeInst& tribe = *FoundTribe(1, "sailor");
  EXPECT_FALSE(LoseIslandDaily(tribe)) << "another tribe already holds one of the islands";
  // Without a holder, the islands are free to be taken by another tribe.
  for (IslandInst* each : tribe.IslandInstList()) each->TargetID = 0;
  const std::size_t reports = tribe.IslandCombatInstList.size();
  ASSERT_TRUE(LoseIslandDaily(tribe));
  ASSERT_EQ(tribe.IslandCombatInstList.size(), reports + 1);
  const CombatInst& report = *tribe.IslandCombatInstList.back();
  EXPECT_TRUE(report.AttackWin);
  EXPECT_FALSE(report.IsPVP()) << "it was not an attack on the village";
  // For the loss of an island, BindID is the ID of the island, which must now belong to the tribe
  // named in the report.
  EXPECT_EQ(IslandInfo::GetInst(report.BindID)->TargetID, report.TribeInstID);
}

TEST_F(PlayerWithNeighbours, LosesAThroneAfterADayAndCanFightForItAgain) {
  constexpr int Oracle = 1211;
  TribeInst& tribe = *FoundTribe(1, "sailor");
  TaskInst& island = WinWithParents(tribe, *DataBank().TaskDB.Find(Oracle));
  // Puts the tribe on the throne directly, so this test depends on the loss of a throne and not on
  // how it is won.
  ThroneInfo::AddTaskInstToThrone(island, true);
  island.State = TaskState::Achieved;
  // After 20 hours the throne is still held, after 25 it is lost. The last call finds nothing more
  // to lose.
  Clock::Advance(20 * Hour);
  EXPECT_FALSE(LoseOldThrone(tribe));
  Clock::Advance(5 * Hour);
  MailInst* mail = LoseOldThrone(tribe);
  ASSERT_TRUE(mail);
  EXPECT_FALSE(mail->RewardList().empty()) << "the rewards of the throne had not been collected";
  EXPECT_EQ(island.MyState(), TaskState::Waiting);
  EXPECT_FALSE(LoseOldThrone(tribe));
}

TEST_F(PlayerWithNeighbours, GetsMailWithRewardsWhenAnotherPlayerTakesTheThrone) {
  constexpr int Levels[] = {121101, 121102, 121103};
  TribeInst &anna = *FoundTribe(1, "sailorAnna"), &ben = *FoundTribe(2, "sailorBen");
  // Anna has to win first. Ben wins the same levels five hours later and so takes the throne from
  // her, which is why the mail is in her list.
  for (TribeInst* tribe : {&anna, &ben}) {
    for (const int level : Levels) WinTask(*tribe, *DataBank().TaskDB.Find(level), 3);
    Clock::Advance(5 * Hour);
  }
  MailInst& mail = *anna.MailInstList().back();
  EXPECT_THAT(mail.Content, testing::StartsWith(ben.Name));
  EXPECT_FALSE(mail.RewardList().empty()) << "the rewards of the throne had not been collected";
  EXPECT_EQ(MailObjType(mail.ObjTypeValue), MailObjType::Task);
}

// A tribe that wins all three levels gets the throne of the island, and loses it after a day.
TEST_F(PlayerWithNeighbours, GetsTheThroneByWinningAllLevelsOfTheIsland) {
  constexpr int Oracle = 1211, Levels[] = {121101, 121102, 121103};
  const int id = FoundTribe(1, "anna")->ID;
  // These look up the tribe, the island and the throne at each call, since the test loads the
  // world near its end and older references would not follow.
  const auto tribe = [id]() -> TribeInst& { return *TribeInfo::GetInst(id); };
  const auto island = [&]() -> TaskInst& { return *tribe().FindTaskInstByProtoID(Oracle); };
  // CurEnermyTribeID of the island serves as the ID of its throne here, not of a tribe.
  const auto throne = [&]() -> ThroneInst& { return *ThroneInfo::GetInst(island().CurEnermyTribeID); };
  // The assertions in here leave only this function when they fail; the test itself goes on.
  const auto lose_throne = [&] {
    Clock::Advance(25 * Hour);
    ASSERT_TRUE(LoseOldThrone(tribe()));
    ASSERT_EQ(island().MyState(), TaskState::Waiting);
  };
  WinWithParents(tribe(), *DataBank().TaskDB.Find(Oracle));
  ASSERT_NE(throne().TribeInstID, id);
  for (const int level : Levels) {
    WinTask(tribe(), *DataBank().TaskDB.Find(level), 3);
    // After the first and the second level the island is still Running; only the third one makes
    // it Achieved.
    EXPECT_EQ(island().MyState(), level == Levels[2] ? TaskState::Achieved : TaskState::Running);
  }
  EXPECT_EQ(throne().TribeInstID, id) << "even if the player has not started the event of the island";

  lose_throne();
  for (const int level : Levels) {
    WinTask(tribe(), *DataBank().TaskDB.Find(level), 3);
    Clock::Advance(Hour);
    StartPortEvent(island(), 0, PayWith::GoodsAndDiamonds);
  }
  EXPECT_EQ(throne().TribeInstID, id) << "even if the time of the event is over";

  // Older versions gave the throne only for victories during the event. When such a world is loaded, the tribe gets the
  // throne for its earlier victories.
  lose_throne();
  // Sets the stars without a battle, so no victory is handled and the throne can come only from
  // loading the world.
  for (const int level : Levels) tribe().FindTaskInstByProtoID(level)->FinishStars = 3;
  QoNetwork::QoBuffer world;
  WriteWorld(world);
  ASSERT_TRUE(ReadWorld(world));
  EXPECT_EQ(throne().TribeInstID, id);
  EXPECT_EQ(island().MyState(), TaskState::Achieved);
}

TEST_F(PlayerWithNeighbours, GetsTwoOrdersOfNeighbours) {
  TribeInst& tribe = *FoundTribe(1, "grown");
  const std::vector<OrderInst*> orders = PlaceOrdersOfNeighbours(tribe);
  ASSERT_EQ(orders.size(), 2);
  for (const OrderInst* each : orders) {
    EXPECT_FALSE(each->OrderFromName.empty());
    EXPECT_FALSE(each->Rewards()->empty());
  }
  EXPECT_TRUE(PlaceOrdersOfNeighbours(tribe).empty()) << "no more orders until these are filled";
}

TEST_F(PlayerWithNeighbours, GetsAnotherOrderOfAWarriorEachTime) {
  TribeInst& tribe = *FoundTribe(1, "grown");
  // From the ID of the warrior to the ProtoID of his last order.
  std::map<int, int> last;
  for (int turn = 0; turn < 30; ++turn) {
    for (OrderInst* order : tribe.OrderInstList()) {
      if (order->MyType() != OrderType::Warrior) continue;
      int& before = last[order->OrderFromID];
      // Stores the new order and compares it with the one before. A warrior seen for the first
      // time has 0 there, which differs from the ID of a real order.
      EXPECT_NE(std::exchange(before, order->ProtoID), order->ProtoID) << order->OrderFromName;
      // Makes room, so that the warrior can place his next order at the end of this turn.
      order->DeleteOrder(false);
    }
    PlaceOrdersOfWarriors(tribe);
  }
}

TEST_F(PlayerWithNeighbours, CanJoinOneHuntOfAFriendEachDay) {
  TribeInst& tribe = *FoundTribe(1, "grown");
  const auto hunts = [] { return ActivityInfo::GetActivitiesByType(ActivityType::BossTask); };
  for (int day = 0; day < 2; ++day) {
    // Clears the hunt of the day before, so that the count below is about this day only.
    for (ActivityInst* over : hunts()) ActivityInfo::RemoveInst(*over, true);
    Clock::Advance(24 * Hour);
    BeginHuntOfFriend(tribe);
    // The second call on the same day must not add a hunt.
    BeginHuntOfFriend(tribe);
    EXPECT_EQ(hunts().size(), 1);
  }
}

TEST_F(PlayerWithNeighbours, SeesPublicNewsOnEachDay) {
  // No player does anything in these 90 days, so the news must come from the neighbours' daily
  // progress alone.
  for (int day = 0; day < 90; ++day) {
    ImproveNeighboursDaily();
    for (const ShareType kind : {ShareType::VIP, ShareType::NewHorse, ShareType::EquipEvolution}) {
      const std::vector<ShareInst*> news = ShareInfo::GetWorldShares(kind);
      // Old news may run out, as long as at least one of each kind still has time left on the day.
      EXPECT_TRUE(std::ranges::any_of(news, [](const ShareInst* each) { return each->RemainTime() > 0; }))
          << "day " << day << ": " << kind.Name();
    }
    Clock::Advance(24 * Hour);
  }
}

// The player calls for help with a box, and then sends the ship away.
TEST_F(PlayerWithNeighbours, GetsNoHelpForAShipThatHasLeft) {
  TribeInst& tribe = *FoundTribe(1, "grown");
  TaskInst& port = *tribe.FindTaskInstByProtoID(1201);
  // Ends the wait at the port and lets it work out its new state, before the test uses one of its
  // boxes.
  port.SetRemainTime(0);
  port.CheckPortEventState();
  ASSERT_TRUE(CallForHelp(*port.BoxInstList().front(), true, false));
  // The ship leaves while the call is still open, so the call may no longer be found a minute
  // later.
  BeginPortEvent(port);
  Clock::Advance(61);
  EXPECT_FALSE(FindCallToAnswer(tribe));
}

TEST_F(PlayerWithNeighbours, SeesCallsToFansOnlyAsAFan) {
  TribeInst &tribe = *FoundTribe(1, "grown"), &fan = *FoundTribe(2, "ben"), &stranger = *FoundTribe(3, "cleo");
  Befriend(fan, tribe);
  TaskInst& port = *tribe.FindTaskInstByProtoID(1201);
  port.SetRemainTime(0);
  port.CheckPortEventState();
  // The second argument is false here, unlike in the calls that the neighbours may answer in the
  // other tests.
  const ShareInst* call = CallForHelp(*port.BoxInstList().front(), false, false);
  ASSERT_TRUE(call);
  // The call is seen only if both match: a fan does not find it under another kind, and a stranger
  // does not find it under the right one.
  EXPECT_THAT(CallsVisibleTo(fan, ShareType::PortCarrier), testing::Contains(call));
  EXPECT_THAT(CallsVisibleTo(fan, ShareType::IslandExplorer), testing::Not(testing::Contains(call)));
  EXPECT_THAT(CallsVisibleTo(stranger, ShareType::PortCarrier), testing::Not(testing::Contains(call)));
}

TEST_F(PlayerWithNeighbours, CanAnswerACallBeforeTheNeighbours) {
  TribeInst &tribe = *FoundTribe(1, "grown"), &other = *FoundTribe(2, "ben");
  TaskInst& port = *tribe.FindTaskInstByProtoID(1201);
  port.SetRemainTime(0);
  port.CheckPortEventState();
  ASSERT_TRUE(CallForHelp(*port.BoxInstList().front(), true, false));
  // While another player is online, the call is left to him even after four minutes. The clock
  // stands still between the two checks, so only his leaving makes the difference.
  other.IsOnline = true;
  Clock::Advance(4 * 60);
  EXPECT_FALSE(FindCallToAnswer(tribe));
  other.IsOnline = false;
  EXPECT_TRUE(FindCallToAnswer(tribe));
}

TEST_F(PlayerWithNeighbours, CanFightInTheArenaAfterTheOtherHasLeftADuel) {
  TribeInst &anna = *FoundTribe(1, "grown"), &ben = *FoundTribe(2, "grown");
  CombatErrorEnum error;
  ASSERT_TRUE(BeginBattle(CombatType::PK, anna, ben.ID, 0, error));
  // Ben did not begin the first duel, but being its target also keeps him from another one. When
  // Anna leaves, he is free again.
  EXPECT_FALSE(BeginBattle(CombatType::PK, ben, Neighbours()[0]->ID, 0, error));
  EXPECT_EQ(error, CombatErrorEnum::AttackerInPK);
  LeaveBattles(anna);
  EXPECT_TRUE(BeginBattle(CombatType::PK, ben, Neighbours()[0]->ID, 0, error));
}

// The player calls for help with the last box, and leaves the game at once.
TEST_F(PlayerWithNeighbours, GetsHelpWhileOffline) {
  TribeInst& tribe = *FoundTribe(1, "grown");
  TaskInst& port = *tribe.FindTaskInstByProtoID(1201);
  port.SetRemainTime(0);
  port.CheckPortEventState();
  const std::vector<BoxInst*> boxes = port.BoxInstList();
  // All boxes but the first are done, so the help for this one completes the ship.
  for (BoxInst* each : boxes) each->State = each == boxes.front() ? BoxState::None : BoxState::Finish;
  ASSERT_TRUE(CallForHelp(*boxes.front(), true, false));
  // Too early right after the call; a day later a neighbour may answer. Once answered, the call is
  // not found again.
  EXPECT_FALSE(FindCallToAnswer(tribe));
  Clock::Advance(24 * Hour);
  ShareInst* call = FindCallToAnswer(tribe);
  ASSERT_TRUE(call);
  AnswerCall(*Neighbours().front(), *call);
  EXPECT_FALSE(FindCallToAnswer(tribe));
  EXPECT_EQ(port.CheckPortEventState(), TaskState::Achieved);
}

}  // namespace
