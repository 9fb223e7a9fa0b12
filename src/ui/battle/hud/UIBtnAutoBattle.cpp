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

// Applies the saved setting. The arena forces automatic play; in a new player's first battle it is not available.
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

// Switches automatic play in the battle, and shows the new state on the button.
void UIBtnAutoBattle::Apply(bool on) {
  m_auto_battle = on;
  if (BattleManager* battle = BattleManager::Instance.Get()) {
    IsHero ? battle->SetAutoBattleHero(on) : battle->SetAutoBattleWarrior(on);
  }
  SetShown(UISpriteLock, m_locked);
  SetShown(EffectOn, on && !m_locked);
  SetShown(UILabelTips, on && !m_locked);
  SetText(UILabelTitle, Texts::Get(on && !m_locked ? "CancelAuto" : "AutoBattle"));
}

void UIBtnAutoBattle::OnClickIcon() {
  if (m_locked) Warn("ForceToAutoBattle");
  SetAutoBattle(!m_auto_battle);
}

// The player has used a card or a skill himself, so automatic play ends. Cards of bosses do not count, because
// automatic play never uses them.
void UIBtnAutoBattle::OnBtnIsClicked(BtnCreateIcon& button, bool actioned) {
  Avatar* hero = BattleManager::Instance ? BattleManager::Instance->AttackingHero() : nullptr;
  if (!actioned || !hero || !m_auto_battle || m_locked) return;
  const auto* card = dynamic_cast<BtnCreateFighterByFood*>(&button);
  const bool is_warrior = card && card->MyInst && card->MyInst->Type != AvatarType::Boss;
  const bool is_skill = dynamic_cast<BtnCreateSkill*>(&button) != nullptr;
  const bool is_about_me = IsHero ? is_skill : is_warrior;
  if (!is_about_me) return;
  hero->CancelWalk(true);
  SetAutoBattle(false);
}
