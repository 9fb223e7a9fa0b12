#pragma once

#include "app/panels/UIPopBase.h"
#include "scene/avatars/Avatar.h"

// For a hero who walks on the field. The pad and the slider only tell what the finger does. A mouse has but one, so the
// arrow keys stand in for fingers on the pads.

class UIHeroTouchCtl : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<bool /*pressed*/, MoveDirection> OnHeroLRPress;
  Event<bool /*pressed*/, MoveDirection> OnTheHeroLRPress;

 private:
  void Created() override;
  void Destroyed() override;
  void Pressed(bool pressed) override;
  void OnKey(KeyCode key, bool down);
  int FingerOfKey() const;

  MoveDirection MyDirection;
  FIELDS(UIHeroTouchCtl, MyDirection)
};

// On the object of a Slider, which springs back when it is let go.
class UIHeroTouchCtlSlider : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<MoveDirection> OnHeroCtrlStateChanged;

 private:
  void Pressed(bool pressed) override { m_is_let_go = !pressed; }
  void Step(float seconds) override;

  Ref<Slider> UISliderCtrl;
  MoveDirection m_ctrl_state;
  bool m_is_let_go = true;  // since the last step

  OPTIONAL_FIELDS(UIHeroTouchCtlSlider, UISliderCtrl)
};

// Counts the time of the fight, which may be paused.
class UIBattlePop : public UIPopBase {
  void Step(float seconds) override;
};

// Sends the hero into his rage, or calms him: a template for each.
class UIBtnAvatarRage : public UIBattlePop {
 public:
  void Create(Avatar& avatar, float duration);

  Ref<Avatar> MyAvatar;

 private:
  void Change(bool to_rage);
  void OnClickToRage() { Change(true); }
  void OnClickToNormal() { Change(false); }

  OPERATIONS(UIBtnAvatarRage, OnClickToRage, OnClickToNormal)
};

// The place where the rage button of the player's hero comes and goes.
class UIRagePlace : public Component {
 public:
  void Follow(Avatar* hero);  // null for none

 private:
  void Show(const Template<UIBtnAvatarRage>* prefab, Avatar* hero, float duration);

  Template<UIBtnAvatarRage> PrefabRageOn, PrefabRageOff;
  Ref<UIBtnAvatarRage> m_button;

  FIELDS(UIRagePlace, PrefabRageOn, PrefabRageOff)
};
