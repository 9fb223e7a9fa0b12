#include "platform/ui/layout/CoversScreen.h"

#include <algorithm>
#include <cmath>

#include "platform/draw/Screen.h"
#include "platform/ui/widgets/Sprite.h"

COMPONENT(CoversScreen)

// Makes the widget so large that it covers both the width and the height of the screen. A sprite is stretched for that;
// other pictures keep their proportions.
void CoversScreen::Step(float) {
  Widget* widget = Get<Widget>();
  if (!widget) return;
  const Vec2 screen = Screen::Units();
  Vec2 shape = dynamic_cast<Sprite*>(widget) ? screen : widget->NaturalSize();
  const bool has_no_shape = shape.x <= 0 || shape.y <= 0;
  if (has_no_shape) shape = screen;
  // A panel that opens is scaled by a tween, and the widget has to cover the screen even then.
  constexpr float LowestScale = 0.1f;  // avoids a division by 0
  const float scale_of_object = std::max(Object().WorldPlacement().Right.Length(), LowestScale);
  const float factor = std::max(screen.x / shape.x, screen.y / shape.y) / scale_of_object;
  constexpr float Surplus = 1;  // makes the widget a little larger than the screen
  widget->SetSize(std::ceil(shape.x * factor) + Surplus, std::ceil(shape.y * factor) + Surplus);
}
