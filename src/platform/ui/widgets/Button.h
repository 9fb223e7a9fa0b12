#pragma once

#include <string>

#include "platform/scene/BoundEvent.h"
#include "platform/ui/widgets/Widget.h"

class Sprite;

// Makes its object a button. If this component is switched off, the button ignores clicks, but looks normal.
class Button : public Component {
 public:
  // If OnClick has no listener, a click calls the function that is named after the button, such as OnClickBuy for
  // UIBtnBuy. The class with this function has to list it in OPERATIONS.
  BoundEvent<> OnClick;
  BoundEvent<bool> OnPress;  // true: a finger touched the button; false: the press has ended
  // For a button that switches something on and off. A double tap on it counts as a single tap, because the second tap
  // would undo the first. See EarlyTaps.
  bool IsSwitch = false;

  // In a handler of OnClick: the button that was clicked.
  static Button* Current();
  // Plays the button's sound and raises OnClick, like a tap of the player, but even if the button is hidden or
  // disabled.
  void Click();

  // A disabled button does not react to touches, but still blocks them for what lies behind it.
  bool IsEnabled() const { return m_enabled; }
  void SetEnabled(bool enabled);
  // Makes the button look enabled or disabled, without any effect on touches.
  void ShowDisabled(bool disabled);

  // The widget whose picture and colour the button changes. Unless a template chooses another, this is the button's
  // first widget.
  Widget* Target() const;
  // The name of the picture that the button shows while it is neither pressed nor disabled.
  std::string NormalSprite() const;
  void SetNormalSprite(std::string_view name);
  // The normal colour of the button's picture or text, even while the button is pressed or disabled.
  ::Color Color() const;
  void SetColor(const ::Color& color);

 private:
  void Created() override;
  void Pressed(bool pressed) override;
  void Clicked() override;
  void AddToStage(Stage& stage) override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  void UpdateLook();
  void CallOperationNamedAfterButton();

  bool m_enabled = true;
  bool m_shows_disabled = false;
  int m_presses = 0;  // the number of fingers that press it
  Ref<Widget> m_target;
  std::string m_pressed_sprite, m_disabled_sprite;
  std::string m_normal_sprite;  // the name of the normal picture while another one is shown; else ""
  std::string m_sound;          // the name of the sound of a click

  FIELDS(Button, OnClick, OnPress, IsSwitch, m_enabled, m_pressed_sprite, m_disabled_sprite, m_sound)
  OPTIONAL_FIELDS(Button, m_target)
};

// Raises events for touches of its object, without the look of a button. For areas that can be tapped, dragged or held.
class PressPad : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  BoundEvent<bool, Vec2> OnPress;  // whether a finger presses the pad now, and its position in pixels
  BoundEvent<Vec2> OnDrag;         // the finger has moved by this many pixels
  BoundEvent<> OnClick;

 private:
  void Created() override;
  void Pressed(bool pressed) override;
  void Dragged(Vec2 pixels) override;
  void Clicked() override;

  FIELDS(PressPad, OnPress, OnDrag, OnClick)
};
