#include "scene/effects/UIPopFullScreenTips.h"

#include <algorithm>

#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "battle/BattleManager.h"
#include "data/rows/SkillRows.h"
#include "data/rows/TribeRows.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "scene/skills/FightSkill.h"

COMPONENT(UIPopFullScreenTips)

namespace {

std::vector<Ref<UIPopFullScreenTips>>& OpenBanners() {
  static std::vector<Ref<UIPopFullScreenTips>> banners;
  std::erase_if(banners, [](const Ref<UIPopFullScreenTips>& each) { return !each || each->IsDying(); });
  return banners;
}

bool IsEnemyChief(const Avatar& caster) {
  const BattleManager* battle = BattleManager::Instance.Get();
  const TribeInst* enemy = battle ? battle->TribeInstList[DefendingTeam] : nullptr;
  return enemy && enemy->MyData() && enemy->MyData()->MasterID == caster.ProtoID;
}

}  // namespace

// Shows the skill's name and its caster. The banner flies in from the left for the attackers, or from the right for the
// defenders. `idx` banners of that team are open already, and the new one stops below them.
void UIPopFullScreenTips::Create(FightSkill& skill, int idx) {
  // The banner goes below all panels of its layer. A boss may still cast a skill when the hero has fallen and a panel
  // is open already.
  const Panel* layer = Object().Parent() ? Object().Parent()->GetAbove<Panel>() : nullptr;
  if (Panel* panel = Get<Panel>(); panel && layer) panel->PlaceBelow(*layer);
  m_team = skill.Owner->Team;
  m_owner_id = skill.Owner->GameBehaviorID;
  m_skill_id = skill.SkillID;
  SetText(UILabelTips, skill.MyData->Name);
  SetColor(UISpriteStreak, BattleManager::IsPlayersTeam(m_team) ? Palette::Leaf : Palette::Coral);
  const AvatarData* owner = skill.OwnerAvatar ? skill.OwnerAvatar->MyData() : nullptr;
  SetShown(UISpriteIcon, owner != nullptr);
  if (owner) {
    SetSprite(UISpriteIcon, owner->Icon);
    if (IsEnemyChief(*skill.OwnerAvatar)) PrefabBossSkill.Create(BossSkillRoot.Get());
  }
  if (!TweenPositionStart) return;
  const float side = m_team == AttackingTeam ? -1 : 1;
  const float line = static_cast<float>(idx);
  TweenPositionStart->From = {700 * side, 200 - 80 * line, 0};
  TweenPositionStart->To = {200 * side, 200 - 50 * line, 0};
  TweenPositionStart->Restart();
}

bool UIPopFullScreenTips::IsAnyOpen() { return !OpenBanners().empty(); }

bool UIPopFullScreenTips::IsAbout(const FightSkill& skill) const {
  return skill.Owner->GameBehaviorID == m_owner_id && skill.SkillID == m_skill_id;
}

void Common::ShowPopFullScreenTips(FightSkill& skill) {
  const int team = skill.Owner->Team;
  const auto open = std::ranges::count(OpenBanners(), team, [](const auto& each) { return each->Team(); });
  OpenBanners().push_back(UIManager::Add<UIPopFullScreenTips>(
      {.Template = team == AttackingTeam ? "UIPopFullScreenTips" : "UIPopFullScreenTipsRight"}, skill,
      static_cast<int>(open)));
}

void Common::ClosePopFullScreenTips(const FightSkill& skill) {
  for (const Ref<UIPopFullScreenTips>& each : OpenBanners()) {
    if (each->IsAbout(skill)) return each->CloseUI();
  }
}
