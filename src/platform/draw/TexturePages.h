#pragma once

#include <memory>

#include "platform/draw/painters/Painter.h"

// A part of a texture. Its sides are fractions of the texture's width and height, from 0 to 1.
struct Region {
  std::shared_ptr<Texture> Source;
  float Left = 0, Top = 0, Right = 0, Bottom = 0;
};

// Pages are large textures on which pictures and letters lie side by side. Drawing from a single texture is faster.
namespace TexturePages {

// Drops all texture pages, and lets `painter` make the new ones. If `painter` is null, a painter that needs no window
// makes them.
void Use(Painter* painter);
Painter& CurrentPainter();

// Reserved room on a texture for some pixels, with a border of one pixel around them.
struct Spot {
  int X = 0, Y = 0;  // the upper left corner of the border
  Region Inside;     // without the border
};
Spot Reserve(int width, int height);
// Adds a border of one pixel that repeats the edges. Otherwise the neighbours on the texture would shine through.
Pixels WithBorder(const Pixels& pixels);

// Copies a small image, such as a glyph, to one of the shared textures (pages).
Region Add(const Pixels& pixels);
const Region& White();  // a single white pixel, for plain colours

// Drops all pages. A stored Region is only valid as long as Generation returns the same number.
void Forget();
unsigned Generation();
void ForgetIfFull();  // drops all pages if there are too many; to be called between two frames

}  // namespace TexturePages
