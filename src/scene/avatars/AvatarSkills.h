#pragma once

#include <vector>

#include "platform/scene/Ref.h"

class FightSkill;
class GameBehaviour;
struct SkillData;

using SkillList = std::vector<Ref<FightSkill>>;

// The skills that an avatar carries, by how they are used. They are its children.
struct AvatarSkills {
  struct OfMode {
    SkillList Normal;  // the last one is used
    SkillList External, Leader;
  };
  OfMode Calm, Rage;
  SkillList Internal, OnDeath, OnDamage;
  SkillList Other;  // of no known type

  void Add(FightSkill& skill, const SkillData& data);
  void Remove(const SkillData& data);
  void RemoveAll();

  template <class Visitor>
  void ForEach(const Visitor& visit) {
    for (SkillList* list : {&Calm.Normal, &Calm.External, &Calm.Leader, &Rage.Normal, &Rage.External, &Rage.Leader,
                            &Internal, &OnDeath, &OnDamage, &Other}) {
      for (const Ref<FightSkill>& each : *list) {
        if (each) visit(*each);
      }
    }
  }

 private:
  SkillList& ListOf(const SkillData& data);
};

void UseSkillsOn(GameBehaviour& owner, const SkillList& skills);
void FinishSkills(SkillList skills);  // a copy, as a skill that ends may leave its list
