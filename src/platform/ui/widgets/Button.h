#pragma once

#include <string>

#include "platform/scene/BoundEvent.h"
#include "platform/ui/widgets/Widget.h"

class Sprite;

// Makes its object something to press. It has a look for each state: a pressed button is larger and brighter, a
// disabled one grey, and each may have a picture of its own. Switched off, it ignores clicks and shows none of that.
class Button : public Component {
 public:
  BoundEvent<> OnClick;      // without anybody who listens, the operation named after the button: see IsNamedAfter
  BoundEvent<bool> OnPress;  // a finger came down on it; it was lifted, wherever that is
  // The next click takes back what this one does, so that a double click is one: see Touches.
  bool IsSwitch = false;

  // The button whose click is being handled.
  static Button* Current();
  // Does what a tap does, also on a hidden button.
  void Click();

  // A disabled button hears nothing, and neither does what lies behind it.
  bool IsEnabled() const { return m_enabled; }
  void SetEnabled(bool enabled);
  // Only the look of a disabled button.
  void ShowDisabled(bool disabled);

  // What the button shows unless a state has its own picture: that of its target.
  std::string NormalSprite() const;
  void SetNormalSprite(std::string_view name);
  // That of its target, in every state.
  ::Color Color() const;
  void SetColor(const ::Color& color);
  // The widget that shows the button's state: the one on its object, or the first below, unless the template names one.
  Widget* Target() const;

 private:
  void Created() override;
  void Pressed(bool pressed) override;
  void Clicked() override;
  void AddToStage(Stage& stage) override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  void UpdateLook();
  void CallNamesake();

  bool m_enabled = true;
  bool m_shows_disabled = false;
  int m_presses = 0;
  Ref<Widget> m_target;
  std::string m_pressed_sprite, m_disabled_sprite;
  std::string m_normal_sprite;  // while another is shown
  std::string m_sound;          // played at a click

  FIELDS(Button, OnClick, OnPress, IsSwitch, m_enabled, m_pressed_sprite, m_disabled_sprite, m_sound)
  OPTIONAL_FIELDS(Button, m_target)
};

// Passes on what fingers do to its object, for surfaces and things that are held down.
class PressPad : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  BoundEvent<bool, Vec2> OnPress;  // and where, in pixels
  BoundEvent<Vec2> OnDrag;         // by so many pixels
  BoundEvent<> OnClick;

 private:
  void Created() override;
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void Clicked() override;

  FIELDS(PressPad, OnPress, OnDrag, OnClick)
};
