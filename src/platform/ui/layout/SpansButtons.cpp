#include "platform/ui/layout/SpansButtons.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/motion/Tween.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(SpansButtons)

namespace {

// Returns the length of a row of buttons: the horizontal distance from `start` to the farthest button in the object's
// tree. Leaves out hidden and moving objects.
float DistanceToFarthestButton(const SceneObject& object, const Placement& parent_place, float start) {
  const Tween* motion = object.Get<TweenPosition>();
  const bool is_moving = motion && motion->IsPlaying();  // its buttons are not in their places yet
  if (!object.IsShownSelf() || is_moving) return 0;
  const Placement place = parent_place * object.LocalPlacement();
  float farthest = 0;
  if (object.Get<Button>()) farthest = std::abs(place.Origin.x - start);
  for (std::size_t i = 0; i < object.ChildCount(); ++i) {
    farthest = std::max(farthest, DistanceToFarthestButton(*object.Child(i), place, start));
  }
  return farthest;
}

}  // namespace

// Measures how far the buttons of each sibling object reach. The widget's width depends on the longest of these
// lengths, or on the shortest if Shortest is set.
void SpansButtons::Step(float) {
  Widget* widget = Get<Widget>();
  if (!widget || !Object().Parent()) return;
  const SceneObject& parent = *Object().Parent();
  float row_length = 0;  // 0: no row of buttons was found yet
  for (std::size_t i = 0; i < parent.ChildCount(); ++i) {
    // All distances are measured in the parent's coordinates.
    const float length = DistanceToFarthestButton(*parent.Child(i), /*parent_place=*/{}, /*start=*/Object().Position.x);
    if (length == 0) continue;  // this sibling shows no row of buttons
    const bool takes_shorter = Shortest && row_length > 0;
    row_length = takes_shorter ? std::min(row_length, length) : std::max(row_length, length);
  }
  widget->SetWidth(row_length > 0 ? row_length + Margin : 0);
}
