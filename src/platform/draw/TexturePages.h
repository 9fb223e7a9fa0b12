#pragma once

#include <memory>

#include "platform/draw/painters/Painter.h"

// A part of a texture. Its sides are fractions of the texture's width and height, from 0 to 1.
struct Region {
  std::shared_ptr<Texture> Source;
  float Left = 0, Top = 0, Right = 0, Bottom = 0;
};

// Large textures on which pictures and letters lie side by side. Successive pictures form a single Batch if they are on
// the same page.
namespace TexturePages {

// From now on, textures are made by this painter. If `painter` is null, they are made by a painter that needs no
// window. Drops all pages.
void Use(Painter* painter);
Painter& CurrentPainter();

// Reserved room on a texture for some pixels, with a border of one pixel around them.
struct Spot {
  int X = 0, Y = 0;  // the upper left corner of the border
  Region Inside;     // without the border
};
Spot Reserve(int width, int height);
// The pixels with a border that repeats their edges. Without it, neighbours on the page would shine through at the
// edges.
Pixels WithBorder(const Pixels& pixels);

Region Add(const Pixels& pixels);  // writes the pixels to a page, in the part for letters if that has room
const Region& White();             // a single white pixel, for plain colours

// Drops all pages. Generation() changes then: whoever has a Region has to add the pixels again.
void Forget();
unsigned Generation();
void ForgetIfFull();  // drops all pages if there are too many; to be called between two frames

}  // namespace TexturePages
