#include "platform/ui/motion/Tween.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/ui/widgets/Panel.h"
#include "platform/ui/widgets/Widget.h"

COMPONENT(TweenPosition)
COMPONENT(TweenScale)
COMPONENT(TweenRotation)
COMPONENT(TweenAlpha)
COMPONENT(TweenColor)
COMPONENT(TweenWidth)
COMPONENT(TweenHeight)
COMPONENT(TweenPath)

namespace {

Ref<Tween>& CurrentTween() {
  static Ref<Tween> current;
  return current;
}

// Returns the progress of the value: 0 at From, 1 at To. `time` is the fraction of the duration that has passed.
float Ease(TweenCurve curve, float time) {
  constexpr float OvershootStrength = 1.7f;
  constexpr float ShakeAngle = 25;  // in radians; each 2 * Pi are one swing to and fro
  const float time_left = 1 - time;
  switch (curve) {
    case TweenCurve::Linear:
      return time;
    case TweenCurve::EaseIn:
      return time * time;
    case TweenCurve::EaseOut:
      return 1 - time_left * time_left;
    case TweenCurve::EaseInOut:
      return time * time * (3 - 2 * time);
    case TweenCurve::Overshoot:
      return 1 - time_left * time_left * ((OvershootStrength + 1) * time_left - OvershootStrength);
    case TweenCurve::Shake:
      return time_left * std::sin(time * ShakeAngle);  // swings to both sides of 0, and fades out
  }
  return time;
}

}  // namespace

Tween* Tween::Current() { return CurrentTween().Get(); }

void Tween::Play(bool forward) {
  m_forward = forward;
  SetOn(true);
}

void Tween::Reset() {
  m_progress = m_waited = 0;
  m_forward = true;
  Apply(0);
}

void Tween::Restart() {
  Reset();
  PlayForward();
}

void Tween::Start() { Apply(Ease(Curve, m_progress)); }

// Waits for the delay, and then moves the value on until it has reached its end.
void Tween::Step(float seconds) {
  const bool is_waiting = m_forward && m_progress == 0 && m_waited < Delay;
  if (is_waiting) {
    m_waited += seconds;
    if (m_waited < Delay) return;
    seconds = m_waited - Delay;  // the part of this step after the delay
  }
  MoveOn(seconds);
  Apply(Ease(Curve, m_progress));
  const float end = m_forward ? 1 : 0;
  if (Style == TweenStyle::Once && m_progress == end) End();
}

// Moves m_progress towards 1, or towards 0 if the tween plays in reverse. At the end, a Loop begins again, and a
// PingPong turns round.
void Tween::MoveOn(float seconds) {
  const float change = Duration > 0 ? std::min(seconds / Duration, 1.0f) : 1;
  m_progress += m_forward ? change : -change;
  const bool is_beyond_end = m_progress < 0 || m_progress > 1;
  if (Style == TweenStyle::Loop) {
    m_progress -= std::floor(m_progress);
  } else if (Style == TweenStyle::PingPong && is_beyond_end) {
    m_progress = m_progress < 0 ? -m_progress : 2 - m_progress;
    m_forward = !m_forward;
  }
  m_progress = std::clamp(m_progress, 0.0f, 1.0f);
}

// Stops the tween and raises OnEnd. While the handlers run, Current returns this tween.
void Tween::End() {
  SetOn(false);
  const Ref<Tween> outer = std::exchange(CurrentTween(), Ref<Tween>(this));
  OnEnd(Object());
  CurrentTween() = outer;
}

float TweenAlpha::CurrentValue() const {
  if (const Widget* widget = Get<Widget>()) return widget->Alpha();
  const Panel* panel = Get<Panel>();
  return panel ? panel->Alpha() : 1;
}
void TweenAlpha::Set(const float& alpha) {
  if (Widget* widget = Get<Widget>()) {
    widget->SetAlpha(alpha);
  } else if (Panel* panel = Get<Panel>()) {
    panel->SetAlpha(alpha);
  }
}

Color TweenColor::CurrentValue() const { return Get<Widget>() ? Get<Widget>()->Color() : Color(); }
void TweenColor::Set(const Color& color) {
  if (Widget* widget = Get<Widget>()) widget->SetColor(color);
}

float TweenWidth::CurrentValue() const { return Get<Widget>() ? static_cast<float>(Get<Widget>()->Width()) : 0; }
void TweenWidth::Set(const float& width) {
  if (Widget* widget = Get<Widget>()) widget->SetWidth(width);
}

float TweenHeight::CurrentValue() const { return Get<Widget>() ? static_cast<float>(Get<Widget>()->Height()) : 0; }
void TweenHeight::Set(const float& height) {
  if (Widget* widget = Get<Widget>()) widget->SetHeight(height);
}

TweenPath& TweenPath::Begin(SceneObject& object, float duration, std::vector<Vec3> points) {
  TweenPath& tween = object.GetOrAdd<TweenPath>();
  tween.Points = std::move(points);
  tween.Points.insert(tween.Points.begin(), object.Position);
  tween.Curve = TweenCurve::Linear;
  return TweenOf::Begin(object, duration, 0, 1);
}

// Moves the object to a point of the path: 0 is its beginning, 1 its end, and 0.5 the middle of its length.
void TweenPath::Set(const float& part) {
  if (Points.empty()) return;
  float length = 0;
  for (std::size_t i = 1; i < Points.size(); ++i) length += (Points[i] - Points[i - 1]).Length();
  // Follows the path from point to point until the distance is used up.
  float remaining_distance = length * part;
  for (std::size_t i = 1; i < Points.size(); ++i) {
    const float to_next_point = (Points[i] - Points[i - 1]).Length();
    if (remaining_distance < to_next_point) {
      Object().Position = Lerp(Points[i - 1], Points[i], std::max(remaining_distance / to_next_point, 0.0f));
      return;
    }
    remaining_distance -= to_next_point;
  }
  Object().Position = Points.back();
}
