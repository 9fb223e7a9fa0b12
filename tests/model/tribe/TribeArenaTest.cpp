/*
 * Plays through the arena side of a tribe: its cool-down, daily battles, opponents to skip, power,
 * news of attacks and boss tasks. A test first fills the tables in DataBank() that its rule reads,
 * then sets the fields of the tribe and calls it. Time passes when a test moves Clock, so waits
 * are checked to the second, and a step of 86400 seconds leads into the next day.
 */
#include "data/rows/ActivityRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/CombatReport.h"
#include "tests/model/ModelTest.h"
#include "tests/model/Products.h"

namespace {

class TribeArena : public ModelTest {
 protected:
  TribeArena() {
    AddRow(DataBank().TribeGradeExpDB, 1)->MaxPower = 100;
    // One point of power takes 300 seconds, and recovery ends at the 100 points of the row for
    // grade 1.
    DataBank().ProductDB.Find(CommonManager::PowerProductID)->ProduceTime = 300;
  }
};

TEST_F(TribeArena, OnlyHighVIPLevelsCanSkipTheCoolDownOfTheArena) {
  DataBank().DiamondByTimeDB = {{.TimeSecond = 300, .Diamond = 30}};
  DataBank().VIPDB = {{.VIP = 0}, {.VIP = 1, .UnlockResetPKCD = true}};
  tribe->Diamond = 100;
  tribe->LastPKRankStartCDOA = CommonManager::CurDateTimeOA();
  Clock::Advance(100);
  EXPECT_FLOAT_EQ(tribe->RemainPKRankCD(), CommonManager::MyCommonData().PKRankCD - 100);
  // The 100 diamonds would be enough, as the second attempt shows. It is the row for VIP 0 that
  // refuses.
  EXPECT_FALSE(tribe->ResetPKRankTime());
  tribe->VIP = 1;
  EXPECT_TRUE(tribe->ResetPKRankTime());
  // At 30 diamonds for 300 seconds, a charge of 20 matches 200 seconds, so the player pays for the
  // time that is left.
  EXPECT_EQ(tribe->Diamond, 80);
  EXPECT_EQ(tribe->RemainPKRankCD(), 0);
  EXPECT_FALSE(tribe->ResetPKRankTime());  // fails, because there is no cool-down that could be ended
}

TEST_F(TribeArena, BattlesOfADayAreCounted) {
  DataBank().VIPDB = {{.VIP = 0, .PKRankCountDaily = 2}};
  tribe->AddPKRankCount();
  EXPECT_EQ(tribe->GetRemainPKCountToday(), 1);
  Clock::Advance(86400);
  // The daily count starts again without a call that resets it, while the total keeps yesterday's
  // battle.
  EXPECT_EQ(tribe->GetRemainPKCountToday(), 2);
  EXPECT_EQ(tribe->PKRankCountTotal, 1);
}

TEST_F(TribeArena, RecentOpponentsAreNotProposedAgain) {
  tribe->LastPKTribeInstIDs = {20};
  tribe->AddToIgnorePKList(20);
  tribe->AddToIgnorePKList(21);
  // Tribe 20 was in the list already and is not entered twice.
  EXPECT_EQ(tribe->LastPKTribeInstIDs, std::vector({20, 21}));
  EXPECT_FALSE(tribe->CheckPKTribeValidate(20));
  EXPECT_FALSE(tribe->CheckPKTribeValidate(tribe->ID));
  tribe->RemoveFromIgnorePKList(20);
  EXPECT_TRUE(tribe->CheckPKTribeValidate(20));
}

TEST_F(TribeArena, PowerRecoversAndABegunPeriodIsNotLost) {
  tribe->RefreshPowerByTime();  // begins the first period, after which the tribe gains power
  EXPECT_EQ(tribe->Power, 0);
  // 750 seconds are two full periods of 300 and half of a third. The 150 seconds already waited
  // must count for the next point, so 150 remain.
  Clock::Advance(750);
  tribe->RefreshPowerByTime();
  EXPECT_EQ(tribe->Power, 2);
  EXPECT_FLOAT_EQ(tribe->RemainRefreshPowerTime(), 150);
  tribe->Power = 100;
  Clock::Advance(750);
  tribe->RefreshPowerByTime();
  EXPECT_EQ(tribe->Power, 100);
}

TEST_F(TribeArena, PowerCostsMoreWithEachPurchaseOfTheDay) {
  DataBank().VIPDB = {{.VIP = 0, .BuyPowerCountDaily = 4}};
  // The rows are out of order on purpose. The purchases cost 10, 20, 60 and again 60, because the
  // highest row also serves the purchases after it.
  DataBank().PowerDB = {{1, Diamond, 10}, {3, Diamond, 60}, {2, Diamond, 20}};
  tribe->Power = 99;
  tribe->Diamond = 1000;
  for (const int left : {990, 970, 910, 850}) {
    EXPECT_TRUE(tribe->BuyPowerByDiamonds());
    EXPECT_EQ(tribe->Diamond, left);
  }
  // 850 diamonds are left, so it is BuyPowerCountDaily that stops the fifth purchase.
  EXPECT_FALSE(tribe->BuyPowerByDiamonds());
  EXPECT_EQ(tribe->Power, 99 + 4 * CommonManager::MyCommonData().BuyPowerNums);
  Clock::Advance(86400);
  EXPECT_EQ(tribe->GetBuyPowerProduct(), (ProductStack{Diamond, 10}));
}

TEST_F(TribeArena, AttacksByOthersAreNewUntilThePlayerHasSeenTheReport) {
  const auto add = [&](int id, int attacker, int hours_ahead) -> CombatInst& {
    CombatInst& combat = *Add<CombatInst>(id);
    combat.TribeInstID = attacker;
    // A report is new while this time is still ahead. DoCheckInfo ends that at once, and the
    // player's own attacks are not news even with a time ahead.
    combat.LastCheckTimeOA = CommonManager::SecondsFromNow(3600.0 * hours_ahead);
    return combat;
  };
  const int other = AccountInfo::TribeInstID + 1;
  EXPECT_FALSE(IsNews(add(1, AccountInfo::TribeInstID, 1)));
  EXPECT_FALSE(IsNews(add(2, other, -1)));
  CombatInst& attack = add(3, other, 1);
  EXPECT_TRUE(IsNews(attack));
  attack.DoCheckInfo();
  EXPECT_FALSE(IsNews(attack));
}

TEST_F(TribeArena, ABossAppearsOnlyOnceForEachTask) {
  ActivityData row;
  row.ID = 5;
  row.Type = ActivityType::BossTask;
  row.TribeGrade = 3;
  // With a probability of 0 nothing appears by chance, so a boss can only come from a call with
  // true.
  row.TriggerProbability = 0;
  DataBank().ActivityByType.FindOrAdd(row.Type) = {row};
  *AddRow(DataBank().ActivityDB, row.ID) = row;
  // For a tribe of grade 12 the boss of grade 9 is the one that fits. Neither 4 nor 15 qualifies.
  for (const auto& [id, grade] : {std::pair(401, 4), {402, 9}, {403, 15}}) {
    TaskData* task = AddRow(DataBank().TaskDB, id);
    task->Type = TaskType::Boss;
    task->Grade = grade;
  }
  EXPECT_FALSE(tribe->TryTriggerBossTask(true));  // fails, because the grade of the tribe is too low
  tribe->Grade = 12;
  EXPECT_FALSE(tribe->TryTriggerBossTask(false));
  const ActivityInst* boss = tribe->TryTriggerBossTask(true);
  ASSERT_TRUE(boss);
  EXPECT_EQ(boss->TargetTaskID, 402);
  EXPECT_FALSE(tribe->TryTriggerBossTask(true));  // fails, because the only boss of a suitable grade is already there
}

}  // namespace
