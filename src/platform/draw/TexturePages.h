#pragma once

#include <memory>

#include "platform/draw/painters/Painter.h"

// A part of a texture. Its sides are fractions of the texture's width and height, from 0 to 1.
struct Region {
  std::shared_ptr<Texture> Source;
  float Left = 0, Top = 0, Right = 0, Bottom = 0;
};

// Pages are large textures on which pictures and letters lie side by side. Pictures that are drawn one after another
// form a single Batch if they are on the same page, which is faster.
namespace TexturePages {

// From now on, textures are made by this painter. If `painter` is null, they are made by a painter that needs no
// window. Drops all texture pages, because the previous painter has made them.
void Use(Painter* painter);
Painter& CurrentPainter();

// Reserved room on a texture for some pixels, with a border of one pixel around them.
struct Spot {
  int X = 0, Y = 0;  // the upper left corner of the border
  Region Inside;     // without the border
};
Spot Reserve(int width, int height);
// Returns the image with a border of one pixel that repeats the colours of its edges. Without this border, the images
// beside it on the same texture would shine through at its edges.
Pixels WithBorder(const Pixels& pixels);

// Writes a letter, or another small image, to a page. Each page has a part for letters and a part for pictures. If the
// parts for letters are full on all pages, the letter gets a place among the pictures.
Region Add(const Pixels& pixels);
const Region& White();  // a single white pixel, for plain colours

// Drops all pages, and changes the number that Generation returns. Code that has stored a Region must compare that
// number: if it has changed, the Region is no longer valid, and its pixels have to be written to a page again.
void Forget();
unsigned Generation();
void ForgetIfFull();  // drops all pages if there are too many; to be called between two frames

}  // namespace TexturePages
