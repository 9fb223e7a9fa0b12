#include "data/rows/CommonData.h"
#include "data/rows/SkillRows.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/skills/FightSkill.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateSkill.h"

// Creates the hero's skill buttons and the icons for his passive skills. Only the attackers' hero gets buttons.
void BattleScreen::InitialSkillList(Avatar& hero) {
  const CommonData& tuning = CommonManager::MyCommonData();
  const int team = hero.Team;
  const bool is_on_field = ShowHero;  // otherwise, the hero stays outside the screen and has no normal attack
  // Without a hero on the field, skills are hidden until the tribe's grade unlocks them.
  const bool are_skills_hidden = !is_on_field && TribeInstList[team]->Grade < tuning.UnlockSkillGrade;
  if (are_skills_hidden) return;
  CreatePassiveIcons(hero.InternalSkillList(), team, SkillOwner::Hero);
  if (team != AttackingTeam) return;

  if (is_on_field) {
    CreateSkillIcon(hero.CurNormalSkill(), PrefabSkillBtnNormal, SkillRootNormal.Get(), SkillOwner::Hero);
  }
  const SkillList& skills = hero.CurSkillList();
  const auto count = std::min<std::ptrdiff_t>({std::ssize(skills), std::ssize(SkillBtnRoot), tuning.HeroSkillCount});
  for (std::ptrdiff_t i = 0; i < count; ++i) {
    CreateSkillIcon(skills[i].Get(), PrefabSkillBtn, SkillBtnRoot[i].Get(), SkillOwner::Hero);
  }
}

void BattleScreen::InitialWordBossSkillList(Avatar& boss) {
  CreatePassiveIcons(boss.CurSkillList(), DefendingTeam, SkillOwner::WorldBoss);
}

void BattleScreen::CreatePassiveIcons(const SkillList& skills, int team, SkillOwner owner) {
  if (team >= std::ssize(SkillRootInternalList)) return;
  SceneObject& root = *SkillRootInternalList[static_cast<std::size_t>(team)];
  for (const Ref<FightSkill>& each : skills) CreateSkillIcon(each.Get(), PrefabSkillBtnInternal, &root, owner);
  if (Grid* grid = root.Get<Grid>()) grid->Reposition();
}

void BattleScreen::CreateSkillIcon(FightSkill* skill, const Template<BtnCreateSkill>& prefab, SceneObject* root,
                                   SkillOwner owner) {
  BtnCreateSkill* button = skill ? prefab.Create(root) : nullptr;
  if (!button) return;
  button->Create(*skill, owner);
  m_skill_btn_list.push_back(button);
}

// Removes the skill buttons of a team's heroes and bosses, and buttons whose owner is gone.
void BattleScreen::ClearSkillButtonList(int team) {
  std::erase_if(m_skill_btn_list, [team](const Ref<BtnCreateSkill>& button) {
    const bool is_removed = !button || !button->MyAvatar() || button->MyAvatar()->Team == team;
    if (is_removed && button) button->Object().Destroy();
    return is_removed;
  });
}

std::vector<int> BattleScreen::SkillIDsOfButtons() const {
  std::vector<int> ids;
  for (const Ref<BtnCreateSkill>& button : m_skill_btn_list) {
    if (button && button->MyAvatar() && button->MyAvatar()->Team == AttackingTeam) ids.push_back(button->ID);
  }
  return ids;
}

void BattleScreen::IndicateNextSkillIcon(const SkillData& row) {
  for (const Ref<BtnCreateSkill>& button : m_skill_btn_list) {
    if (button && button->ID == row.ID) return PointAt(m_indicate_skill_effect, *button);
  }
}

void BattleScreen::ClearIndicateSkillIcon() { Discard(m_indicate_skill_effect); }
