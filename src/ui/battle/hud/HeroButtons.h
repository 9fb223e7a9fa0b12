#pragma once

#include "app/panels/UIPopBase.h"
#include "scene/avatars/Avatar.h"

// Buttons for a hero who walks on the field.

// A touch pad that makes the hero walk to the left or to the right (MyDirection).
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

// Turns a slider into a joystick for the hero. The slider springs back to the middle when it is released.
class UIHeroTouchCtlSlider : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  static inline Event<MoveDirection> OnHeroCtrlStateChanged;

 private:
  void Pressed(bool pressed) override { m_is_released = !pressed; }
  void Step(float seconds) override;

  Ref<Slider> UISliderCtrl;
  MoveDirection m_ctrl_state;
  // True at first, and after the player has released the slider. The next Step then moves the slider to the middle.
  bool m_is_released = true;

  OPTIONAL_FIELDS(UIHeroTouchCtlSlider, UISliderCtrl)
};

// A message that disappears after some seconds. While the battle is paused, this time does not pass.
class UIBattlePop : public UIPopBase {
  void Step(float seconds) override;
};

// The button that starts the hero's rage and the button that ends it are both of this class.
class UIBtnAvatarRage : public UIBattlePop {
 public:
  void Create(Avatar& avatar, float duration);

  Ref<Avatar> MyAvatar;

 private:
  void Change(bool to_rage);
  void OnClickToRage() { Change(/*to_rage=*/true); }
  void OnClickToNormal() { Change(/*to_rage=*/false); }

  OPERATIONS(UIBtnAvatarRage, OnClickToRage, OnClickToNormal)
};

// Shows the button that starts the hero's rage or, during the rage, the button that ends it.
class UIRagePlace : public Component {
 public:
  void Follow(Avatar* hero);  // shows the rage buttons of this hero from now on; null removes the buttons

 private:
  void ShowButton(const Template<UIBtnAvatarRage>& prefab, Avatar& hero, float seconds);
  void RemoveButton();

  Template<UIBtnAvatarRage> PrefabRageOn, PrefabRageOff;
  Ref<UIBtnAvatarRage> m_button;

  FIELDS(UIRagePlace, PrefabRageOn, PrefabRageOff)
};
