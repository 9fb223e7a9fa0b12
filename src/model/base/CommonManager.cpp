#include "model/base/CommonManager.h"

#include <cmath>

#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/GoodsInst.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/TemplateInst.h"
#include "model/social/FriendInst.h"
#include "model/social/GroupInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"

namespace {

double server_offset = 0;   // how many days the servers' clock is ahead of the device's
DateTime last_server_time;  // the servers' time when a server last sent it
int last_tmp_id = 0;

template <class... Records>
void ClearAll() {
  (Records::Collection::ClearAll(), ...);
}

// Words of the database language SQL, which a careless server might run as a command.
constexpr std::u16string_view ForbiddenWords[] = {u"exec ",  u"insert ",  u"select ", u"delete ", u"update ",
                                                  u"count ", u"chr ",     u"mid ",    u"master ", u"truncate ",
                                                  u"char ",  u"declare ", u"int "};

void ReplaceByQuestionMark(std::u16string& text, std::u16string_view word) {
  std::size_t at = text.find(word);
  while (at != text.npos) {
    text.replace(at, word.size(), u"?");
    at = text.find(word, at + 1);
  }
}
}  // namespace

const CommonData& CommonManager::MyCommonData() { return DataBank().MyCommonData(); }

int CommonManager::DiamondToMoney() {
  const ProductData* diamond = DataBank().GetProductData(DiamondProductID);
  return diamond ? diamond->Money : 0;
}

int CommonManager::UnlockPKGrade() {
  const BuildingData* arena = DataBank().GetBuildingData(PKProtoID);
  return arena ? arena->HomeGrade : 0;
}

DateTime CommonManager::CurDateTime() { return ToDate(CurDateTimeOA()); }
double CommonManager::CurDateTimeOA() { return Clock::LocalNow().ToOA() + server_offset; }
void CommonManager::SetCurDateTimeOA(double days) {
  SetClock(days);
  TellOfNewDay();
}
void CommonManager::SetClock(double days) {
  if (DateTime::FromOA(days)) server_offset = days - Clock::LocalNow().ToOA();
}
void CommonManager::TellOfNewDay() {
  const bool is_new_day = !IsToday(last_server_time);
  last_server_time = CurDateTime();
  if (is_new_day) OnNewDay();
}

float CommonManager::CompareDateTime(DateTime datetime) {
  const DateTime now = CurDateTime();
  return now > datetime ? static_cast<float>(now.SecondsSince(datetime)) : 0;
}

float CommonManager::TimeLeft(float total, DateTime start) { return std::max(total - CompareDateTime(start), 0.f); }
double CommonManager::SecondsFromNow(double seconds) { return CurDateTime().AddSeconds(seconds).ToOA(); }
bool CommonManager::IsToday(DateTime datetime) { return datetime.IsSameDay(CurDateTime()); }

DateTime CommonManager::GetNextUpdateRankRewardTime() {
  const DateTime now = CurDateTime();
  const DateTime today = now.Midnight().AddSeconds(MyCommonData().PKRankRewardHour * 3600.0);
  return now >= today ? today.AddDays(1) : today;
}

int CommonManager::ConvertResourcesToDiamond(int product_id, int nums) {
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!product) return 0;
  return CeilToInt(static_cast<float>(nums) * static_cast<float>(product->Money) /
                   static_cast<float>(DiamondToMoney()));
}

int CommonManager::ConvertMoneyToDiamond(int money) {
  return CeilToInt(static_cast<float>(money) / static_cast<float>(DiamondToMoney()));
}

// Returns the price in diamonds for skipping a wait of `time` seconds. Between two rows of the table, the price rises
// evenly.
int CommonManager::ConvertTimeToDiamond(float time) {
  if (!(time > 0)) return 0;
  float previous_seconds = 0;
  int previous_diamonds = 0;
  for (const DiamondByTimeData& row : DataBank().DiamondByTimeDB) {
    const auto seconds = static_cast<float>(row.TimeSecond);
    if (time == seconds) return std::max(row.Diamond, 0);
    const bool is_between_rows = previous_seconds < time && time < seconds;
    if (is_between_rows) {
      const float diamonds_per_second =
          static_cast<float>(row.Diamond - previous_diamonds) / (seconds - previous_seconds);
      const int further_diamonds = FloorToInt((time - previous_seconds) * diamonds_per_second);
      return std::max(AddSaturating(previous_diamonds, further_diamonds), 0);
    }
    previous_seconds = seconds;
    previous_diamonds = row.Diamond;
  }
  return 0;  // the table has no price for such a long wait
}

// The price in diamonds of one more place in a production queue that has `cur_queuenum` places.
int CommonManager::ConvertQueueNumToDiamond(int cur_queuenum) {
  return MultiplySaturating(3, CeilToInt(std::pow(1.5, cur_queuenum)));
}

// Merges stacks of the same product.
ProductStacks CommonManager::ConvertStorageListToDict(const ProductStacks& stacks) {
  ProductStacks sums;
  for (const ProductStack& stack : stacks) {
    const auto is_same_product = [&](const ProductStack& sum) { return sum.ProtoID == stack.ProtoID; };
    const auto sum = std::find_if(sums.begin(), sums.end(), is_same_product);
    if (sum == sums.end()) {
      sums.push_back({stack.ProtoID, stack.Count});
    } else {
      sum->Count = AddSaturating(sum->Count, stack.Count);
    }
  }
  return sums;
}

// Whether buildings of this kind stand on battlefields.
bool CommonManager::ValidInBattle(const BuildingData* bdata) {
  if (!bdata) {
    DebugLog("ValidInBattle Error");
    return false;
  }
  DebugLog("ValidInBattle bdata = " + bdata->Name);
  switch (bdata->MyType()) {
    case BuildingType::Home:
    case BuildingType::Gate:
    case BuildingType::Defense:
    case BuildingType::Boss:
    case BuildingType::Spawn:
      return true;
    default:
      return false;
  }
}

// Cuts a text that a player has typed to `length` UTF-16 units, and replaces forbidden words and characters by "?".
std::string CommonManager::CheckStringValidate(std::string_view text, int length) {
  std::u16string units = ToUtf16(text);
  const auto max_length = static_cast<std::size_t>(std::max(length, 0));
  if (units.size() > max_length) units.resize(max_length);
  for (const std::u16string_view word : ForbiddenWords) ReplaceByQuestionMark(units, word);
  for (char16_t& unit : units) {
    if (!IsLetterOrDigit(unit)) unit = u'?';
  }
  return FromUtf16(units);
}

// Returns the text of a duration in its two largest units, such as "1天2小时" for one day and two hours.
std::string CommonManager::GetTimeStringBySeconds(int total_seconds) {
  constexpr const char *DayUnit = "天", *HourUnit = "小时", *MinuteUnit = "分", *SecondUnit = "秒";
  const int days = total_seconds / 86400;
  const int hours = total_seconds / 3600 % 24;
  const int minutes = total_seconds / 60 % 60;
  const int seconds = total_seconds % 60;
  const auto unless_0 = [](int count, const char* unit) { return count > 0 ? std::to_string(count) + unit : ""; };
  if (days > 0) return unless_0(days, DayUnit) + unless_0(hours, HourUnit);
  if (hours > 0) return unless_0(hours, HourUnit) + unless_0(minutes, MinuteUnit);
  if (minutes > 0) return unless_0(minutes, MinuteUnit) + unless_0(seconds, SecondUnit);
  return std::to_string(seconds) + SecondUnit;
}

int CommonManager::GetTmpInstID() { return ++last_tmp_id; }

void CommonManager::ClearAllInsts() {
  // GoodsInst, GachaInst and OnlineInst are left out, because their collections are always empty.
  ClearAll<TribeInst, BuildingInst, AvatarInst, EquipInst, StorageInst, TaskInst, CombatInst, ActionInst, DiamondInst,
           BoxInst, OrderInst, IslandInst, ActivityInst, PlayerInst, FriendInst, FansInst, MissionInst, MessageInst,
           MailInst, ShareInst, ThroneInst, TemplateInst, GroupInst, MemberInst, PositionInst, QueueInst, AttribInst>();
}

void CommonManager::DebugLog(std::string_view line_text) { Log::Write(LogLevel::Log, line_text); }
