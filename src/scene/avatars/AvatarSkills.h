#pragma once

#include <vector>

#include "platform/scene/Ref.h"

class FightSkill;
struct SkillData;

using SkillList = std::vector<Ref<FightSkill>>;

// The skills that an avatar carries, by how they are used. They are its children.
struct AvatarSkills {
  struct OfMode {
    SkillList Normal;  // one at most
    SkillList External, Leader;
  };
  OfMode Calm, Rage;
  SkillList Internal, OnDeath, OnDamage;
  SkillList Other;  // of no known type

  void Add(FightSkill& skill, const SkillData& data);
  void Remove(const SkillData& data);
  void RemoveAll();

  template <class Visitor>
  void ForEachList(const Visitor& visit) {
    for (SkillList* each : {&Calm.Normal, &Calm.External, &Calm.Leader, &Rage.Normal, &Rage.External, &Rage.Leader,
                            &Internal, &OnDeath, &OnDamage, &Other}) {
      visit(*each);
    }
  }

 private:
  SkillList& ListOf(const SkillData& data);
};

// Each on its owner; and the end of each.
void UseSkillsOn(class GameBehaviour& owner, const SkillList& skills);
void FinishSkills(const SkillList& skills);
