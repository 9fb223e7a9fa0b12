#pragma once

#include <string>
#include <string_view>

#include "data/ProductStack.h"
#include "platform/base/DateTime.h"
#include "platform/base/Event.h"

struct BuildingData;
struct CommonData;

// What the whole game shares: the rows that have a fixed meaning, the servers' time, prices in diamonds, and the texts
// that players type.
class CommonManager {
 public:
  static constexpr int CombatDeltaID = 400000000;  // added to tribe ids, for the copies that a replay shows
  static constexpr int FakeAccountID = 999999999;  // the account of fake tribes

  static constexpr int PlayerTribeProtoID = 1;
  static constexpr int FirstTaskProtoID = 1000;  // the battle that teaches the game

  // Products
  static constexpr int DiamondProductID = 1;
  static constexpr int MoneyProductID = 4;
  static constexpr int WoodsProductID = 5;
  static constexpr int ExpWaterProductID = 6;
  static constexpr int TribeExpProductID = 7;
  static constexpr int StarProductID = 8;
  static constexpr int FriendshipProductID = 10;
  static constexpr int ObsidianProductID = 12;
  static constexpr int HeroExpProductID = 18;
  static constexpr int TicketProductID = 19;
  static constexpr int PowerProductID = 50;
  static constexpr int RebirthProductID = 51;

  // Buildings
  static constexpr int HomeProtoID = 91;
  static constexpr int RocksMineProtoID = 94;
  static constexpr int WoodsMineProtoID = 95;
  static constexpr int StoreProtoID = 101;
  static constexpr int SquareProtoID = 112;
  static constexpr int TechnologyProtoID = 113;
  static constexpr int GodHallProtoID = 114;
  static constexpr int MarketProtoID = 114;  // stands for both
  static constexpr int BossIdolProtoID = 115;
  static constexpr int PKProtoID = 116;
  static constexpr int BoardProtoID = 117;
  static constexpr int EliteMarketProtoID = 118;
  static constexpr int FarmProtoID = 201;
  static constexpr int WoodsProductionProtoID = 501;
  static constexpr int MoneyProductionProtoID = 502;
  static constexpr int AnimalFactoryProtoID = 509;
  static constexpr int BlockMoneyProtoID = 1001;
  static constexpr int BlockProtoID = 1002;
  static constexpr int PrisonProtoID = 1206;
  static constexpr int HomeAttackerProtoID = 1212;

  // Avatars, eggs, bombs and floats, and what refines warriors
  static constexpr int ChiefProtoID = 901;  // whose skills and equipment every chief may have
  static constexpr int WorkerProtoID = 910;
  static constexpr int EggProtoID = 60;
  static constexpr int SmallBombProtoID = 61;
  static constexpr int BigBombProtoID = 62;
  static constexpr int HugeBombProtoID = 63;
  static constexpr int FloatSmallProtoID = 71;
  static constexpr int FloatBigProtoID = 72;
  static constexpr int FloatBombProtoID = 73;
  static constexpr int RefineStoneProductID = 200119;

  // The tuning values; those built in while no table is loaded.
  static const CommonData& MyCommonData();
  static int DiamondToMoney();  // what one diamond is worth
  static int UnlockPKGrade();   // the home grade that opens the arena

  // The servers' time: that of the device, corrected by what they last said.
  static DateTime CurDateTime();
  static double CurDateTimeOA();
  static void SetCurDateTimeOA(double days);
  // The same in two steps, where the time comes with records of that day.
  static void SetClock(double days);
  static void TellOfNewDay();
  static float CompareDateTime(DateTime datetime);     // seconds since then, 0 when it lies ahead
  static float TimeLeft(float total, DateTime start);  // of a wait of so many seconds; never below 0
  static double SecondsFromNow(double seconds);        // that moment as days
  static bool IsToday(DateTime datetime);
  static inline Event<> OnNewDay;  // they have told the time for the first time today
  static DateTime GetNextUpdateRankRewardTime();

  // Prices in diamonds, rounded up
  static int ConvertResourcesToDiamond(int product_id, int nums);
  static int ConvertMoneyToDiamond(int money);
  static int ConvertTimeToDiamond(float time);  // seconds
  static int ConvertQueueNumToDiamond(int cur_queuenum);

  static ProductStacks ConvertStorageListToDict(const ProductStacks& stacks);  // one stack for each product
  static bool ValidInBattle(const BuildingData* bdata);                        // whether the building stands in battles

  // At most length UTF-16 units of a text that a player typed, with "?" for what may not be sent.
  static std::string CheckStringValidate(std::string_view text, int length);
  static std::string GetTimeStringBySeconds(int total_seconds);

  static int GetTmpInstID();    // from 1, never again the same
  static void ClearAllInsts();  // before another login

  static void DebugLog(std::string_view line_text);
};
