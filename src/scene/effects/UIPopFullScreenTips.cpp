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

// Shows the skill's name and its caster. `idx` is the number of banners that are already open for the caster's team.
void UIPopFullScreenTips::Create(FightSkill& skill, int idx) {
  // Draws the banner behind the other panels of its layer, for example behind the one that opens when the hero dies.
  const Panel* layer = Object().Parent() ? Object().Parent()->GetAbove<Panel>() : nullptr;
  if (Panel* panel = Get<Panel>(); panel && layer) panel->PlaceBelow(*layer);
  m_team = skill.Owner->Team;
  m_owner_id = skill.Owner->GameBehaviorID;
  m_skill_id = skill.SkillID;
  SetText(UILabelTips, skill.MyData->Name);
  SetColor(UISpriteStreak, BattleManager::IsPlayersTeam(m_team) ? Palette::Leaf : Palette::Coral);
  const AvatarData* caster = skill.OwnerAvatar ? skill.OwnerAvatar->MyData() : nullptr;
  SetShown(UISpriteIcon, caster != nullptr);
  if (caster) {
    SetSprite(UISpriteIcon, caster->Icon);
    if (IsEnemyChief(*skill.OwnerAvatar)) PrefabBossSkill.Create(BossSkillRoot.Get());  // decorates his banner
  }
  if (TweenPositionStart) FlyIn(/*open_banners=*/idx);
}

// Lets the banner fly in from its team's side. Each open banner of this team puts the new banner one line lower.
void UIPopFullScreenTips::FlyIn(int open_banners) {
  constexpr float OffScreen = 700, OnScreen = 200;  // distances from the middle of the screen
  constexpr float HeightOfFirst = 200, StartSpacing = 80, EndSpacing = 50;
  const float side = m_team == AttackingTeam ? -1 : 1;
  const auto line = static_cast<float>(open_banners);
  TweenPositionStart->From = {OffScreen * side, HeightOfFirst - StartSpacing * line, 0};
  TweenPositionStart->To = {OnScreen * side, HeightOfFirst - EndSpacing * line, 0};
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
