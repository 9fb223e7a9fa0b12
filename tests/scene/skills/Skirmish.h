#pragma once

#include <deque>

#include "data/rows/SkillRows.h"
#include "scene/skills/FightSkill.h"
#include "tests/support/BareBattle.h"
#include "tests/support/Play.h"

// Base of the tests of skills and buffs. Dummy creates a unit that stands still and has no defence.
class Skirmish : public Play {
 protected:
  Avatar& Dummy(int team, float x, int kind = BareBattle::Spearman) {
    Avatar& unit = battle.Place(kind, team, x);
    unit.CurDefPhysx = unit.CurDefMagic = 0;
    unit.SetInitialHP(unit.MaxHP = 1000);
    return unit;
  }
  static float Hurt(const GameBehaviour& unit) { return unit.MaxHP - unit.CurHP(); }

  // The row of a skill that shoots at one enemy and deals 10 points of damage. Tests change it as they need.
  SkillData& NewSkill() {
    SkillData& row = m_skills.emplace_back();
    row.ID = 88000 + static_cast<int>(m_skills.size());
    row.Type = SkillType::Leader;  // this type also works while the caster is not attacking
    row.PrefabName = "Arrow";
    row.TargetType = TargetType::Enemy;
    row.AvatarType = 15;  // bits: heroes, warriors, bosses and buildings
    row.Damage = 10;
    row.AffectNums = row.BulletCount = 1;
    row.BulletSpeed = row.FlytDistanceMax = 1000;
    return row;
  }
  static FightSkill& Teach(Avatar& owner, const SkillData& row) {
    return *Common::CreateSkillObj(owner, AvatarType::Warrior, row, nullptr);
  }

  // The row of a buff that affects any target once, and lasts for a second.
  BuffData& NewBuff(const std::string& kind = "Buff") {
    BuffData& row = m_buffs.emplace_back();
    row.ID = 88000 + static_cast<int>(m_buffs.size());
    row.PrefabName = "Test" + kind;
    if (!Templates::Has("Buff/Test" + kind)) Templates::Declare("Buff/Test" + kind, "<" + kind + "/>");
    row.TargetType = 7;   // bits: the own team, other teams and the caster
    row.AvatarType = 15;  // bits: heroes, warriors, bosses and buildings
    row.AffectNums = 1;
    row.Duration = 1;
    return row;
  }

 private:
  std::deque<SkillData> m_skills;
  std::deque<BuffData> m_buffs;

 protected:
  // The last member, so that it is destroyed first: until the battle ends, its units use the table rows in m_skills and
  // m_buffs.
  BareBattle battle;
};
