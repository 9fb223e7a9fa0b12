#include "ui/battle/hud/UIBtnAutoBattle.h"

#include "app/network/CommonNetwork.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "model/account/AccountInfo.h"
#include "scene/avatars/Avatar.h"
#include "ui/battle/controls/BtnCreateFighterByFood.h"
#include "ui/battle/controls/BtnCreateSkill.h"
#include "ui/battle/hud/HeroButtons.h"

COMPONENT(UIBtnAutoBattle)

void UIBtnAutoBattle::Created() {
  Listen(BattleManager::OnBattleStart, &UIBtnAutoBattle::OnBattleStart);
  Listen(BtnCreateIcon::OnBtnIsClicked, &UIBtnAutoBattle::OnBtnIsClicked);
  if (!IsHero) return;
  Listen(UIHeroTouchCtlSlider::OnHeroCtrlStateChanged, [this] { SetAutoBattle(false); });
  Listen(UIHeroTouchCtl::OnHeroLRPress, [this](bool pressed) {
    if (pressed) SetAutoBattle(false);
  });
}

// Applies the saved setting. In the arena, automatic play is always on. In a new player's first battle, it is
// always off.
void UIBtnAutoBattle::OnBattleStart() {
  const BattleInfo& info = BattleInfo::Instance();
  const UserOption& option = AccountInfo::Option();
  const bool is_wanted = IsHero ? option.AutoBattleHero() : option.AutoBattleWarrior();
  m_locked = info.CurCombatType == CombatType::PK;
  Object().Show(!info.IsFirstBattle());
  Apply(m_locked || (is_wanted && !info.IsFirstBattle()));
}

void UIBtnAutoBattle::SetAutoBattle(bool on) {
  if (m_locked || on == m_auto_battle) return;
  IsHero ? AccountInfo::Option().SetAutoBattleHero(on) : AccountInfo::Option().SetAutoBattleWarrior(on);
  Apply(on);
}

// Switches automatic play on or off, and shows the new state on the button.
void UIBtnAutoBattle::Apply(bool on) {
  m_auto_battle = on;
  BattleManager* battle = BattleManager::Instance.Get();
  if (battle && IsHero) battle->SetAutoBattleHero(on);
  if (battle && !IsHero) battle->SetAutoBattleWarrior(on);

  const bool can_be_cancelled = on && !m_locked;  // locked: in the arena, automatic play is always on
  SetShown(UISpriteLock, m_locked);
  SetShown(EffectOn, can_be_cancelled);
  SetShown(UILabelTips, can_be_cancelled);
  SetText(UILabelTitle, Texts::Get(can_be_cancelled ? "CancelAuto" : "AutoBattle"));
}

void UIBtnAutoBattle::OnClickIcon() {
  if (m_locked) Warn("ForceToAutoBattle");
  SetAutoBattle(!m_auto_battle);
}

// When the player uses a skill, automatic play of the hero ends. When he uses a warrior's card, automatic play of the
// cards ends.
void UIBtnAutoBattle::OnBtnIsClicked(BtnCreateIcon& button, bool has_acted) {
  Avatar* hero = BattleManager::Instance ? BattleManager::Instance->AttackingHero() : nullptr;
  if (!has_acted || !hero || !m_auto_battle || m_locked) return;
  const auto* card = dynamic_cast<BtnCreateFighterByFood*>(&button);
  const bool is_warrior = card && card->MyInst && card->MyInst->Type != AvatarType::Boss;
  const bool is_skill = dynamic_cast<BtnCreateSkill*>(&button) != nullptr;
  const bool ends_automatic_play = IsHero ? is_skill : is_warrior;
  if (!ends_automatic_play) return;
  hero->CancelWalk(/*to_idle=*/true);
  SetAutoBattle(false);
}
