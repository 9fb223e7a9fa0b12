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

// The numbers that descriptions may show.
constexpr std::string_view SkillNumbers[] = {
    "CooldownTime", "ActionChance", "Damage",     "BulletInterval",  "Cost",         "MaxTotalDamage",
    "BulletSpeed",  "PowerPlus",    "AffectNums", "FlytDistanceMax", "ExploseRange", "Power",
    "DamagePlus",   "RandomRange",  "Duration",   "TickTime",        "Lifetime",     "BulletCount"};
constexpr std::string_view BuffNumbers[] = {
    "DefMagic", "DefPhysx",    "FoodRecover", "AttMagic",  "DeDef",      "Damage",   "MP",
    "AttSpeed", "MaxHP",       "AttPhysx",    "HPRecover", "Cost",       "HP",       "MPRecover",
    "HPS",      "AffectValue", "AffectNums",  "Food",      "AffectTick", "Duration", "MoveSpeed"};

template <class Row>
float NumberAmong(std::span<const std::string_view> names, const Row& row, std::string_view name) {
  if (std::ranges::find(names, name) == names.end()) return 0;
  return RowTypeOf<Row>().NumberOf(&row, name);
}

std::string Yellow(const std::string& text) { return "[ffff00]" + text + "[-]"; }

// Rounded up, but not for the last bit of a float: 0.15f lies just above 15 percent.
std::string ChanceText(float chance) { return NumberText(std::ceil(RoundTo(chance * 100.0, 4))) + "%"; }

// "[Buff1:Duration]" as its slot and its name.
struct BuffPlaceholder {
  int Slot = 0;
  std::string_view Name;
  std::size_t Length = 0;
};

// The placeholder that the text begins with, if there is one.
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

std::string BuffText(const SkillData& skill, const BuffPlaceholder& placeholder, int grade) {
  if (placeholder.Slot < 1 || placeholder.Slot > 5) return {};
  const int id = skill.BuffIDs()[static_cast<std::size_t>(placeholder.Slot - 1)];
  const BuffData* buff = DataBank().GetBuffData(id);
  if (!buff) return {};

  float value = buff->GetAttribValueByName(placeholder.Name);
  const BuffData* growth = grade >= 2 ? DataBank().GetBuffGradeGrowthData(id) : nullptr;
  if (growth) {
    const float step = growth->GetAttribValueByName(placeholder.Name);
    if (step == 0) {
      Log::WritePlain(LogLevel::Error,
                      FormatText("GetAttribValueByName {0}  {1} {2}{3}", placeholder.Name, skill.ID, skill.Info, id));
    }
    value += step * static_cast<float>(grade - 1);
  }
  if (!buff->AffectInRate) return Yellow(NumberText(value));
  return Yellow(NumberText(RoundTo(value * 100, 1)) + "%");
}

std::string WithBuffNumbers(const SkillData& skill, int grade) {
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

float SkillData::GetAttribValueByName(std::string_view name) const { return NumberAmong(SkillNumbers, *this, name); }
float BuffData::GetAttribValueByName(std::string_view name) const { return NumberAmong(BuffNumbers, *this, name); }

std::string SkillData::GetInfo(int grade) const {
  constexpr std::string_view head = "[Skill:";
  const SkillData* growth = grade >= 2 ? DataBank().GetSkillGradeGrowthData(ID) : nullptr;
  const std::string info = WithBuffNumbers(*this, grade);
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
