#include "platform/ui/touch/Terms.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/scene/Engine.h"
#include "platform/ui/Stage.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/Sprite.h"

COMPONENT(Terms)

namespace {

// The words there, and the names of the pictures.
std::string AllShownOn(const SceneObject& object) {
  if (!object.IsShownSelf()) return "";
  const Label* label = object.Get<Label>();
  const Sprite* sprite = object.Get<Sprite>();
  std::string all = (label ? label->Letters() : sprite ? sprite->SpriteName() : "") + "\n";
  for (const SceneObject* each : object.Children()) all += AllShownOn(*each);
  return all;
}

class Nodding : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  static constexpr float Length = 0.35f;  // seconds

  void Step(float) override {
    m_seconds += Engine::RealFrameTime();
    if (m_seconds >= Length) Destroy();
  }
  void TakeStage(Stage& stage) override {
    constexpr float MostGrowth = 0.2f, HalfTurn = std::numbers::pi_v<float>;
    const float scale = 1 + MostGrowth * std::sin(std::min(m_seconds / Length, 1.0f) * HalfTurn);
    stage.Place = stage.Place * ScaledAround(Widget::BoundsOf(Object()), scale);
  }

  float m_seconds = 0;
};
COMPONENT(Nodding)

}  // namespace

void Terms::TakeStage(Stage& stage) {
  if (stage.HidesTerms && !IsUrgent) stage.Look.Multiply.a = 0;
}

std::string Terms::Read() const { return AllShownOn(At ? *At : Object()); }

void Terms::Nod() const {
  SceneObject& read = At ? *At : Object();
  if (At || read.Children().empty()) {
    read.GetOrAdd<Nodding>();
  } else {
    for (SceneObject* each : read.Children()) each->GetOrAdd<Nodding>();
  }
}
