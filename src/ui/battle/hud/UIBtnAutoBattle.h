#pragma once

#include "platform/ui/Ui.h"

class BtnCreateIcon;

// A button that switches automatic play on or off, either for the hero (IsHero) or for the cards of the warriors.
class UIBtnAutoBattle : public Component {
 public:
  void SetAutoBattle(bool on);

 private:
  void Created() override;
  void OnBattleStart();
  void Apply(bool on);
  void OnClickIcon();
  void OnBtnIsClicked(BtnCreateIcon& button, bool has_acted);

  bool IsHero = true;
  Ref<Sprite> UISpriteLock;
  Ref<Label> UILabelTitle, UILabelTips;
  Ref<SceneObject> EffectOn;

  bool m_auto_battle = false, m_locked = false;

  FIELDS(UIBtnAutoBattle, IsHero, UILabelTitle)
  OPTIONAL_FIELDS(UIBtnAutoBattle, UISpriteLock, UILabelTips, EffectOn)
  OPERATIONS(UIBtnAutoBattle, OnClickIcon)
};
