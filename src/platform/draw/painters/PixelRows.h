#pragma once

#include <cstdint>

#include "platform/draw/Pixels.h"

// What drawing without a GPU does to rows of pixels, several parts at a time.

// Part of a row of a picture: so many pixels from a place on, in steps, all in 65536ths of a pixel.
struct PixelSpan {
  std::int32_t U = 0, V = 0, StepU = 0, StepV = 0;
  int Count = 0;
};

// Each pixel is the mean of the four around its place, weighted by their nearness; all of them must lie in the source.
void SampleRow(const Pixels& source, PixelSpan span, std::uint32_t* out);

// The colour is red, green, blue, opacity from the lowest byte on.
void TintRow(const std::uint32_t* pixels, int count, std::uint32_t color, std::uint32_t* out);

// Lays the pixels over the target. Where a pixel lights up what lies below, the sum may exceed white, and is kept
// there.
void BlendRow(const std::uint32_t* pixels, int count, bool lights, std::uint32_t* target);
