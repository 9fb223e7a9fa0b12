/*
 * Lets the server's clock run past midnight and checks that daily rewards, missions and limits
 * start again, mostly on a panel that stays open. The usual pattern is to use something up, check
 * that it is gone, call AwaitMidnight, and check that it is back. The step of using it up is
 * essential, since a counter that never changed would look like one that was reset. TakeRewards
 * has to follow a claim, because it closes the message and waits for the server's replies.
 */
#include "app/openers/ArenaOpeners.h"
#include "app/openers/BuildingOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "data/rows/CommonData.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TribeRows.h"
#include "model/tribe/OrderInst.h"
#include "tests/ui/home/missions/AtBoards.h"
#include "world/OrderManager.h"

namespace {

// The player is in the village when a new day begins on the server. Each test begins at noon of the day before.
class NewDay : public AtBoards {
 protected:
  // Computes the seconds to the next midnight and adds two, to be surely in the new day. At noon
  // this is 43200 + 2 = 43202. A second call starts just after midnight and therefore skips almost
  // a full day. The short run afterwards lets open panels react.
  void AwaitMidnight() {
    const DateTime now = CommonManager::CurDateTime();
    LetPass(static_cast<int>(now.Midnight().AddDays(1).SecondsSince(now)) + 2);
    Run(0.5f);
  }
  void CheckIn() {
    ClickSoon("Today/UIBtnIcon");
    TakeRewards();
  }
};

TEST_F(NewDay, TheCalendarOffersANewRewardAfterMidnight) {
  const auto has_dot = [] { return IsShown("PrefabUIBtnCheckIn/UISpriteBG"); };
  Enter("grown");
  UIManager::ShowUICheckInBoard();
  CheckIn();
  EXPECT_FALSE(has_dot());
  AwaitMidnight();
  EXPECT_EQ(Read("Today/UILabelDays"), "2");
  const int diamonds = Tribe().Diamond;
  CheckIn();
  EXPECT_GT(Tribe().Diamond, diamonds);
  // A second click on the same day gives no reward, just the message that this day is already
  // signed.
  ClickSoon("Today/UIBtnIcon");
  EXPECT_EQ(Said("这一天已经签过了"), 1);
  // The calendar is closed for the second midnight, so the dot on its button has to return without
  // an open panel to refresh it.
  ClickSoon("UIBtnClose");
  Run(1);
  EXPECT_FALSE(has_dot());
  AwaitMidnight();
  EXPECT_TRUE(has_dot());
}

TEST_F(NewDay, TheCalendarScrollsToTheLastDayOfAMonth) {
  Enter("grown");
  // These dates count in days, so minus one means yesterday. With 30 days signed, today is the
  // 31st entry, at the very end of the calendar. The click below can reach it only if the panel
  // has scrolled there.
  Tribe().LastCheckInTimeOA = CommonManager::CurDateTimeOA() - 1;
  Tribe().CurCheckInCount = 30;
  UIManager::ShowUICheckInBoard();
  Run(0.5f);
  Snap("LastDay");
  Click("Today/UIBtnIcon");
}

TEST_F(NewDay, TheCalendarOfAShortMonthHasNo31st) {
  Enter("young");
  UIManager::ShowUICheckInBoard();
  // Moves the clock forward to the third of the month and counts up from 28 until a day is
  // missing. In April it finds Day_29 and Day_30 but no Day_31, and returns 30. The months must be
  // asked for in rising order, as time does not run backwards.
  const auto last_day_of = [this](int month) {
    LetPass(static_cast<int>(DateTime(2027, month, 3).SecondsSince(CommonManager::CurDateTime())));
    Run(0.2f);
    int last = 28;
    while (Hand::Find("Day_" + std::to_string(last + 1))) ++last;
    return last;
  };
  EXPECT_EQ(last_day_of(2), 28);
  EXPECT_EQ(last_day_of(4), 30);
  EXPECT_EQ(last_day_of(5), 31);
}

TEST_F(NewDay, TheMissionsOfTheSecondDayOpenAtMidnightOnTheOpenPanel) {
  Enter("grown");
  UIManager::ShowUIDailyReward();
  AwaitShown("Mission8110/BgGuang");
  EXPECT_FALSE(IsShown("Mission8122/UIBtnGo"));
  AwaitMidnight();
  AwaitShown("Mission8120/BgGuang");
  EXPECT_TRUE(IsShown("Mission8122/UIBtnGo"));
  AwaitShown("Mission8121/UIBtnConfirm");  // the tribe already has the grade that this mission asks for
  // One of the three tasks counts at once, namely mission 8121, which was achieved before its day
  // began.
  EXPECT_EQ(Read("Mission8120/UILabelCount"), "1/3");
  Snap("SecondDay");
}

TEST_F(NewDay, DailyMissionsAndGiftsStartAgainAtMidnightOnTheOpenPanel) {
  constexpr int Tickets = 19;
  Enter("grown");
  UIManager::ShowUIMissionBoard(MissionType::Daily);
  Run(2);  // waits until all rows of the board have appeared
  // Makes the count differ from zero, so the "0/10" after midnight proves a reset.
  Live(6003)->DoMissionAction(3);
  ClickSoon("Mission6102/UIBtnConfirm");
  TakeRewards();
  EXPECT_FALSE(IsShown("Mission6102"));
  AwaitMidnight();
  AwaitText("Mission6003/UILabelCount", "0/10");
  Run(2);
  // Remembers the order after the open panel has refreshed itself. The panel is then opened anew,
  // and both ways must lead to the same order.
  const std::string rows = "PrefabUIDailyMission/ItemRoot", order = Order(rows);
  Snap("DailyAnew");
  UIManager::ShowUIMissionBoard(MissionType::Daily);
  Run(2);
  EXPECT_EQ(order, Order(rows));
  const int tickets = AccountInfo::MyStock(Tickets);
  ClickSoon("Mission6102/UIBtnConfirm");
  TakeRewards();
  EXPECT_GT(AccountInfo::MyStock(Tickets), tickets);
}

TEST_F(NewDay, ANewDayCountsOnceIfItBeginsWithoutAConnection) {
  constexpr int HalfADay = 43200;
  Enter("grown");
  sandbox.Tell("game close");
  AwaitShown("ConnectingDlg");
  // Half a day after noon is midnight, and it passes while the game is offline. The game learns of
  // the new day only when the connection is back.
  sandbox.Tell("game clock " + std::to_string(HalfADay));
  sandbox.Tell("game open");
  // The date is captured when the wait begins, so the wait ends once the game's own clock has
  // reached another day.
  Await([before = CommonManager::CurDateTime()] { return !CommonManager::IsToday(before); });
  Run(2);
  // The new day must be neither missed, which would give 0, nor counted twice.
  EXPECT_EQ(Live(6102)->MyInst->FinishCount, 1);
}

TEST_F(NewDay, TheDailyMealCanBeClaimedAgain) {
  Enter("grown");
  UIManager::ShowEventBoard();
  for (int day = 1; day <= 2; ++day) {
    const int power = Tribe().Power;
    ClickSoon("Mission6101/UIBtnConfirm");
    TakeRewards();
    EXPECT_GT(Tribe().Power, power);
    EXPECT_EQ(Read("Mission6101/UILabelFinished"), "已领取");
    AwaitMidnight();
  }
  Snap("SoupAnew");
}

TEST_F(NewDay, TheMonthlyCardPaysAgain) {
  Enter("grown");
  UIManager::ShowStore(ShopType::Treasure, 0);
  ClickSoon("UIBtnGetReward");
  TakeRewards();
  EXPECT_FALSE(IsShown("UIBtnGetReward"));
  AwaitMidnight();
  EXPECT_TRUE(IsShown("UIBtnGetReward"));
}

TEST_F(NewDay, HuntsOfFriendsAreAvailableAgain) {
  Enter("grown");
  EXPECT_FALSE(IsShown("BtnHunts"));
  AwaitMidnight();
  AwaitShown("BtnHunts");
}

// Some things can be done only a few times a day. An open panel has to show the full number again after midnight.
TEST_F(NewDay, OpenPanelsResetTheirDailyLimits) {
  struct Case {
    void (*Open)();
    std::string Label, Button;
  };
  const Case cases[] = {
      {[] { UIManager::ShowUIMarketBoard(StoreTypeEnum::EliteMarket, CommonManager::EliteMarketProtoID); },
       "UILabelRemainFreeCount", "UIBtnRefresh"},
      {[] { UIManager::ShowUIBuyPowerDialog(); }, "UILabelRemainCount", "UIBuyPowerDialog/UIBtnBuy"},
  };
  Enter("grown");
  for (const Case& each : cases) {
    SCOPED_TRACE(each.Label);
    each.Open();
    Run(0.5f);
    const std::string before = Read(each.Label);
    ClickSoon(each.Button);
    AwaitReplies();
    // Makes sure that the button has used up one of the day's attempts. Otherwise the comparison
    // after midnight would prove nothing.
    EXPECT_NE(Read(each.Label), before);
    AwaitMidnight();
    EXPECT_EQ(Read(each.Label), before);
    // Removes the panel, so that the next case cannot read a label or press a button of the old
    // one.
    UIManager::ClearUIs();
    Run(0.5f);
  }

  UIManager::ShowUIChallengeBoard(nullptr);
  AwaitShown("Target0/UIBtnPK");
  const std::string fights = Read("UILableRemainTimes");
  // Uses up the day's fights without fighting: the count is set to the limit, and the time to now,
  // so that it counts for today. The panel is then shown again to pick up the change.
  Tribe().PKRankCountToday = Tribe().MyVIPData()->PKRankCountDaily;
  Tribe().LastPKRankTimeOA = CommonManager::CurDateTimeOA();
  UIManager::ShowUIChallengeBoard(nullptr);
  AwaitShown("Target0/UILabelPKTips");
  AwaitMidnight();
  EXPECT_EQ(Read("UILableRemainTimes"), fights);
  EXPECT_TRUE(IsShown("Target0/UIBtnPK"));
}

TEST_F(NewDay, OrdersAndFreeBombsAreCountedFromZeroAgain) {
  Enter("grown");
  UIManager::ShowOrder();
  OrderManager::Instance->FinishOrder(*OrderManager::Instance->CurOrderList().at(0), PayWith::GoodsAndDiamonds);
  TakeRewards();
  const std::string before = Read("UILabelTodayCount");
  AwaitMidnight();
  // Replaces the first character by a zero, so "1/10" would become "0/10". This works because the
  // count before midnight has a single digit.
  EXPECT_EQ(Read("UILabelTodayCount"), "0" + before.substr(1));
  ClickSoon("UIBtnClose");

  // Same trick as with the fights above: the free bombs are used up, and the last one was taken
  // just now.
  Tribe().FreeBombCountToday = CommonManager::MyCommonData().FreeSmallBombCountDaily;
  Tribe().LastFreeSmallBombTimeOA = CommonManager::CurDateTimeOA();
  UIManager::ShowUIBombBoard(nullptr);
  Run(0.5f);
  EXPECT_FALSE(IsShown("UILabelFreeTimeSmall"));
  AwaitMidnight();
  EXPECT_TRUE(IsShown("UILabelFreeTimeSmall")) << "the first free bomb of a day comes ten minutes after midnight";
}

}  // namespace
