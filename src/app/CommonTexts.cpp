#include "app/CommonTexts.h"

#include <algorithm>
#include <cmath>

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/CombatInst.h"
#include "platform/base/Number.h"
#include "platform/base/Random.h"
#include "platform/base/Text.h"
#include "platform/base/Texts.h"

namespace {

constexpr int Minute = 60, Hour = 60 * Minute, Day = 24 * Hour;
constexpr const char* Green = "[60ff60]";  // markup for the colour of a count
constexpr const char* Red = "[ff6060]";

std::string Count(int number, const char* unit) { return std::to_string(number) + Texts::Get(unit); }

std::string CountUnlessZero(int number, const char* unit) { return number > 0 ? Count(number, unit) : ""; }

}  // namespace

std::string CommonTexts::GetTimeStringBySeconds(int seconds) {
  if (seconds >= Day) return Count(seconds / Day, "Day") + CountUnlessZero(seconds % Day / Hour, "Hour");
  if (seconds >= Hour) return Count(seconds / Hour, "Hour") + CountUnlessZero(seconds % Hour / Minute, "Minute");
  if (seconds >= Minute) return Count(seconds / Minute, "Minute") + CountUnlessZero(seconds % Minute, "Second");
  return Count(seconds, "Second");
}

std::string CommonTexts::GetTimeStringByMilliseconds(float seconds) {
  const int whole = ToInt(seconds);
  const int tenths = ToInt((seconds - static_cast<float>(whole)) * 10);
  const bool shows_tenths = whole % Minute >= 1 && seconds > static_cast<float>(whole);
  return GetTimeStringBySeconds(whole) + (shows_tenths ? std::to_string(tenths) : "");
}

// Says how long ago a moment was, such as "3 days ago", "yesterday" or "just now".
std::string CommonTexts::GetTimeStringFromNow(DateTime time) {
  const int passed = ToInt(CommonManager::CompareDateTime(time));
  if (passed / Day > 2) return Count(passed / Day, "DaysAgo");
  if (passed / Day == 2) return Texts::Get("BeforeYestoday");
  if (passed / Day == 1) return Texts::Get("Yestoday");
  if (passed >= Hour) return Count(passed / Hour, "HourAgo");
  if (passed / Minute > 5) return Count(passed / Minute, "MinuteAgo");
  return Texts::Get("JustBefore");
}

std::string CommonTexts::GetSecondsString(float seconds) { return NumberText(seconds) + Texts::Get("Second"); }
std::string CommonTexts::GetDateString(DateTime date) { return date.Format(Texts::Get("DateTimeString")); }
std::string CommonTexts::GetDateStringShort(DateTime date) { return date.Format(Texts::Get("DateTimeStringShort")); }

std::string CommonTexts::GetMaxString(int cur, int max) {
  return FormatText("{0}{1}[-]/{2}", cur < max ? Green : Red, cur, max);
}

std::string CommonTexts::GetNeedNumStringLine(int needs, int currents) {
  return currents < needs ? FormatText("{0}{1}[-]/{2}", Red, currents, needs) : FormatText("{0}/{1}", currents, needs);
}

std::string CommonTexts::GetRemainNumStringLine(int remain, int max) {
  return FormatText("{0}{1}[-]/{2}", remain > 0 ? Green : Red, remain, max);
}

LevelColor CommonTexts::GetColorDataByLevel(int level) {
  if (level < 2) return LevelColor::White;
  if (level < 4) return LevelColor::Green;
  if (level < 7) return LevelColor::Blue;
  if (level < 10) return LevelColor::Purple;
  if (level < 13) return LevelColor::Oringe;
  return LevelColor::Red;
}

Color CommonTexts::GetColorByLevel(int level) {
  static constexpr Color colors[] = {{1, 1, 1},        {0, 1, 0},     {0.5f, 0.76f, 1},
                                     {0.7f, 0, 0.76f}, {1, 0.39f, 0}, {1, 0, 0}};
  return colors[GetColorDataByLevel(level)];
}

const std::string& CommonTexts::GetColorNameByLevel(int level) { return Texts::Get(GetColorDataByLevel(level).Name()); }

// Writes a number in Roman numerals, such as XIV for 14.
std::string CommonTexts::GetRomanNumber(int number) {
  static constexpr std::pair<int, const char*> numerals[] = {
      {1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
      {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"}};
  std::string text;
  for (const auto& [value, numeral] : numerals) {
    while (number >= value) {
      text += numeral;
      number -= value;
    }
  }
  return text;
}

std::string CommonTexts::GetChapterTitle(int id) {
  return FormatText(Texts::Get("ChapterX"), Texts::Get(std::to_string(std::abs(id % 10))));
}

std::string CommonTexts::GetChapterTaskIcon(const TaskData& task) {
  if (!task.IsChapterChild()) return "";
  if (task.Type != TaskType::ChildTribe) return "IconPK";
  return "ChildSpot" + std::to_string(Random(task.ID).Next(1, 9));  // the seed gives a task the same picture each time
}

// Returns a short report of an attack for the player who was attacked. `is_win` is true if he has won.
const std::string& CommonTexts::GetCombatDefenseMessage(const CombatInst& combat, bool is_win) {
  if (combat.CombatTypeValue == CombatType::Task) return Texts::Get("EliteArrived");
  if (combat.CombatTypeValue == CombatType::PK) {
    if (is_win) return Texts::Get("ArenaRankKept");
    return Texts::Get(combat.BindID > 0 ? "ArenaRankLost" : "ArenaLost");
  }
  if (is_win) return Texts::Get("DefenceWin");
  return Texts::Get(combat.IsPVP() ? "HomeLost" : "LostIsland");
}

// Returns the angle between two directions in degrees. It is positive if `to` is counter-clockwise from `from`.
float CommonTexts::GetAngle(Vec2 from, Vec2 to) {
  constexpr float DegreesPerRadian = 57.29578f;
  const float lengths = from.Length() * to.Length();
  if (lengths < 1e-15f) return 0;
  const float cosine = (from.x * to.x + from.y * to.y) / lengths;
  const float angle = std::acos(std::clamp(cosine, -1.0f, 1.0f)) * DegreesPerRadian;
  const bool is_counter_clockwise = from.x * to.y - from.y * to.x > 0;
  return is_counter_clockwise ? angle : -angle;
}

namespace {

// The attributes that GetEquipAttribs returns, in this order
constexpr AttribType EquipAttributes[] = {
    AttribType::HP,       AttribType::HPRecover, AttribType::MP,       AttribType::MPRecover,
    AttribType::AttSpeed, AttribType::MoveSpeed, AttribType::Physx,    AttribType::Stength,
    AttribType::Intel,    AttribType::Agile,     AttribType::Food,     AttribType::FoodRecover,
    AttribType::AttPhysx, AttribType::AttMagic,  AttribType::DefPhysx, AttribType::DefMagic};

// Returns the row's value of an attribute. Get1stAttribValueByType and GetAttribValueByType know different attributes,
// and return 0 for all others.
float AttributeOf(const ObjectDataWithAllAttribs& row, AttribType type) {
  return row.Get1stAttribValueByType(type) + row.GetAttribValueByType(type);
}

}  // namespace

// Returns how much a piece of equipment adds to each attribute at the given grade.
std::vector<std::pair<AttribType, int>> CommonTexts::GetEquipAttribs(const EquipData& equip, int grade) {
  std::vector<std::pair<AttribType, int>> attributes;
  const EquipGradeGrowthData* growth = DataBank().GetEquipGradeGrowthData(equip.GradeGrowthID);
  if (!growth) return attributes;
  // The table row of a piece of equipment contains its attributes at grade 1. New equipment has grade 0 and is weaker.
  const auto grades_above_first = static_cast<float>(grade) - 1;
  for (const AttribType type : EquipAttributes) {
    const float value = AttributeOf(equip, type) + grades_above_first * AttributeOf(*growth, type);
    attributes.emplace_back(type, CeilToInt(value));
  }
  return attributes;
}

std::string CommonTexts::GetEquipAttribsText(const EquipData& equip, int grade) {
  std::string text;
  for (const auto& [type, value] : GetEquipAttribs(equip, grade)) {
    if (value >= 1) text += FormatText("[6f2800]{0}[-] [b20000]+{1}[-]  ", Texts::Get(type.Name()), value);
  }
  return text;
}
