/*
 * By default, drawables take their panel's place in the drawing order, and stay off stages that
 * are for touches.
 */
#include "platform/ui/Drawable.h"

#include "platform/ui/Stage.h"
#include "platform/ui/widgets/Panel.h"

int Drawable::DrawOrder(const Panel* panel) const { return panel ? panel->DrawOrder() : FirstDrawOrder; }

void Drawable::AddToStage(Stage& stage) {
  if (!stage.IsForTouches()) stage.Add(*this);
}

Paint Tinted(Paint paint, const Color& color) {
  Color& mixed = paint.Multiply;
  // Alpha multiplies too, so 0.5 tinted by 0.5 gives 0.25.
  mixed = {mixed.r * color.r, mixed.g * color.g, mixed.b * color.b, mixed.a * color.a};
  return paint;
}
