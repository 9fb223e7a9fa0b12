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

// Where a motion stands after a part of its time.
float Along(TweenCurve curve, float part) {
  constexpr float Swing = 1.7f;     // how far it overshoots: a tenth of the way
  constexpr float ShakeAngle = 25;  // four times to and fro
  const float rest = 1 - part;
  switch (curve) {
    case TweenCurve::Linear:
      return part;
    case TweenCurve::EaseIn:
      return part * part;
    case TweenCurve::EaseOut:
      return 1 - rest * rest;
    case TweenCurve::EaseInOut:
      return part * part * (3 - 2 * part);
    case TweenCurve::Overshoot:
      return 1 - rest * rest * ((Swing + 1) * rest - Swing);
    case TweenCurve::Shake:
      return rest * std::sin(part * ShakeAngle);
  }
  return part;
}

}  // namespace

Tween* Tween::Current() { return CurrentTween().Get(); }

void Tween::Play(bool forward) {
  m_forward = forward;
  SetOn(true);
}

void Tween::Reset() {
  m_part = m_waited = 0;
  m_forward = true;
  Apply(0);
}

void Tween::Restart() {
  Reset();
  PlayForward();
}

void Tween::Start() { Apply(Along(Curve, m_part)); }

void Tween::Step(float seconds) {
  if (m_forward && m_part == 0 && m_waited < Delay) {
    m_waited += seconds;
    if (m_waited < Delay) return;
    seconds = m_waited - Delay;
  }
  const float way = Duration > 0 ? std::min(seconds / Duration, 1.0f) : 1;
  m_part += m_forward ? way : -way;
  if (Style == TweenStyle::Loop) {
    m_part -= std::floor(m_part);
  } else if (Style == TweenStyle::PingPong && (m_part < 0 || m_part > 1)) {
    m_part = m_part < 0 ? -m_part : 2 - m_part;
    m_forward = !m_forward;
  }
  m_part = std::clamp(m_part, 0.0f, 1.0f);
  Apply(Along(Curve, m_part));
  if (Style != TweenStyle::Once || m_part != (m_forward ? 1.0f : 0.0f)) return;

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

void TweenPath::Set(const float& part) {
  if (Points.empty()) return;
  float length = 0;
  for (std::size_t i = 1; i < Points.size(); ++i) length += (Points[i] - Points[i - 1]).Length();
  float rest = length * part;
  for (std::size_t i = 1; i < Points.size(); ++i) {
    const float leg = (Points[i] - Points[i - 1]).Length();
    if (rest < leg) {
      Object().Position = Lerp(Points[i - 1], Points[i], std::max(rest / leg, 0.0f));
      return;
    }
    rest -= leg;
  }
  Object().Position = Points.back();
}
