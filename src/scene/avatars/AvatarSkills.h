#pragma once

#include <vector>

#include "platform/scene/Ref.h"

class FightSkill;
class GameBehaviour;
struct SkillData;

using SkillList = std::vector<Ref<FightSkill>>;

// The skills of an avatar, sorted by type. Their objects are children of the avatar.
struct AvatarSkills {
  // The skills that can differ between a calm avatar and one in rage.
  struct OfMode {
    SkillList Normal;  // normal attacks; the avatar uses only the last one
    // External: special skills, which the avatar uses now and then besides its normal attacks.
    // Leader: skills that start by themselves when this mode begins, and end with it.
    SkillList External, Leader;
  };
  OfMode Calm, Rage;
  // Skills that are used automatically. Internal: when the avatar enters the battle. OnDamage: when its HP fall below a
  // limit.
  SkillList Internal, OnDeath, OnDamage;
  SkillList Other;  // skills of an unknown type, which are never used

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

void UseSkillsOn(GameBehaviour& target, const SkillList& skills);
void FinishSkills(SkillList skills);  // takes a copy, because a skill that ends may remove itself from its list
