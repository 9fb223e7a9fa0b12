#include "platform/ui/widgets/ProgressBar.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/ui/Camera.h"
#include "platform/ui/touch/BoxCollider.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(ProgressBar)
COMPONENT(Slider)

void ProgressBar::SetValue(float value) {
  value = std::isnan(value) ? 0 : std::clamp(value, 0.0f, 1.0f);
  const bool is_new = value != m_value;
  m_value = value;
  UpdateLook();
  if (is_new) OnChange(Object(), value);
}

// A sprite of the type Filled shows the value by its visible part, any other sprite by its width.
void ProgressBar::UpdateLook() {
  if (!m_fill) return;
  if (m_fill->Type() == SpriteType::Filled) return m_fill->SetFill(m_value);
  if (m_full_width < 0) m_full_width = static_cast<float>(m_fill->Width());
  m_fill->SetWidth(std::round(m_full_width * m_value));
}

void Slider::Created() {
  Object().GetOrAdd<BoxCollider>();
  UpdateLook();
}

void Slider::Pressed(bool pressed) {
  if (pressed) FollowFinger();
  OnPress(Object(), pressed);
  if (!pressed && std::exchange(m_is_dragged, false)) OnDragFinished(Object());
}

void Slider::Dragged(Vec2) {
  m_is_dragged = true;
  FollowFinger();
}

// Sets the value that belongs to the position of the finger on the track.
void Slider::FollowFinger() {
  const Rect track = Track();
  const Vec3 finger = Camera::FromPixels(Touches::PositionOn(Object()));
  const Vec2 place = Object().WorldPlacement().ToLocal({finger.x, finger.y});
  const float length = m_vertical ? track.height : track.width;
  if (length > 0) SetValue((m_vertical ? place.y - track.y : place.x - track.x) / length);
}

// Shows the value on the bar, and moves the thumb to its place on the track.
void Slider::UpdateLook() {
  ProgressBar::UpdateLook();
  if (!m_thumb) return;
  const Rect track = Track();
  if (m_vertical) {
    m_thumb->Position.y = track.y + track.height * Value();
  } else {
    m_thumb->Position.x = track.x + track.width * Value();
  }
}

// The area along which the thumb moves.
Rect Slider::Track() const {
  const BoxCollider* collider = Get<BoxCollider>();
  return collider ? collider->Bounds() : Rect();
}

// Creates the look of a bar that no template describes: a background, and the sprite that grows on it. Returns the area
// of the bar.
Rect ProgressBar::BuildDefaultLook(std::string_view, const DefaultParts&) {
  constexpr float Border = 4;
  const Rect area{-140, -16, 280, 32};
  Look::AddBackground(Object(), "BarBack", area).SetDepth(0);
  SceneObject* fill = SceneObject::Create("Fill", &Object());
  m_fill = &Look::AddBackground(*fill, "BarFill", {0, 0, area.width - 2 * Border, area.height - 2 * Border});
  m_fill->SetDepth(0);
  m_fill->SetPivot(Anchor::Left);  // its left end stays in place while its width changes
  return area;
}

Rect Slider::BuildDefaultLook(std::string_view name, const DefaultParts& parts) {
  const Rect area = ProgressBar::BuildDefaultLook(name, parts);
  m_thumb = SceneObject::Create("Thumb", &Object());
  Look::AddBackground(*m_thumb, "Thumb", {0, 0, 56, 56}).SetDepth(0);
  return {area.x - 28, -36, area.width + 56, 72};
}
