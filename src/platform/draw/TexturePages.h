#pragma once

#include <memory>

#include "platform/draw/painters/Painter.h"

// Where the pixels of a picture or a letter lie, as parts of the texture from 0 to 1.
struct Region {
  std::shared_ptr<Texture> Source;
  float Left = 0, Top = 0, Right = 0, Bottom = 0;
};

// The pages on which pictures and letters lie side by side, so that they can be drawn together.
namespace TexturePages {

void Use(Painter* painter);  // null: one without a window; forgets all pages
Painter& CurrentPainter();

// Room for pixels and the rim around them.
struct Spot {
  int X = 0, Y = 0;
  Region Inside;
};
Spot Reserve(int width, int height);
// The pixels with their own edges repeated around them, so that nothing shines in from their neighbours.
Pixels WithRim(const Pixels& pixels);

Region Add(const Pixels& pixels);
const Region& White();

// Drops all pages. Whoever keeps a region compares this number, and adds its pixels again when it has changed.
void Forget();
unsigned Life();
void ForgetIfFull();  // between two frames

}  // namespace TexturePages
