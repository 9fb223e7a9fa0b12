#include "platform/ui/layout/SpansButtons.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/motion/Tween.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(SpansButtons)

namespace {

// From a place to the farthest button below an object, both in the measure of that object.
float FarthestButton(const SceneObject& object, const Placement& place, float from) {
  float farthest = 0;
  for (std::size_t i = 0; i < object.ChildCount(); ++i) {
    const SceneObject& child = *object.Child(i);
    const Tween* flight = child.Get<TweenPosition>();
    if (!child.IsShownSelf() || (flight && flight->IsPlaying())) continue;
    const Placement there = place * child.LocalPlacement();
    if (child.Get<Button>()) farthest = std::max(farthest, std::abs(there({}).x - from));
    farthest = std::max(farthest, FarthestButton(child, there, from));
  }
  return farthest;
}

}  // namespace

void SpansButtons::Step(float) {
  Widget* widget = Get<Widget>();
  if (!widget || !Object().Parent()) return;
  const float farthest = FarthestButton(*Object().Parent(), {}, Object().Position.x);
  widget->SetWidth(farthest > 0 ? farthest + Margin : 0);
}
