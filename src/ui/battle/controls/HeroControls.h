#pragma once

#include "platform/ui/Ui.h"
#include "scene/avatars/Avatar.h"

// What steers the player's hero where he walks on the field.

// The field itself: a finger aims the skill that was chosen, and stops the hero when it is lifted.
class TouchScreen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  bool IsEnable = true;  // not while the field can be dragged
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

// A stick that is pushed to either side, and springs back.
class JoystickH : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void Start() override;
  void OnValueChange(float value);

  Ref<Slider> LocalScrollBar;

  OPTIONAL_FIELDS(JoystickH, LocalScrollBar)
};
