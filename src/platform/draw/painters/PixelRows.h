#pragma once

#include <cstdint>

#include "platform/draw/Pixels.h"

// The inner loops of SoftwarePainter. Each works on a row of pixels, four at a time with SIMD instructions.

// The points in a picture from which a row of pixels on the screen is taken.
struct PixelSpan {
  std::int32_t U = 0, V = 0;          // the first point, in 1/65536 pixel of the picture
  std::int32_t StepU = 0, StepV = 0;  // how far U and V move from each pixel to the next
  int Count = 0;
};

// Fills `out` with the pixels of the span. Each is mixed from the four source pixels around its point, which must all
// lie in the source.
void SampleRow(const Pixels& source, PixelSpan span, std::uint32_t* out);

// Multiplies the pixels by `color`, which has the format 0xAABBGGRR, and writes the results to `out`.
void TintRow(const std::uint32_t* pixels, int count, std::uint32_t color, std::uint32_t* out);

// Draws the pixels over the target. Set `can_exceed_white` if the pixels add light to the target: a colour channel may
// then exceed 255, and has to be clamped.
void BlendRow(const std::uint32_t* pixels, int count, bool can_exceed_white, std::uint32_t* target);
