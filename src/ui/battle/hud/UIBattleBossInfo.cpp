#include "ui/battle/hud/UIBattleBossInfo.h"

#include "app/widgets/Looks.h"
#include "battle/BattleManager.h"
#include "data/rows/BuildingRows.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIBattleBossInfo)

// Shows the target's picture, name and hit points. The widgets with "Nu" in their names show the fury of a hero.
void UIBattleBossInfo::Create(GameBehaviour& target) {
  m_target = target;
  m_avatar = dynamic_cast<Avatar*>(&target);
  Listen(target.OnHPChanged, &UIBattleBossInfo::ShowHP);
  ShowHP();
  const char* bar = BattleManager::IsPlayersTeam(target.Team) ? "Common/ProcessGreen" : "Common/ProcessRed";
  if (UISliderHp) SetSprite(UISliderHp->FillSprite(), bar);
  const bool is_avatar = m_avatar != nullptr;  // else a building
  for (const Ref<Sprite>& star : StarList) SetShown(star, is_avatar);
  SetShown(UILabelGrade, is_avatar);
  SetShown(UISpriteNu, target.IsHero());
  SetShown(UISliderNu, target.IsHero());

  if (m_avatar) return ShowAvatar(*m_avatar);
  const auto* building = dynamic_cast<Building*>(&target);
  const BuildingData* row = building ? building->MyData() : nullptr;
  ShowIcon("Scene", row ? row->Icon : "");
  SetText(UILabelName, row ? row->Name : "");
}

// Shows the name, grade and stars of a boss or hero. For a hero, also shows his fury (Nu), and updates it when it
// changes.
void UIBattleBossInfo::ShowAvatar(Avatar& avatar) {
  const AvatarInst* record = avatar.MyInst();
  ShowIcon("Warrior", avatar.MyData()->Icon);
  SetText(UILabelName, avatar.MyData()->Name);
  SetText(UILabelGrade, record ? record->Grade : 1);
  ShowStars(StarList, record ? record->Stars : 1);
  if (!avatar.IsHero()) return;
  Listen(avatar.OnAvatarChangeNu, &UIBattleBossInfo::ShowNu);
  ShowNu();
}

void UIBattleBossInfo::ShowIcon(std::string_view atlas, std::string_view icon) {
  if (auto* sprite = UIBtnIcon ? dynamic_cast<Sprite*>(UIBtnIcon->Target()) : nullptr) sprite->SetAtlas(atlas);
  if (UIBtnIcon) UIBtnIcon->SetNormalSprite(icon);
}

void UIBattleBossInfo::ShowHP() { SetValue(UISliderHp, Fraction(m_target->CurHP(), m_target->MaxHP)); }

// Shows how much fury the hero has gathered. While the bar is full, this widget glows if its template has an effect for
// that (PrefabEffectNu).
void UIBattleBossInfo::ShowNu() {
  const float share = Fraction(m_avatar->CurNu, m_avatar->MaxNu);
  SetValue(UISliderNu, share);
  if (UISpriteNu) UISpriteNu->SetFill(share);
  if (share >= 1 && !m_effect_nu) m_effect_nu = EffectManager::CreateEffect(PrefabEffectNu, &Object());
  if (share < 1 && m_effect_nu) {
    m_effect_nu->RemoveEffect();
    m_effect_nu = nullptr;
  }
}

void UIBattleBossInfo::OnClickBindCamera() {
  if (m_avatar && BattleManager::Instance) BattleManager::Instance->TryUpdateBindingCamera(m_avatar.Get(), 0.5f);
}
