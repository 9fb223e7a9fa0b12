#include "data/rows/SkillRows.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "data/LocalDataManager.h"
#include "data/RowType.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"

namespace {

// The fields that descriptions of skills and buffs can show.
constexpr std::string_view SkillNumbers[] = {
    "CooldownTime", "ActionChance", "Damage",     "BulletInterval",  "Cost",         "MaxTotalDamage",
    "BulletSpeed",  "PowerPlus",    "AffectNums", "FlytDistanceMax", "ExploseRange", "Power",
    "DamagePlus",   "RandomRange",  "Duration",   "TickTime",        "Lifetime",     "BulletCount"};
constexpr std::string_view BuffNumbers[] = {
    "DefMagic", "DefPhysx",    "FoodRecover", "AttMagic",  "DeDef",      "Damage",   "MP",
    "AttSpeed", "MaxHP",       "AttPhysx",    "HPRecover", "Cost",       "HP",       "MPRecover",
    "HPS",      "AffectValue", "AffectNums",  "Food",      "AffectTick", "Duration", "MoveSpeed"};

template <class Row>
float NumberOfField(std::span<const std::string_view> allowed_names, const Row& row, std::string_view name) {
  if (std::ranges::find(allowed_names, name) == allowed_names.end()) return 0;
  return RowTypeOf<Row>().NumberOf(&row, name);
}

std::string Yellow(const std::string& text) { return "[ffff00]" + text + "[-]"; }

// Returns a chance in percent, rounded up. RoundTo removes the inaccuracy of the float first; otherwise 0.15f would
// become 16%.
std::string ChanceText(float chance) { return NumberText(std::ceil(RoundTo(chance * 100.0, 4))) + "%"; }

// A placeholder in a description, such as "[Buff1:Duration]".
struct BuffPlaceholder {
  int Slot = 0;           // number of the buff, from 1
  std::string_view Name;  // name of the field
  std::size_t Length = 0;
};

bool IsLetter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }

// Parses the placeholder at the beginning of the text. Returns nothing unless the text begins with "[Buff", a digit, a
// colon, the letters of a name, and "]".
std::optional<BuffPlaceholder> ReadBuffPlaceholder(std::string_view text) {
  constexpr std::string_view Head = "[Buff";
  constexpr std::size_t PlaceOfDigit = Head.size(), PlaceOfColon = PlaceOfDigit + 1, PlaceOfName = PlaceOfColon + 1;
  if (!text.starts_with(Head)) return std::nullopt;
  const std::size_t end = text.find(']');
  if (end == text.npos || end < PlaceOfName) return std::nullopt;

  const char digit = text[PlaceOfDigit];
  const std::string_view name = text.substr(PlaceOfName, end - PlaceOfName);
  const bool has_digit = digit >= '0' && digit <= '9';
  const bool has_colon = text[PlaceOfColon] == ':';
  if (!has_digit || !has_colon || !std::ranges::all_of(name, IsLetter)) return std::nullopt;
  return BuffPlaceholder{digit - '0', name, end + 1};
}

// Returns a field of the buff for a skill of this grade. The buff's own row has the value for grade 1.
float BuffValue(const SkillData& skill, const BuffData& buff, std::string_view name, int grade) {
  const float value = buff.GetAttribValueByName(name);
  const BuffData* growth = grade >= 2 ? DataBank().GetBuffGradeGrowthData(buff.ID) : nullptr;
  if (!growth) return value;
  const float growth_per_grade = growth->GetAttribValueByName(name);
  if (growth_per_grade == 0) {  // the table of growth values has no value for this field
    Log::WritePlain(LogLevel::Error,
                    FormatText("GetAttribValueByName {0}  {1} {2}{3}", name, skill.ID, skill.Info, buff.ID));
  }
  return value + growth_per_grade * static_cast<float>(grade - 1);
}

// Returns the text that replaces a placeholder, for a skill of this grade.
std::string BuffText(const SkillData& skill, const BuffPlaceholder& placeholder, int grade) {
  if (placeholder.Slot < 1 || placeholder.Slot > 5) return {};
  const int id = skill.BuffIDs()[static_cast<std::size_t>(placeholder.Slot - 1)];
  const BuffData* buff = DataBank().GetBuffData(id);
  if (!buff) return {};
  const float value = BuffValue(skill, *buff, placeholder.Name, grade);
  if (!buff->AffectInRate) return Yellow(NumberText(value));
  return Yellow(NumberText(RoundTo(value * 100, 1)) + "%");
}

// Returns the description of a skill. Placeholders such as "[Buff1:Duration]" are replaced by the values that the
// skill's buffs have at this grade.
std::string InfoWithBuffValues(const SkillData& skill, int grade) {
  std::string_view rest = skill.Info;
  std::string text;
  while (!rest.empty()) {
    if (const auto placeholder = ReadBuffPlaceholder(rest)) {
      text += BuffText(skill, *placeholder, grade);
      rest.remove_prefix(placeholder->Length);
    } else {
      text += rest.front();
      rest.remove_prefix(1);
    }
  }
  return text;
}

// Returns the text that replaces a placeholder such as "[Skill:Damage]", for a skill of this grade.
std::string SkillText(const SkillData& skill, std::string_view name, int grade) {
  const SkillData* growth = grade >= 2 ? DataBank().GetSkillGradeGrowthData(skill.ID) : nullptr;
  float value = skill.GetAttribValueByName(name);
  if (growth) value += growth->GetAttribValueByName(name) * static_cast<float>(grade - 1);
  return Yellow(name == "ActionChance" ? ChanceText(value) : NumberText(value));
}

}  // namespace

float SkillData::GetAttribValueByName(std::string_view name) const { return NumberOfField(SkillNumbers, *this, name); }
float BuffData::GetAttribValueByName(std::string_view name) const { return NumberOfField(BuffNumbers, *this, name); }

// Returns the description of a skill, with the values of this grade in the place of the placeholders.
std::string SkillData::GetInfo(int grade) const {
  constexpr std::string_view Head = "[Skill:";
  const std::string info = InfoWithBuffValues(*this, grade);
  std::string_view rest = info;
  std::string text;
  while (true) {
    const std::size_t begin = rest.find(Head);
    const std::size_t end = rest.find(']', begin);
    const bool has_placeholder = begin != rest.npos && end != rest.npos;
    if (!has_placeholder) break;

    text += rest.substr(0, begin);
    const std::string_view name = rest.substr(begin + Head.size(), end - begin - Head.size());
    text += SkillText(*this, name, grade);
    rest.remove_prefix(end + 1);
  }
  text += rest;
  return text;
}
