#pragma once

#include "platform/ui/Ui.h"

class BtnCreateIcon;

// Lets the hero, or the cards of the warriors, play by themselves, until the player does it by hand. The choice is
// remembered; in the arena there is none.
class UIBtnAutoBattle : public Component {
 public:
  void SetAutoBattle(bool on);

 private:
  void Created() override;
  void OnBattleStart();
  void Apply(bool on);
  void OnClickIcon();
  void OnBtnIsClicked(BtnCreateIcon& button, bool actioned);

  bool IsHero = true;
  Ref<Sprite> UISpriteLock;
  Ref<Label> UILabelTitle, UILabelTips;
  Ref<SceneObject> EffectOn;

  bool m_auto_battle = false, m_locked = false;

  FIELDS(UIBtnAutoBattle, IsHero, UILabelTitle)
  OPTIONAL_FIELDS(UIBtnAutoBattle, UISpriteLock, UILabelTips, EffectOn)
  OPERATIONS(UIBtnAutoBattle, OnClickIcon)
};
