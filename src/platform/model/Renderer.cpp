#include "platform/model/Renderer.h"

#include <algorithm>

#include "platform/draw/Canvas.h"

COMPONENT(Renderer)
COMPONENT(Skin)

void Renderer::Created() {
  if (MainTexture) return;
  if (const Skin* skin = GetAbove<Skin>()) MainTexture = skin->Find(Object().Name());
}

Rect Renderer::Bounds() const {
  const Placement place = Object().WorldPlacement();
  const Vec2 low = MainTexture.Joint() * -1, high = low + MainTexture.Size();
  const Vec2 corners[] = {place(low), place({high.x, low.y}), place(high), place({low.x, high.y})};
  const auto [left, right] = std::ranges::minmax(corners, {}, &Vec2::x);
  const auto [bottom, top] = std::ranges::minmax(corners, {}, &Vec2::y);
  return {left.x, bottom.y, right.x - left.x, top.y - bottom.y};
}

void Renderer::Draw(Canvas& canvas) const {
  if (!MainTexture) return;
  const Vec2 corner = MainTexture.Joint() * -1, size = MainTexture.Size();
  canvas.Draw(MainTexture, {corner.x, corner.y, size.x, size.y}, Object().WorldPlacement(),
              {.Grey = IsGray, .Multiply = MainColor, .Add = PlusColor});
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
