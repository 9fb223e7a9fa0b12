#pragma once

#include <vector>

#include "platform/ui/Ui.h"

class Avatar;
class EffectBase;
class GameBehaviour;

// The board of a home, a boss or a hero: shows its name and hit points, and the fury of a hero.
class UIBattleBossInfo : public Component {
 public:
  void Create(GameBehaviour& target);
  GameBehaviour* Target() const { return m_target.Get(); }
  Avatar* MyAvatar() const { return m_avatar.Get(); }

 private:
  void ShowAvatar(Avatar& avatar);
  void ShowIcon(std::string_view atlas, std::string_view icon);
  void ShowHP();
  void ShowNu();
  void OnClickBindCamera();

  Ref<Label> UILabelName, UILabelGrade;
  Ref<ProgressBar> UISliderHp, UISliderNu;
  Ref<Sprite> UISpriteNu;
  Ref<Button> UIBtnIcon;
  std::vector<Ref<Sprite>> StarList;
  Template<EffectBase> PrefabEffectNu;

  Ref<GameBehaviour> m_target;
  Ref<Avatar> m_avatar;
  Ref<EffectBase> m_effect_nu;  // shown while the fury is full

  FIELDS(UIBattleBossInfo, UIBtnIcon, UILabelName, UISliderHp)
  OPTIONAL_FIELDS(UIBattleBossInfo, UILabelGrade, UISliderNu, UISpriteNu, StarList, PrefabEffectNu)
  OPERATIONS(UIBattleBossInfo, OnClickBindCamera)
};
