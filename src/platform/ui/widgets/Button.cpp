#include "platform/ui/widgets/Button.h"

#include "platform/sound/Sound.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/Look.h"
#include "platform/ui/widgets/Sprite.h"

COMPONENT(Button)
COMPONENT(PressPad)

namespace {

constexpr float PressedScale = 1.06f;
constexpr ::Color PressedLight{0.05f, 0.05f, 0.05f, 0};

Ref<Button>& CurrentButton() {
  static Ref<Button> current;
  return current;
}

}  // namespace

Button* Button::Current() { return CurrentButton().Get(); }

void Button::Created() {
  Object().GetOrAdd<BoxCollider>().IgnoresTouches = !m_enabled;
  m_shows_disabled |= !m_enabled;
  UpdateLook();
}

// Raises OnClick. If nobody listens, calls the function named after the button, such as OnClickBuy for UIBtnBuy.
void Button::Click() {
  const Ref<Button> outer_button = CurrentButton();  // a handler of another button may have called this function
  CurrentButton() = this;
  if (!m_sound.empty()) Sound::PlayOnce(SoundClip(m_sound));
  if (OnClick.HasListeners()) {
    OnClick(Object());
  } else {
    CallOperationNamedAfterButton();
  }
  CurrentButton() = outer_button;
}

void Button::Clicked() {
  Touches::ExpectSound();
  Click();
}

// Calls the function that is named after the button, such as OnClickBuy for UIBtnBuy. Usually, that is a function of
// the panel around the button.
void Button::CallOperationNamedAfterButton() {
  for (const SceneObject* each = &Object(); each; each = each->Parent()) {
    for (Component* component : each->All<Component>()) {
      for (const auto& [operation, call] : component->Class().Operations) {
        if (!IsNamedAfter(operation, Object().Name())) continue;
        component->Call(operation, {.Sender = &Object(), .Text = {}});
        return;
      }
    }
  }
}

// Makes the button accept or ignore touches, and look enabled or disabled. Disabling ends a press that has begun.
void Button::SetEnabled(bool enabled) {
  m_enabled = enabled;
  BoxCollider& collider = Object().GetOrAdd<BoxCollider>();
  collider.IgnoresTouches = !enabled;
  if (enabled) {
    collider.SetOn(true);  // other code may have switched it off
  } else {
    Touches::End(Object());
  }
  ShowDisabled(!enabled);
}

void Button::ShowDisabled(bool disabled) {
  m_shows_disabled = disabled;
  UpdateLook();
}

void Button::Pressed(bool pressed) {
  m_presses += pressed ? 1 : -1;
  UpdateLook();
  OnPress(Object(), pressed);
}

// Makes the button grey, dark, or larger and brighter, depending on its state.
void Button::AddToStage(Stage& stage) {
  if (m_shows_disabled && m_disabled_sprite.empty()) stage.Look.Grey = true;
  if (!stage.IsForTouches() && WaitsUntilSeen::Holds(Object())) stage.Darken();  // it ignores taps
  if (m_presses <= 0 || m_shows_disabled) return;
  const Rect area = Object().Get<BoxCollider>() ? Object().Get<BoxCollider>()->Bounds() : Rect();
  stage.Place = stage.Place * ScaledAround(area, PressedScale);
  stage.Look.Add = stage.Look.Add + PressedLight;
}

Widget* Button::Target() const {
  if (m_target) return m_target.Get();
  return Object().GetBelow<Widget>();
}

// Shows the picture for "pressed" or "disabled" if the button is in that state and has such a picture, or else the
// normal one.
void Button::UpdateLook() {
  Sprite* sprite = dynamic_cast<Sprite*>(Target());
  if (!sprite) return;
  const bool shows_other_state = !m_normal_sprite.empty();
  if (shows_other_state) {
    sprite->SetSprite(m_normal_sprite);
    m_normal_sprite.clear();
  }
  std::string sprite_of_state;
  if (m_presses > 0) sprite_of_state = m_pressed_sprite;
  if (m_shows_disabled) sprite_of_state = m_disabled_sprite;
  if (sprite_of_state.empty()) return;
  m_normal_sprite = sprite->SpriteName();
  sprite->SetSprite(sprite_of_state);
}

std::string Button::NormalSprite() const {
  const Sprite* sprite = dynamic_cast<Sprite*>(Target());
  return m_normal_sprite.empty() && sprite ? sprite->SpriteName() : m_normal_sprite;
}

void Button::SetNormalSprite(std::string_view name) {
  if (!m_normal_sprite.empty()) {
    m_normal_sprite = name;
  } else if (Sprite* sprite = dynamic_cast<Sprite*>(Target())) {
    sprite->SetSprite(name);
  }
}

::Color Button::Color() const { return Target() ? Target()->Color() : ::Color(); }

void Button::SetColor(const ::Color& color) {
  if (Target()) Target()->SetColor(color);
}

void PressPad::Created() { Object().GetOrAdd<BoxCollider>(); }

void PressPad::Pressed(bool pressed) { OnPress(Object(), pressed, Touches::PositionOn(Object())); }

void PressPad::Dragged(Vec2 pixels) {
  if (!OnDrag.HasListeners()) return DeclineDrag();
  OnDrag(Object(), pixels);
}

void PressPad::Clicked() {
  if (OnClick.HasListeners()) Touches::ExpectSound();
  OnClick(Object());
}

// Creates the look of a button that no template describes: a cross if its name ends with "Close", a golden button for
// the main action of a panel, otherwise a plain one.
Rect Button::BuildDefaultLook(std::string_view name, const DefaultParts&) {
  const bool is_close_button = name.ends_with("Close");
  if (is_close_button) {
    const Rect area{-36, -36, 72, 72};
    Look::AddBackground(Object(), "ButtonClose", area).SetDepth(0);
    return area;
  }
  const Rect area{-100, -36, 200, 72};
  bool is_main = false;
  for (std::string_view word : {"Confirm", "OK", "Buy", "Upgrade", "Start", "Begin", "Login", "Enter"}) {
    is_main |= name.find(word) != name.npos;
  }
  Look::AddBackground(Object(), is_main ? "ButtonGold" : "ButtonPlain", area).SetDepth(0);
  Label& caption = Look::AddCaption(Object(), Look::CaptionOf(name), Look::BodySize);
  // The button's thick lower edge is part of the picture. So the caption stands a little above the picture's middle.
  caption.Object().Position.y = 4;
  if (!is_main) {
    caption.SetColor(Look::Ink);
    caption.SetOutline(0, Look::Ink);
  }
  return area;
}
