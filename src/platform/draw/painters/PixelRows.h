#pragma once

#include <cstdint>

#include "platform/draw/Pixels.h"

// The inner loops of SoftwarePainter. Each works on a row of pixels, four at a time with SIMD instructions.

// Says where in a picture the colours for a row of screen pixels come from.
struct PixelSpan {
  std::int32_t U = 0, V = 0;          // the first point, in 1/65536 pixel of the picture
  std::int32_t StepU = 0, StepV = 0;  // how far U and V move from each pixel to the next
  int Count = 0;
};

// Writes the pixels of the span to `out`. They are interpolated, so the span must end before the last column and the
// last row of `source`.
void SampleRow(const Pixels& source, PixelSpan span, std::uint32_t* out);

// Multiplies the pixels by `color`, which has the format 0xAABBGGRR, and writes the results to `out`.
void TintRow(const std::uint32_t* pixels, int count, std::uint32_t color, std::uint32_t* out);

// Draws the pixels over the target. If a colour channel of the result may exceed 255, set `can_exceed_white`:
// BlendRow then clamps it.
void BlendRow(const std::uint32_t* pixels, int count, bool can_exceed_white, std::uint32_t* target);
