#include "platform/ui/layout/SpansButtons.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/motion/Tween.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(SpansButtons)

namespace {

// Returns the horizontal distance from the x coordinate `from` to the farthest button on the object or below it, or 0
// if there is no button. `parent` converts coordinates of the object's parent into those of `from`. A button that is
// flying in is left out.
float FarthestButton(const SceneObject& object, const Placement& parent, float from) {
  const Tween* flight = object.Get<TweenPosition>();
  if (!object.IsShownSelf() || (flight && flight->IsPlaying())) return 0;
  const Placement place = parent * object.LocalPlacement();
  float farthest = object.Get<Button>() ? std::abs(place({}).x - from) : 0;
  for (std::size_t i = 0; i < object.ChildCount(); ++i) {
    farthest = std::max(farthest, FarthestButton(*object.Child(i), place, from));
  }
  return farthest;
}

}  // namespace

// Makes the widget reach to the farthest button, in each frame, as the buttons may be moving.
void SpansButtons::Step(float) {
  Widget* widget = Get<Widget>();
  if (!widget || !Object().Parent()) return;
  const SceneObject& parent = *Object().Parent();
  float reach = 0;
  for (std::size_t i = 0; i < parent.ChildCount(); ++i) {
    const float farthest = FarthestButton(*parent.Child(i), {}, Object().Position.x);
    const bool takes_shorter = Shortest && reach > 0 && farthest > 0;
    reach = takes_shorter ? std::min(reach, farthest) : std::max(reach, farthest);
  }
  widget->SetWidth(reach > 0 ? reach + Margin : 0);
}
