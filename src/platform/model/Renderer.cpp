#include "platform/model/Renderer.h"

#include "platform/ui/widgets/Panel.h"

COMPONENT(Renderer)
COMPONENT(Skin)

// If the template sets no picture, uses the one with the object's name from the nearest Skin.
void Renderer::Created() {
  if (MainTexture) return;
  if (const Skin* skin = GetAbove<Skin>()) MainTexture = skin->Find(Object().Name());
}

int Renderer::DrawOrder(const Panel* panel) const { return panel ? panel->DrawOrder() + 1 : RenderQueue; }

Rect Renderer::Bounds() const {
  const Vec2 joint = MainTexture.Joint(), size = MainTexture.Size();
  return {-joint.x, -joint.y, size.x, size.y};
}

Rect Renderer::WorldBounds() const { return Object().WorldPlacement().Around(Bounds()); }

// Combines `paint` with the colour effects of this component: `color`, PlusColor and IsGray.
Paint Renderer::Tint(const Paint& paint, const Color& color) const {
  Paint tinted = Tinted(paint, color);
  tinted.Add = tinted.Add + PlusColor;
  tinted.Grey |= IsGray;
  return tinted;
}

void Renderer::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  canvas.Draw(MainTexture, Bounds(), place, Tint(paint, MainColor));
}

Picture Skin::Find(std::string_view name) const {
  for (const std::string& folder : Folders) {
    const Atlas* atlas = Atlas::Find(folder);
    if (atlas && atlas->Has(name)) return atlas->Get(name);
  }
  return {};
}

bool ReadValue(std::string_view text, Picture& picture) {
  picture = Picture::Load(Trim(text));
  return true;
}
