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

// A chance in percent, rounded up. First rounded to four decimals, because 0.15f is slightly more than 15 percent.
std::string ChanceText(float chance) { return NumberText(std::ceil(RoundTo(chance * 100.0, 4))) + "%"; }

// A placeholder in a description, such as "[Buff1:Duration]".
struct BuffPlaceholder {
  int Slot = 0;           // number of the buff, from 1
  std::string_view Name;  // name of the field
  std::size_t Length = 0;
};

// Parses the placeholder at the beginning of the text, if there is one.
std::optional<BuffPlaceholder> ReadBuffPlaceholder(std::string_view text) {
  constexpr std::string_view head = "[Buff";
  const std::size_t end = text.starts_with(head) ? text.find(']') : text.npos;
  if (end == text.npos || end < head.size() + 2) return std::nullopt;
  const char digit = text[head.size()];
  const std::string_view name = text.substr(head.size() + 2, end - head.size() - 2);
  const auto is_letter = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); };
  if (digit < '0' || digit > '9' || text[head.size() + 1] != ':' || !std::ranges::all_of(name, is_letter)) {
    return std::nullopt;
  }
  return BuffPlaceholder{digit - '0', name, end + 1};
}

// The value that replaces a placeholder, for a skill of this grade.
std::string BuffText(const SkillData& skill, const BuffPlaceholder& placeholder, int grade) {
  if (placeholder.Slot < 1 || placeholder.Slot > 5) return {};
  const int id = skill.BuffIDs()[static_cast<std::size_t>(placeholder.Slot - 1)];
  const BuffData* buff = DataBank().GetBuffData(id);
  if (!buff) return {};

  float value = buff->GetAttribValueByName(placeholder.Name);
  const BuffData* growth = grade >= 2 ? DataBank().GetBuffGradeGrowthData(id) : nullptr;
  if (growth) {
    const float step = growth->GetAttribValueByName(placeholder.Name);
    // The table of growth values has no value for this field.
    if (step == 0) {
      Log::WritePlain(LogLevel::Error,
                      FormatText("GetAttribValueByName {0}  {1} {2}{3}", placeholder.Name, skill.ID, skill.Info, id));
    }
    value += step * static_cast<float>(grade - 1);
  }
  if (!buff->AffectInRate) return Yellow(NumberText(value));
  return Yellow(NumberText(RoundTo(value * 100, 1)) + "%");
}

// The description of a skill in which the placeholders for buffs are replaced.
std::string InfoWithBuffValues(const SkillData& skill, int grade) {
  const std::string_view info = skill.Info;
  std::string text;
  for (std::size_t at = 0; at < info.size();) {
    if (const auto placeholder = ReadBuffPlaceholder(info.substr(at))) {
      text += BuffText(skill, *placeholder, grade);
      at += placeholder->Length;
    } else {
      text += info[at++];
    }
  }
  return text;
}

}  // namespace

float SkillData::GetAttribValueByName(std::string_view name) const { return NumberOfField(SkillNumbers, *this, name); }
float BuffData::GetAttribValueByName(std::string_view name) const { return NumberOfField(BuffNumbers, *this, name); }

// The description of a skill, with the values of this grade in the place of the placeholders.
std::string SkillData::GetInfo(int grade) const {
  constexpr std::string_view head = "[Skill:";
  const SkillData* growth = grade >= 2 ? DataBank().GetSkillGradeGrowthData(ID) : nullptr;
  const std::string info = InfoWithBuffValues(*this, grade);
  std::string text;
  std::size_t at = 0;
  for (;;) {
    const std::size_t begin = info.find(head, at);
    const std::size_t end = begin == info.npos ? info.npos : info.find(']', begin);
    if (end == info.npos) return text + info.substr(at);

    const std::string_view name = std::string_view(info).substr(begin + head.size(), end - begin - head.size());
    float value = GetAttribValueByName(name);
    if (growth) value += growth->GetAttribValueByName(name) * static_cast<float>(grade - 1);
    text += info.substr(at, begin - at);
    text += Yellow(name == "ActionChance" ? ChanceText(value) : NumberText(value));
    at = end + 1;
  }
}
