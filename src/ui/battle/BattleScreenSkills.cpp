#include "data/rows/CommonData.h"
#include "data/rows/SkillRows.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/skills/FightSkill.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/controls/BtnCreateSkill.h"

void BattleScreen::InitialSkillList(Avatar& hero) {
  const CommonData& tuning = CommonManager::MyCommonData();
  const int team = hero.Team;
  if (!ShowHero && TribeInstList[team]->Grade < tuning.UnlockSkillGrade) return;
  CreatePassiveIcons(hero.InternalSkillList(), team, false);
  if (team != AttackingTeam) return;

  if (ShowHero) CreateSkillIcon(hero.CurNormalSkill(), PrefabSkillBtnNormal, SkillRootNormal.Get(), false);
  const SkillList& skills = hero.CurSkillList();
  for (std::size_t i = 0; i < std::min(skills.size(), SkillBtnRoot.size()) && std::cmp_less(i, tuning.HeroSkillCount);
       ++i) {
    CreateSkillIcon(skills[i].Get(), PrefabSkillBtn, SkillBtnRoot[i].Get(), false);
  }
}

void BattleScreen::InitialWordBossSkillList(Avatar& boss) { CreatePassiveIcons(boss.CurSkillList(), 1, true); }

void BattleScreen::CreatePassiveIcons(const SkillList& skills, int team, bool is_world_boss) {
  if (team >= std::ssize(SkillRootInternalList)) return;
  SceneObject& root = *SkillRootInternalList[static_cast<std::size_t>(team)];
  for (const Ref<FightSkill>& each : skills) CreateSkillIcon(each.Get(), PrefabSkillBtnInternal, &root, is_world_boss);
  if (Grid* grid = root.Get<Grid>()) grid->Reposition();
}

void BattleScreen::CreateSkillIcon(FightSkill* skill, const Template<BtnCreateSkill>& prefab, SceneObject* root,
                                   bool is_world_boss) {
  BtnCreateSkill* button = skill ? prefab.Create(root) : nullptr;
  if (!button) return;
  button->Create(*skill, is_world_boss);
  m_skill_btn_list.push_back(button);
}

void BattleScreen::ClearSkillButtonList(int team) {
  std::erase_if(m_skill_btn_list, [team](const Ref<BtnCreateSkill>& button) {
    const bool goes = !button || !button->MyAvatar() || button->MyAvatar()->Team == team;
    if (goes && button) button->Object().Destroy();
    return goes;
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
