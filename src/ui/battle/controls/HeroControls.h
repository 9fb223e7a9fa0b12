#pragma once

#include "platform/ui/Ui.h"
#include "scene/avatars/Avatar.h"

// Controls for the player's hero in battles in which he walks on the field.

// Receives touches of the battlefield. When the player lifts the finger, the hero stops walking.
class TouchScreen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  bool IsEnable = true;  // if false, touches of the battlefield move the camera and do not stop the hero
  void OnPress(bool press);
  void OnPressSkill(bool press, Vec2 pixels);
  void OnPressMoveButton(bool press);

 private:
  void Created() override;
  void ShowTargetMark(float x);

  Ref<SceneObject> m_cur_mark_obj;
  Template<SceneObject> PrefabTargetMark;

  OPTIONAL_FIELDS(TouchScreen, PrefabTargetMark)
  OPERATIONS(TouchScreen, OnPress, OnPressSkill, OnPressMoveButton)
};

// A button that lets the hero walk while it is held.
class HeroMovementControl : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Pressed(bool pressed) override;

  bool IsButton = true;
  MoveDirection MoveDir;

  FIELDS(HeroMovementControl, IsButton, MoveDir)
};

// A joystick that can be pushed to the left or to the right. It springs back when it is released.
class JoystickH : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Start() override;
  void OnValueChange(float value);

  Ref<Slider> LocalScrollBar;

  OPTIONAL_FIELDS(JoystickH, LocalScrollBar)
};
