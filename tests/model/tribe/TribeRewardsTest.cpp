/*
 * Checks what a tribe receives for checking in, for waiting online, for buying diamonds, for its
 * VIP level, from a monthly card and as a refund. The tests put rows into the tables of
 * `DataBank()`, call methods of the tribe, and compare the returned stacks with the tribe's
 * counters and the events heard. Many rewards depend on the day or on a waiting time, so tests
 * move `Clock` between calls, and the order of these steps matters.
 */
#include "data/rows/AvatarRows.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/social/ShareInst.h"
#include "tests/model/ModelTest.h"
#include "tests/model/Products.h"

namespace {

class TribeRewards : public ModelTest {
 protected:
  static constexpr int Spearman = 301;

  TribeRewards() {
    // A warrior as a reward. A tribe that already has this warrior gets diamonds instead.
    AddRow(DataBank().AvatarDB, Spearman);
    ProductData* spearman = AddRow(DataBank().ProductDB, Spearman);
    spearman->Type = ProductType::Warrior;
    spearman->ResourceID1 = Diamond;
    spearman->ResourceNum1 = 7;
  }

  // `day` is the number of the check-in within the month, not a date: the row for day 2 belongs to
  // the second check-in, whenever that happens.
  static void AddCheckIn(int day, int product, int count, int vip = 0) {
    CheckInData row;
    row.ID = row.Days = day;
    row.ResourceID1 = product;
    row.ResourceNum1 = count;
    row.VIP = vip;
    DataBank().CheckInDB.push_back(row);
  }
};

// Tribes with the required VIP level get the reward of the day twice. If that level is 0, no tribe does. A warrior that
// the tribe already has is replaced by diamonds. `cases` lists the product, the required level, the tribe's level,
// whether the tribe has the spearman, and the rewards.
TEST_F(TribeRewards, ADuplicateWarriorOfTheCheckInIsReplaced) {
  struct {
    int Product, VIPOfDay, VIPOfTribe;
    bool HasSpearman;
    ProductStacks Rewards;
  } const cases[] = {
      {Diamond, 0, 0, false, {{Diamond, 3}}},   {Diamond, 2, 1, false, {{Diamond, 3}}},
      {Diamond, 2, 2, false, {{Diamond, 6}}},   {777, 0, 0, false, {{777, 3}}},  // there is no product 777
      {Spearman, 2, 1, false, {{Spearman, 3}}}, {Spearman, 2, 2, false, {{Spearman, 3}, {Diamond, 7}}},
      {Spearman, 2, 1, true, {{Diamond, 7}}},   {Spearman, 2, 2, true, {{Diamond, 14}}},
  };
  int number = 0;
  for (const auto& each : cases) {
    SCOPED_TRACE(number++);
    // Without this, the rows of earlier cases for day 1 would stay in the table beside the new
    // one.
    DataBank().CheckInDB.clear();
    AddCheckIn(1, each.Product, 3, each.VIPOfDay);
    // Each case has its own tribe, so diamonds and warriors of earlier cases do not count.
    // `number` has already been raised above, so the case traced as 0 uses tribe 101.
    TribeInst* visitor = Make<TribeInst>(100 + number);
    visitor->TribeInstID = visitor->ID;
    TribeInfo::UpdateInst(*visitor);
    visitor->VIP = each.VIPOfTribe;
    if (each.HasSpearman) {
      AvatarInst* spearman = Make<AvatarInst>(number, Spearman);
      spearman->TribeInstID = visitor->ID;
      AvatarInfo::UpdateInst(*spearman);
    }
    // The two rewards of a doubled day are given one after the other. Without the spearman, the
    // first brings 3 spearmen and the second finds the warrior present, so it becomes 7 diamonds.
    // With the spearman, both are replaced, which makes 14. The count of 3 does not multiply the
    // 7.
    EXPECT_EQ(visitor->DoCheckIn(), each.Rewards);
    int diamonds = 0;
    for (const ProductStack& stack : each.Rewards) diamonds += stack.ProtoID == Diamond ? stack.Count : 0;
    EXPECT_EQ(visitor->Diamond, diamonds);
  }
}

TEST_F(TribeRewards, CheckInsStartAgainWithANewMonth) {
  AddCheckIn(1, Diamond, 1);
  AddCheckIn(2, Diamond, 20);
  Heard checked_in(TribeInst::OnTribeInstCheckIn);
  // Two days before the month ends. The check-ins on March 30 and 31 give 1 and 20 diamonds. The
  // one on April 1 counts as day 1 again and gives 1. The refused second attempt on March 30
  // raises no event and is not counted.
  Clock::Set(DateTime(2026, 3, 30, 12));
  EXPECT_EQ(tribe->GetTodayCheckInDays(), 1);
  tribe->DoCheckIn();
  EXPECT_EQ(tribe->GetTodayCheckInDays(), 1);
  EXPECT_TRUE(tribe->DoCheckIn().empty());
  Clock::Advance(86400);
  tribe->DoCheckIn();
  Clock::Advance(86400);
  tribe->DoCheckIn();
  EXPECT_EQ(tribe->Diamond, 1 + 20 + 1);
  EXPECT_EQ(tribe->CurCheckInCount, 1);
  EXPECT_EQ(tribe->TotalCheckInCount, 3);
  EXPECT_EQ(checked_in.Lines.size(), 3u);
}

// The first reward comes after 60 seconds, and the second 120 seconds later. Then the first one follows again.
TEST_F(TribeRewards, OnlineRewardsStartAgainAfterTheLast) {
  for (int id = 1; id <= 2; ++id) {
    OnlineRewardData row;
    row.ID = id;
    row.OnlineTime = id * 60;
    row.ResourceID1 = Diamond;
    row.ResourceNum1 = id;
    DataBank().OnlineRewardDB.push_back(row);
  }
  EXPECT_TRUE(tribe->GetOnlineReward().empty());  // gives nothing yet, but starts the waiting time
  Clock::Advance(59);
  EXPECT_FLOAT_EQ(tribe->RemainOnlineRewardTime(), 1);
  Clock::Advance(1);
  EXPECT_EQ(tribe->GetOnlineReward(), ProductStacks({{Diamond, 1}}));
  EXPECT_FLOAT_EQ(tribe->RemainOnlineRewardTime(), 120);
  // A negative time must not disturb the next call, which sets 5 seconds.
  tribe->SetRemainOnlineRewardTime(-1);
  tribe->SetRemainOnlineRewardTime(5);
  EXPECT_FLOAT_EQ(tribe->RemainOnlineRewardTime(), 5);
  Clock::Advance(5);
  tribe->GetOnlineReward();
  // The second reward was the last row, so the next one is row 1 again. The tribe now has 1 + 2
  // diamonds.
  EXPECT_EQ(tribe->GetNextOnlineRewardData()->ID, 1);
  EXPECT_EQ(tribe->Diamond, 3);
  DataBank().OnlineRewardDB.clear();
  EXPECT_TRUE(tribe->GetOnlineReward().empty());
}

TEST_F(TribeRewards, PurchasedDiamondsRaiseTheVIPLevelStepByStep) {
  Heard raised(TribeInst::OnTribeInstPlusVIP);
  Heard upgraded(TribeInst::OnTribeInstVIPUpgrade);
  Heard shared(ShareInfo::OnCreateShareInstData);
  DataBank().VIPDB = {{.VIP = 1, .MinDiamonds = 60}, {.VIP = 2, .MinDiamonds = 300}, {.VIP = 3, .MinDiamonds = 900}};
  // This purchase is counted as a payment, although the table has no row for the tribe's VIP level, which is 0.
  tribe->AddDiamond(10, DiamondEventType::PurchaseGoods);
  DataBank().VIPDB.push_back({.VIP = 0});
  EXPECT_EQ(tribe->VIP, 0);
  // With this purchase the tribe has bought 500 diamonds, which is past 60 and 300 but below 900.
  // It therefore climbs two levels in one call: `OnTribeInstPlusVIP` and the share are raised for
  // each level, `OnTribeInstVIPUpgrade` once. The 490 diamonds of the mission would lead past 900,
  // but they are not purchased and do not count.
  tribe->AddDiamond(490, DiamondEventType::PurchaseGoods);
  tribe->AddDiamond(490, DiamondEventType::MissionFinish);
  EXPECT_EQ(raised.Lines, std::vector<std::string>({"0 1", "1 2"}));
  EXPECT_EQ(upgraded.Lines.size(), 1u);
  EXPECT_EQ(shared.Lines.size(), 2u);
  EXPECT_EQ(tribe->GetPaymentCountToday(), 2);
  Clock::Advance(86400);
  EXPECT_EQ(tribe->GetPaymentCountToday(), 0);
  EXPECT_EQ(tribe->PaymentCount, 2);
}

TEST_F(TribeRewards, TheTicketsOfAVIPLevelComeOnceADay) {
  DataBank().VIPDB = {{.VIP = 0, .TicketCountDaily = 1}, {.VIP = 1, .TicketCountDaily = 5}};
  EXPECT_FALSE(tribe->GetVipDailyRewards());
  tribe->VIP = 1;
  EXPECT_EQ(tribe->GetVipDailyRewards(), ProductStacks({{CommonManager::TicketProductID, 5}}));
  EXPECT_FALSE(tribe->GetVipDailyRewards());
  // With an explicit level the rewards are returned although today's have been taken. Level 9 has
  // no row and gives nothing.
  EXPECT_TRUE(tribe->GetVipDailyRewards(1));
  EXPECT_FALSE(tribe->GetVipDailyRewards(9));
}

TEST_F(TribeRewards, AMonthlyCardIsValidUntilTheEndOfItsLastDay) {
  const double midnight = DateTime(2026, 3, 10).ToOA();
  EXPECT_FALSE(tribe->GetMonthlyCardDiamonds());
  tribe->AddDiamondCard(30);
  EXPECT_EQ(tribe->BuyDimiandCardTimeOA, midnight);
  EXPECT_TRUE(tribe->GetMonthlyCardDiamonds());
  EXPECT_FALSE(tribe->GetMonthlyCardDiamonds());
  Clock::Advance(86400);
  tribe->AddDiamondCard(30);
  // A second card extends the first and keeps its purchase date. 60 days after March 10 is May 9.
  // The expiry time is noon, yet the card stays valid until midnight.
  EXPECT_EQ(tribe->BuyDimiandCardTimeOA, midnight);
  EXPECT_EQ(tribe->DiamondCardExpireTime(), DateTime(2026, 5, 9, 12));
  Clock::Set(DateTime(2026, 5, 9, 23, 59));
  EXPECT_TRUE(tribe->ValidMonthlyCardExpiration());
  Clock::Advance(60);
  EXPECT_FALSE(tribe->ValidMonthlyCardExpiration());
}

TEST_F(TribeRewards, DiamondsPaidToSkipWaitsAreRefundedAtGrade10) {
  tribe->ReturnDiamonds = 40;
  tribe->Grade = 9;
  // Asking too early must leave the 40 diamonds in place, since they are paid out at grade 10.
  EXPECT_EQ(tribe->GetReturnDiamonds(), 0);
  tribe->Grade = 10;
  EXPECT_EQ(tribe->GetReturnDiamonds(), 40);
  EXPECT_EQ(tribe->GetReturnDiamonds(), 0);
  EXPECT_EQ(tribe->Diamond, 40);
}

}  // namespace
