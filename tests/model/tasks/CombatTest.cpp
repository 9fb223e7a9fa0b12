/*
 * Fights battles of several types and checks who wins, what is paid and what happens to the task,
 * box or activity behind them. Start sets up a battle, DoPlayerAction records deaths and returns
 * during it, and FinishCombat settles it once. What BindID refers to depends on the type of
 * battle: a row of the task data, a box or an activity. FinishCombat also reports the task that
 * the battle belongs to through its last argument, for which the tests pass host.
 */
#include <gmock/gmock.h>

#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/missions/ActivityInst.h"
#include "model/social/FriendInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/TaskInst.h"
#include "tests/model/ModelTest.h"

namespace {

class Combat : public ModelTest {
 protected:
  Combat() {
    AddRow(DataBank().ProductDB, CommonManager::RebirthProductID)->Money = 450;  // 5 diamonds
    AddRow(DataBank().AvatarDB, 901);
    hero = Add<AvatarInst>(1, 901);
    hero->Type = AvatarType::Hero;
    tribe->Diamond = 8;
  }

  // Begins a battle with a reward of 2 loaves of bread and 50 pieces of money.
  CombatInst* Start(CombatType type, int bind_id = 0) {
    CombatInst* combat = Add<CombatInst>(++m_last_id);
    combat->CombatTypeValue = type;
    combat->BindID = bind_id;
    combat->IsFinished = false;
    // The third ID has no number to go with it and is left out when the rewards are read, so a
    // battle starts with two stacks.
    combat->AttackRewardIDs = {Bread, 4, 5};
    combat->AttackRewardNums = {2, 50};
    return combat;
  }
  static ActionInst* Act(ActionType type, int inst_id) {
    ActionInst* action = Create<ActionInst>();
    action->ActionTypeValue = type;
    action->ActionInstID = inst_id;
    return action;
  }
  TaskInst* AddTask(int id, TaskType type) {
    AddRow(DataBank().TaskDB, id)->Type = type;
    return Add<TaskInst>(id, id);
  }
  // Filled in by FinishCombat, and still null after a battle that belongs to no task.
  TaskInst* host = nullptr;
  AvatarInst* hero;

 private:
  int m_last_id = 0;
};

TEST_F(Combat, AHeroReturnsForDiamondsInTypesOfBattleThatAllowIt) {
  const Heard logged(ActionInfo::OnCreateActionInst);
  CombatInst* arena = Start(CombatType::PK);
  EXPECT_TRUE(arena->DoPlayerAction(*Act(ActionType::AvatarDeath, hero->ID)));
  EXPECT_FALSE(arena->DoPlayerAction(*Act(ActionType::HeroRespawn, hero->ID)));
  // The death is logged, the refused return is not.
  EXPECT_EQ(logged.Lines.size(), 1);

  CombatInst* task = Start(CombatType::Task);
  ActionInst* respawn = Act(ActionType::HeroRespawn, hero->ID);
  // Deaths count per battle, so the one in the arena does not matter here. This free return does
  // not use up the single paid one either.
  EXPECT_TRUE(task->DoPlayerAction(*respawn));  // succeeds without a payment, as the hero is alive
  EXPECT_EQ(tribe->Diamond, 8);
  task->DoPlayerAction(*Act(ActionType::AvatarDeath, hero->ID));
  EXPECT_TRUE(task->DoPlayerAction(*Act(ActionType::HeroRespawn, hero->ID)));
  EXPECT_EQ(tribe->Diamond, 3);
  // Refilled so that a lack of diamonds cannot be the reason for the refusal that follows.
  tribe->Diamond = 8;
  task->DoPlayerAction(*Act(ActionType::AvatarDeath, hero->ID));
  EXPECT_FALSE(task->DoPlayerAction(*Act(ActionType::HeroRespawn, hero->ID)));  // fails, as he has returned before
  EXPECT_EQ(respawn->MyCombatInst(), task);
  // Two returns and two deaths. The refused return is not linked to the battle.
  EXPECT_EQ(task->GetRelateObjIDListNoCache<ActionInst>().size(), 4);
}

TEST_F(Combat, IsLostWhileTheHeroIsDead) {
  AvatarInst* defender = Make<AvatarInst>(2, 901);
  defender->TribeInstID = 8;
  defender->Type = AvatarType::Hero;
  AvatarInfo::UpdateInst(*defender);
  for (const AvatarInst* dead : {defender, hero}) {
    CombatInst* combat = Start(CombatType::Train);
    combat->DoPlayerAction(*Act(ActionType::AvatarDeath, dead->ID));
    // Both battles are reported as won. The death of the attacking hero overrides that, while the
    // death of the defender leaves the victory as it is.
    combat->FinishCombat(60, true, 3, host);
    EXPECT_EQ(combat->AttackWin, dead == defender);
  }
}

TEST_F(Combat, CanBeWonByTheNextHeroAfterADeath) {
  CombatInst* combat = Start(CombatType::Task);
  combat->DoPlayerAction(*Act(ActionType::AvatarDeath, hero->ID));
  // A hero who enters after the death cancels it, even under the same ID, so the reported victory
  // counts.
  combat->DoPlayerAction(*Act(ActionType::CreateAvatar, hero->ID));
  combat->FinishCombat(60, true, 3, host);
  EXPECT_TRUE(combat->AttackWin);
}

TEST_F(Combat, OneBossWithEnoughPowerCanJoin) {
  AddRow(DataBank().AvatarDB, 100901)->Cost = 1000;
  AvatarInst* boss = Add<AvatarInst>(3, 100901);
  boss->Type = AvatarType::Boss;
  boss->Permanent = true;
  boss->Power = 500;
  CombatInst* first = Start(CombatType::Task);
  // A hero is not a boss, and the refusal leaves the place for one free.
  EXPECT_FALSE(first->CallBoss(*hero));
  EXPECT_TRUE(first->CallBoss(*boss));
  EXPECT_FALSE(first->CallBoss(*boss));
  EXPECT_TRUE(Start(CombatType::Task)->CallBoss(*boss));
  EXPECT_EQ(boss->Power, 0);
  // After two successful calls the power of 500 is down to 0, so a third battle cannot have him.
  EXPECT_FALSE(Start(CombatType::Task)->CallBoss(*boss));
}

TEST_F(Combat, CanBeFinishedOnce) {
  const Heard finished(CombatInst::OnCombatInstFinish);
  CombatInst* combat = Start(CombatType::Island);
  combat->FinishCombat(60, true, 3, host);
  EXPECT_TRUE(combat->IsFinished);
  EXPECT_TRUE(combat->GetAttackRewards().empty());
  // Everything in this second result differs from the first, so any value taken over from it would
  // show in the checks below.
  combat->FinishCombat(90, false, 0, host);
  EXPECT_EQ(combat->TotalTime, 60);
  EXPECT_TRUE(combat->AttackWin);
  EXPECT_EQ(finished.Lines.size(), 1);
}

TEST_F(Combat, AddedRewardsReplaceTheRewardsOfOneSide) {
  CombatInst* combat = Start(CombatType::Island);
  // A stack without a product and one with the number 0 are dropped, which leaves the 7 loaves.
  // The false selects the side of the target, and the attacker keeps his two stacks.
  combat->AddRewards(false, {{0, 3}, {Bread, 7}, {4, 0}});
  EXPECT_EQ(combat->GetTargetRewards(), (ProductStacks{{Bread, 7}}));
  EXPECT_EQ(combat->GetAttackRewards().size(), 2u);
}

TEST_F(Combat, WinningAnEliteTaskMovesItsHostToTheNextTask) {
  TaskInst* elite_host = AddTask(10, TaskType::EliteHost);
  AddRow(DataBank().TaskDB, 20)->Type = TaskType::Elite;
  DataBank().TaskDB.Find(20)->Money = 300;
  DataBank().TaskDB.Find(20)->Grade = 9;
  // The next task is the one whose parent is the task just won.
  AddRow(DataBank().TaskDB, 21)->ParentID = 20;
  // Despite its name, this holds the ID of a row in the task data. It is compared with the
  // battle's BindID to find the host, and a victory moves it from 20 to 21.
  elite_host->CurEnermyTribeID = 20;
  CombatInst* combat = Start(CombatType::Task, 20);
  const ProductStacks money = {{CommonManager::MoneyProductID, 300}};
  // The 300 pieces of money from the task's row replace the rewards that Start has set.
  EXPECT_EQ(combat->FinishCombat(60, true, 3, host), money);
  EXPECT_EQ(combat->GetAttackRewards(), money);
  EXPECT_EQ(host, elite_host);
  EXPECT_EQ(host->CurEnermyTribeID, 21);
  EXPECT_EQ(host->TotalFinishCount, 1);
}

TEST_F(Combat, TheBoxOfPiratesDisappearsOnlyAfterAVictory) {
  TaskInst* port = AddTask(10, TaskType::Port);
  BoxInst* box = Add<BoxInst>(30);
  box->BindTargetTypeValue = BindTargetType::TaskInstID;
  // The battle knows just the box, and this binding leads from there to the port that is reported
  // as host.
  box->BindInstID = port->ID;
  const ProductStacks rewards = {{Bread, 2}, {4, 50}};
  CombatInst* lost = Start(CombatType::Pirate, 30);
  // A defeat pays nothing, but the rewards stay stored in the battle and the box stays for another
  // try.
  EXPECT_TRUE(lost->FinishCombat(60, false, 0, host).empty());
  EXPECT_EQ(host, port);
  EXPECT_EQ(lost->GetAttackRewards(), rewards);
  EXPECT_TRUE(BoxInfo::GetInst(30));
  EXPECT_EQ(Start(CombatType::Pirate, 30)->FinishCombat(60, true, 1, host), rewards);
  EXPECT_EQ(host, port);
  EXPECT_FALSE(BoxInfo::GetInst(30));
}

TEST_F(Combat, PiratesWinOnceTheTransportHasNoMoneyLeft) {
  TaskInst* port = AddTask(10, TaskType::Port);
  port->Point = 30;
  BoxInst* box = Add<BoxInst>(30);
  box->BindTargetTypeValue = BindTargetType::TaskInstID;
  box->BindInstID = port->ID;
  const Heard forced(CombatInst::OnPirateCombatForceFinish);
  // Battles of other types answer 0 and leave the money of the port alone, as the 20 after the
  // next call shows: 30 - 10.
  EXPECT_EQ(Start(CombatType::Task, 30)->ReducePoint(10), 0);
  CombatInst* combat = Start(CombatType::Pirate, 30);
  EXPECT_EQ(combat->ReducePoint(10), 20);
  EXPECT_TRUE(forced.Lines.empty());
  // The event comes when the last 20 are gone, not with the earlier loss.
  EXPECT_EQ(combat->ReducePoint(20), 0);
  EXPECT_THAT(forced.Lines, testing::ElementsAre("0 0 0"));
}

TEST_F(Combat, ADefeatByABossInvitesTheFansWhoDoNotFightHimYet) {
  AddRow(DataBank().ActivityDB, 2);
  ActivityInst* activity = Make<ActivityInst>(40, 2);
  activity->Type = ActivityType::BossTask;
  activity->State = ActivityState::Started;
  ActivityInfo::UpdateInst(*activity);
  for (const int fan : {8, 9}) {
    Add<TribeInst>(fan);
    Add<FansInst>(fan, fan);
  }
  // Tribe 8 already takes part, so the defeat invites tribe 9 alone and creates a player for it.
  activity->CreateNewPlayer(8, false);
  const Heard called(ActivityInst::OnActivityInstPush);
  Start(CombatType::Act, 40)->FinishCombat(60, false, 0, host);
  EXPECT_THAT(called.Lines, testing::ElementsAre("9", "7"));
  EXPECT_TRUE(activity->GetPlayerInstByTribeInstID(9));
}

TEST_F(Combat, ATribeFightsOneOpponentAtATimeInTheArena) {
  for (const int id : {8, 9, 10}) Add<TribeInst>(id);
  DataBank().VIPDB.emplace_back().PKRankCountDaily = 2;
  const struct {
    int attacker, target;
    CombatErrorEnum error;
  } cases[] = {{7, 8, CombatErrorEnum::None},
               {9, 8, CombatErrorEnum::TargetInPK},
               {7, 9, CombatErrorEnum::AttackerInPK},
               {10, 9, CombatErrorEnum::None}};
  // The cases build on each other. The first battle occupies 7 and 8, which blocks the next two.
  // Neither refused attempt occupies tribe 9, so 10 can attack it in the end.
  for (const auto& each : cases) {
    CombatErrorEnum error;
    const CombatInst* combat = CombatInfo::GenerateCombatInst(CombatType::PK, each.attacker, each.target, 0, error);
    EXPECT_EQ(error, each.error) << each.attacker << " " << each.target;
    EXPECT_EQ(combat != nullptr, each.error == CombatErrorEnum::None);
  }
  // Tribe 7 has tried twice, but the refused attempt does not count towards its total.
  EXPECT_EQ(tribe->PKRankCountTotal, 1);
}

TEST_F(Combat, TheDefenderCanClaimHisDiamondsOnce) {
  CombatInst* combat = Start(CombatType::Island);
  combat->DefenceDiamonds = 5;
  EXPECT_TRUE(combat->GetDefenceRewards().empty());  // the battle has no defending tribe yet
  combat->TargetTribeInstID = tribe->ID;
  // Reading the rewards also pays them: the tribe goes from 8 to 13 diamonds, and a second call
  // finds nothing left. Code that just wants to show the amount must not call this.
  EXPECT_EQ(combat->GetDefenceRewards(), (ProductStacks{{CommonManager::DiamondProductID, 5}}));
  EXPECT_TRUE(combat->GetDefenceRewards().empty());
  EXPECT_EQ(tribe->Diamond, 13);
}

}  // namespace
