#include "scene/avatars/AvatarSkills.h"

#include <algorithm>

#include "data/rows/SkillRows.h"
#include "scene/skills/FightSkill.h"

// Returns the list to which a skill belongs. Three types have a second list, for skills that are only used in a rage.
SkillList& AvatarSkills::ListOf(const SkillData& data) {
  OfMode& mode = data.RageMode ? Rage : Calm;
  switch (data.MyType()) {
    case SkillType::Internal:
      return Internal;
    case SkillType::NormalAttack:
      return mode.Normal;
    case SkillType::External:
      return mode.External;
    case SkillType::Leader:
      return mode.Leader;
    case SkillType::OnDeath:
      return OnDeath;
    case SkillType::OnDamage:
      return OnDamage;
  }
  return Other;
}

void AvatarSkills::Add(FightSkill& skill, const SkillData& data) { ListOf(data).push_back(skill); }

// Ends and destroys the skill with the ID of `data`. Does nothing if the avatar does not have it.
void AvatarSkills::Remove(const SkillData& data) {
  SkillList& list = ListOf(data);
  const auto found =
      std::ranges::find_if(list, [&](const Ref<FightSkill>& each) { return each && each->SkillID == data.ID; });
  if (found == list.end()) return;
  FightSkill& skill = **found;
  list.erase(found);
  skill.FinishUsingSkill();
  skill.Object().Destroy();
}

void AvatarSkills::RemoveAll() {
  ForEach([](FightSkill& each) { each.Object().Destroy(); });
  *this = {};
}

void UseSkillsOn(GameBehaviour& target, const SkillList& skills) {
  for (const Ref<FightSkill>& each : skills) {
    if (each) each->UseSkill(&target);
  }
}

void FinishSkills(SkillList skills) {
  for (const Ref<FightSkill>& each : skills) {
    if (each) each->FinishUsingSkill();
  }
}
