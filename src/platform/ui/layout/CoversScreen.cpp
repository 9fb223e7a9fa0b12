#include "platform/ui/layout/CoversScreen.h"

#include <algorithm>
#include <cmath>

#include "platform/draw/Screen.h"
#include "platform/ui/widgets/Sprite.h"

COMPONENT(CoversScreen)

// Enlarges the widget until it covers both the width and the height of the screen. Only a sprite may be stretched;
// other pictures keep their proportions.
void CoversScreen::Step(float) {
  Widget* widget = Get<Widget>();
  if (!widget) return;
  const Vec2 screen = Screen::Units();
  Vec2 size = dynamic_cast<Sprite*>(widget) ? screen : widget->NaturalSize();
  if (size.x <= 0 || size.y <= 0) size = screen;
  // A panel that opens is scaled by a tween, and the widget has to cover the screen even then. The lower limit avoids a
  // division by 0.
  const float scale_of_object = std::max(Object().WorldPlacement().Right.Length(), 0.1f);
  const float scale = std::max(screen.x / size.x, screen.y / size.y) / scale_of_object;
  widget->SetSize(std::ceil(size.x * scale) + 1, std::ceil(size.y * scale) + 1);
}
