#pragma once

#include "platform/ui/Ui.h"

class BtnCreateIcon;

// A button that switches automatic play on or off, either for the hero (IsHero) or for the cards of the warriors.
// Automatic play of the hero also ends when the player steers him or uses a skill. Automatic play of the cards also
// ends when the player uses the card of a warrior. The setting is saved. In the arena, automatic play is always on.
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
