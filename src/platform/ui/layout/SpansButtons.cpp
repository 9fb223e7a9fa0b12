#include "platform/ui/layout/SpansButtons.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/motion/Tween.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(SpansButtons)

namespace {

// Returns the horizontal distance from `start` to the farthest button on the object or below it, or 0 if there is none.
// Leaves out hidden objects and those that are flying in. `parent` converts coordinates of the object's parent into
// those of `start`.
float FarthestButton(const SceneObject& object, const Placement& parent, float start) {
  const Tween* flight = object.Get<TweenPosition>();
  const bool is_flying_in = flight && flight->IsPlaying();
  if (!object.IsShownSelf() || is_flying_in) return 0;
  const Placement place = parent * object.LocalPlacement();
  float farthest = 0;
  if (object.Get<Button>()) farthest = std::abs(place.Origin.x - start);
  for (std::size_t i = 0; i < object.ChildCount(); ++i) {
    farthest = std::max(farthest, FarthestButton(*object.Child(i), place, start));
  }
  return farthest;
}

}  // namespace

// Makes the widget reach to the farthest button or, with Shortest, only to the end of the shortest row of buttons. Does
// so in each frame, because buttons can appear, move or disappear.
void SpansButtons::Step(float) {
  Widget* widget = Get<Widget>();
  if (!widget || !Object().Parent()) return;
  const SceneObject& parent = *Object().Parent();
  float reach = 0;  // 0 until a button is found
  for (std::size_t i = 0; i < parent.ChildCount(); ++i) {
    const float farthest = FarthestButton(*parent.Child(i), {}, Object().Position.x);
    if (farthest == 0) continue;
    const bool takes_shorter = Shortest && reach > 0;
    reach = takes_shorter ? std::min(reach, farthest) : std::max(reach, farthest);
  }
  widget->SetWidth(reach > 0 ? reach + Margin : 0);
}
