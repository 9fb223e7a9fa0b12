#pragma once

#include <deque>

#include "data/rows/SkillRows.h"
#include "scene/skills/FightSkill.h"
#include "tests/support/BareBattle.h"
#include "tests/support/Play.h"

// Skills and buffs of rows that a test writes, on units that stand still and have no defence.
class Skirmish : public Play {
 protected:
  Avatar& Dummy(int team, float x, int kind = BareBattle::Spearman) {
    Avatar& unit = battle.Place(kind, team, x);
    unit.CurDefPhysx = unit.CurDefMagic = 0;
    unit.SetInitialHP(unit.MaxHP = 1000);
    return unit;
  }
  static float Hurt(const GameBehaviour& who) { return who.MaxHP - who.CurHP(); }

  // A shot of 10 points at one enemy, until the test changes it.
  SkillData& NewSkill() {
    SkillData& row = m_skills.emplace_back();
    row.ID = 88000 + static_cast<int>(m_skills.size());
    row.Type = SkillType::Leader;  // which needs no attack to be under way
    row.PrefabName = "Arrow";
    row.TargetType = TargetType::Enemy;
    row.AvatarType = 15;
    row.Damage = 10;
    row.AffectNums = row.BulletCount = 1;
    row.BulletSpeed = row.FlytDistanceMax = 1000;
    return row;
  }
  static FightSkill& Teach(Avatar& owner, const SkillData& row) {
    return *Common::CreateSkillObj(owner, AvatarType::Warrior, row, nullptr);
  }

  // Of that kind, for anybody: one tick at once, and a second long.
  BuffData& NewBuff(const std::string& kind = "Buff") {
    BuffData& row = m_buffs.emplace_back();
    row.ID = 88000 + static_cast<int>(m_buffs.size());
    row.PrefabName = "Test" + kind;
    if (!Templates::Has("Buff/Test" + kind)) Templates::Declare("Buff/Test" + kind, "<" + kind + "/>");
    row.TargetType = 7;
    row.AvatarType = 15;
    row.AffectNums = 1;
    row.Duration = 1;
    return row;
  }

 private:
  std::deque<SkillData> m_skills;
  std::deque<BuffData> m_buffs;

 protected:
  BareBattle battle;  // which ends before the rows
};
