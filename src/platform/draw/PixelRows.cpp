/*
 * Samples, tints and blends single rows of pixels on the CPU, two pixels to a vector. Load widens
 * their bytes to 16 bits, the helpers calculate in that room, and Store narrows the results again.
 * The row functions share no state, so a sampled row can be tinted in place and then blended over
 * a target.
 */
#include "platform/draw/PixelRows.h"

#include <cstring>

namespace {

// The parts of two pixels, each with room to be multiplied.
using Parts = std::uint16_t __attribute__((vector_size(16)));

Parts Load(const std::uint32_t* pixels) {
  using Pairs = std::uint64_t __attribute__((vector_size(16)));
  using Bytes = std::uint8_t __attribute__((vector_size(16)));
  std::uint64_t pair;
  std::memcpy(&pair, pixels, sizeof pair);
  // The same as a conversion, in one instruction instead of four.
  return (Parts)__builtin_shuffle((Bytes)Pairs{pair, 0}, Bytes{},
                                  Bytes{0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23});
}
void Store(Parts parts, std::uint32_t* pixels) {
  using Bytes = std::uint8_t __attribute__((vector_size(8)));
  // Keeps only the low 8 bits of each part, so values above 255 must be limited before.
  const Bytes bytes = __builtin_convertvector(parts, Bytes);
  std::memcpy(pixels, &bytes, sizeof bytes);
}

Parts All(std::uint16_t value) { return Parts{} + value; }

// The product of values from 0 to 255, divided by 255 and rounded.
Parts Multiply(Parts a, Parts b) {
  // The largest case still fits into 16 bits: 255 * 255 + 128 = 65153, plus 254 is 65407, and the
  // shift gives 255.
  const Parts product = a * b + 128;
  return (product + (product >> 8)) >> 8;
}

// From a to b by so many 128ths of the way.
Parts Between(Parts a, Parts b, std::uint16_t way) {
  using Signed = std::int16_t __attribute__((vector_size(16)));
  // A negative difference needs the signed shift: from 200 to 100 with way 64, -6400 >> 7 is -50,
  // which gives 150.
  return a + (Parts)((Signed)((b - a) * All(way)) >> 7);
}

Parts Opacities(Parts parts) { return __builtin_shuffle(parts, Parts{3, 3, 3, 3, 7, 7, 7, 7}); }

// Calls change(at) for every two pixels; an odd last one is done in a copy.
template <class Change>
void ForPairs(const std::uint32_t* pixels, int count, std::uint32_t* target, Change change) {
  int i = 0;
  for (; i + 1 < count; i += 2) change(pixels + i, target + i);
  if (i == count) return;
  const std::uint32_t last[2] = {pixels[i], 0};
  std::uint32_t below[2] = {target[i], 0};
  change(last, below);
  target[i] = below[0];
}

}  // namespace

void SampleRow(const Pixels& source, PixelSpan span, std::uint32_t* out) {
  const int width = source.Width();
  for (int i = 0; i < span.Count; ++i, span.U += span.StepU, span.V += span.StepV) {
    // Each sample reads 2 by 2 pixels, even where a weight is 0, so the span must stay one pixel
    // away from the right and lower edges.
    const std::uint32_t* upper = source.Row(span.V >> 16) + (span.U >> 16);
    const auto part = [](std::int32_t place) { return static_cast<std::uint16_t>(place >> 9 & 127); };
    const Parts rows = Between(Load(upper), Load(upper + width), part(span.V));
    std::uint32_t pair[2];
    // The shuffle swaps both pixels; only the first result, mixed from left to right, is used.
    Store(Between(rows, __builtin_shuffle(rows, Parts{4, 5, 6, 7, 0, 1, 2, 3}), part(span.U)), pair);
    out[i] = pair[0];
  }
}

void TintRow(std::uint32_t* pixels, int count, std::uint32_t color) {
  const auto part = [&](int shift) { return static_cast<std::uint16_t>(color >> shift & 255); };
  const std::uint16_t red = part(0), green = part(8), blue = part(16), opacity = part(24);
  // The lowest byte is red in the colour but blue in the pixels.
  const Parts factor{blue, green, red, opacity, blue, green, red, opacity};
  ForPairs(pixels, count, pixels,
           [&](const std::uint32_t* from, std::uint32_t* to) { Store(Multiply(Load(from), factor), to); });
}

void BlendRow(const std::uint32_t* pixels, int count, bool lights, std::uint32_t* target) {
  if (lights) {
    return ForPairs(pixels, count, target, [](const std::uint32_t* from, std::uint32_t* to) {
      // Colours may exceed their opacity here, so the sum can pass 255.
      const Parts parts = Load(from), sum = parts + Multiply(Load(to), 255 - Opacities(parts));
      Store(sum > 255 ? All(255) : sum, to);
    });
  }
  ForPairs(pixels, count, target, [](const std::uint32_t* from, std::uint32_t* to) {
    if ((from[0] | from[1]) == 0) return;
    if ((from[0] & from[1]) >= 0xFF000000) {
      std::memcpy(to, from, 8);
      return;
    }
    // Needs no limit as long as premultiplied colours do not exceed their opacity.
    const Parts parts = Load(from);
    Store(parts + Multiply(Load(to), 255 - Opacities(parts)), to);
  });
}
