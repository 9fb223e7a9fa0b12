#pragma once

#include <string>

#include "missions/guide/Holds.h"
#include "platform/ui/Ui.h"

class UIHelpIndicator;

// A line at the top of the screen with the name of the present story mission. As long as it exists, the player cannot
// drag the village.
class UIHelpTips : public Component {
 public:
  void Create(const std::string& tips, float duration);  // a duration of 0 shows the line until CloseUI is called
  void CloseUI();

 private:
  void Step(float seconds) override;
  void Destroyed() override;

  Ref<Label> UILabelTips;
  Ref<TweenScale> TweenScaleBG;

  FIELDS(UIHelpTips, UILabelTips)
  OPTIONAL_FIELDS(UIHelpTips, TweenScaleBG)
};

// A hand that shows how to drag: it taps one place and slides to another, again and again, until the player taps the
// world or drags the camera.
class UIDragIndicator : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Create(SceneObject& parent, const Vec3& from_pos, const Vec3& target_pos);
  void CloseUI() { Object().Destroy(); }
  void PlayClick();

 private:
  void Created() override;
  void Start() override { PlayClick(); }
  void PlayEffectClick();
  void Slide();

  float EffectDelay = 0.3f;
  Ref<TweenPosition> TweenPositionIndicator;
  Template<SceneObject> PrefabEffectClick;
  Ref<SceneObject> m_parent;

  FIELDS(UIDragIndicator, EffectDelay, PrefabEffectClick)
  OPTIONAL_FIELDS(UIDragIndicator, TweenPositionIndicator)
};

// Covers the whole screen except one button: the first visible button whose name contains the `function_name` given to
// Create. The mask's look is in the template UI/UIMaskFocus.
class UIMask : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  ENUM(Dirction, Up, Down, Left, Right)

  void Create(const std::string& function_name, bool auto_pilot);
  void FocusOnButton(const std::string& name, const Template<UIHelpIndicator>& hand);
  void ResetButton();
  void OnDragOut() { Object().Show(false); }

  Dirction IndicatorDirection;
  bool IsDragMask = false;  // the player has to drag the button, so AutoPilot does not tap it

 private:
  void Destroyed() override { ResetButton(); }

  Template<UIHelpIndicator> PrefabIndicator;
  bool m_auto_pilot = false;
  Ref<Button> m_focused;  // the only button that the mask does not cover, so that the player can tap it
  Vec3 m_org_scale;
  Lift m_lift;

  FIELDS(UIMask, PrefabIndicator, IndicatorDirection, IsDragMask)
  OPERATIONS(UIMask, OnDragOut)
};
