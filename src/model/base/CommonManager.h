#pragma once

#include <string>
#include <string_view>

#include "data/ProductStack.h"
#include "platform/base/DateTime.h"
#include "platform/base/Event.h"

struct BuildingData;
struct CommonData;

// Helpers that the whole game uses: ids of table rows with a fixed meaning, the servers' clock, prices in diamonds, and
// checks of texts that players type.
class CommonManager {
 public:
  static constexpr int CombatDeltaID = 400000000;  // replays use copies of the tribes, with ids higher by this number
  static constexpr int FakeAccountID = 999999999;  // a tribe with this account id is played by the computer

  static constexpr int PlayerTribeProtoID = 1;
  static constexpr int FirstTaskProtoID = 1000;  // the tutorial battle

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
  static constexpr int MarketProtoID = 114;  // the same building as GodHallProtoID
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

  // Avatars, eggs, bombs, fishing floats and the stone that refines warriors
  static constexpr int ChiefProtoID = 901;  // the default chief, whose skills all chiefs can learn
  static constexpr int WorkerProtoID = 910;
  static constexpr int EggProtoID = 60;
  static constexpr int SmallBombProtoID = 61;
  static constexpr int BigBombProtoID = 62;
  static constexpr int HugeBombProtoID = 63;
  static constexpr int FloatSmallProtoID = 71;
  static constexpr int FloatBigProtoID = 72;
  static constexpr int FloatBombProtoID = 73;
  static constexpr int RefineStoneProductID = 200119;

  // The values that tune the game, such as prices and waiting times. Until the tables are loaded: built-in defaults.
  static const CommonData& MyCommonData();
  static int DiamondToMoney();  // how much money one diamond is worth
  static int UnlockPKGrade();   // the tribe's grade from which the arena is open

  // The servers' clock: the device's clock, corrected with the most recent date that a server has sent. Dates whose
  // names end in "OA" are numbers of days since 30 December 1899.
  static DateTime CurDateTime();
  static double CurDateTimeOA();
  // Sets the clock to a date from a server, and raises OnNewDay if a new day has begun.
  static void SetCurDateTimeOA(double days);
  // The two steps of SetCurDateTimeOA: the first sets the clock, the second raises OnNewDay if a new day has begun.
  static void SetClock(double days);
  static void TellOfNewDay();
  static float CompareDateTime(DateTime datetime);     // seconds since `datetime`, or 0 if it is in the future
  static float TimeLeft(float total, DateTime start);  // seconds left of a wait of `total` seconds; never below 0
  // Despite its name, returns a date: the one that is `seconds` from now, as a number of days since 30 December 1899.
  static double SecondsFromNow(double seconds);
  static bool IsToday(DateTime datetime);
  static inline Event<> OnNewDay;  // raised when a server first sends today's date
  static DateTime GetNextUpdateRankRewardTime();

  // Prices in diamonds
  static int ConvertResourcesToDiamond(int product_id, int nums);
  static int ConvertMoneyToDiamond(int money);
  static int ConvertTimeToDiamond(float time);  // seconds
  static int ConvertQueueNumToDiamond(int cur_queuenum);

  static ProductStacks ConvertStorageListToDict(const ProductStacks& stacks);  // merges stacks of the same product
  static bool ValidInBattle(const BuildingData* bdata);                        // whether battles include the building

  // Returns the first `length` UTF-16 units of a text that a player typed, with "?" in place of forbidden words and
  // characters.
  static std::string CheckStringValidate(std::string_view text, int length);
  static std::string GetTimeStringBySeconds(int total_seconds);

  static int GetTmpInstID();    // returns a new id with each call: 1, 2, 3 ...
  static void ClearAllInsts();  // empties the collections of records, for example before another login

  static void DebugLog(std::string_view line_text);
};
