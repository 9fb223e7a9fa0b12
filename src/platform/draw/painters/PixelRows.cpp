#include "platform/draw/painters/PixelRows.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

// Four numbers that are processed together, by the same instructions.
using FourNumbers = std::uint32_t __attribute__((vector_size(16)));
using FourPixels = FourNumbers;  // each is 0xAARRGGBB
// Two colour channels of four pixels. Each value has 16 bits, so that the product of two 8-bit values fits.
using Channels = std::uint16_t __attribute__((vector_size(16)));

FourPixels Load(const std::uint32_t* pixels) {
  FourPixels four;
  std::memcpy(&four, pixels, sizeof four);
  return four;
}
void Store(FourPixels four, std::uint32_t* pixels) { std::memcpy(pixels, &four, sizeof four); }

Channels BlueAndRed(FourPixels four) { return (Channels)four & 255; }
Channels GreenAndOpacity(FourPixels four) { return (Channels)four >> 8; }
FourPixels Join(Channels blue_and_red, Channels green_and_opacity) {
  return (FourPixels)(blue_and_red | green_and_opacity << 8);
}
// Copies the lower 16 bits of each number into its upper 16, so that one multiplication scales two colour channels.
Channels ForBothChannels(FourNumbers values) { return (Channels)(values | values << 16); }

// Whether all four numbers are 0.
bool IsZero(FourNumbers four) {
  using Halves = std::uint64_t __attribute__((vector_size(16)));
  return (((Halves)four)[0] | ((Halves)four)[1]) == 0;
}
bool IsZero(Channels channels) { return IsZero((FourNumbers)channels); }

// a * b / 255 rounded, for values from 0 to 255.
Channels Multiply(Channels a, Channels b) {
  const Channels product = a * b + 128;
  return (product + (product >> 8)) >> 8;
}

// Places in a picture are fixed-point numbers with 16 fractional bits.
constexpr std::int32_t OnePixel = 1 << 16;
std::int32_t WholePixels(std::int32_t place) { return place >> 16; }
FourNumbers WholePixels(FourNumbers places) { return places >> 16; }

// Converts the fractional part of each fixed-point number to a weight for Mix, from 0 to 127.
Channels Weights(FourNumbers places) { return ForBothChannels(places >> 9 & 127); }
Channels Weights(std::int32_t place) { return Weights(FourNumbers{} + static_cast<std::uint32_t>(place)); }

// Mixes each pixel of `a` with the pixel of `b` at the same index. The weights are in 128ths: 0 gives the pixel of `a`,
// 64 the mean of both.
inline FourPixels Mix(FourPixels a, FourPixels b, Channels weights_of_b) {
  using Signed = std::int16_t __attribute__((vector_size(16)));
  const auto mix = [weights_of_b](Channels from, Channels to) {
    return from + (Channels)((Signed)((to - from) * weights_of_b) >> 7);
  };
  return Join(mix(BlueAndRed(a), BlueAndRed(b)), mix(GreenAndOpacity(a), GreenAndOpacity(b)));
}

// Calls combine(first, second) with four pixels of each row at a time, and writes the results to `out`.
template <class Combine>
void CombineRows(const std::uint32_t* first, const std::uint32_t* second, int count, std::uint32_t* out,
                 Combine combine) {
  int i = 0;
  for (; i + 4 <= count; i += 4) Store(combine(Load(first + i), Load(second + i)), out + i);
  if (i == count) return;
  // One to three pixels are left: i, `next` and `last`. If there are fewer than three, some of these indices are equal.
  const int next = std::min(i + 1, count - 1), last = count - 1;
  const FourPixels rest =
      combine(FourPixels{first[i], first[next], first[last]}, FourPixels{second[i], second[next], second[last]});
  out[i] = rest[0], out[next] = rest[1], out[last] = rest[2];
}

// Mixes each pixel of the first row with the pixel of the second row at the same index.
void MixRows(const std::uint32_t* first, const std::uint32_t* second, int count, Channels weights_of_second,
             std::uint32_t* out) {
  CombineRows(first, second, count, out, [=](FourPixels a, FourPixels b) { return Mix(a, b, weights_of_second); });
}

// Fills the row with a single colour.
void FillRow(std::uint32_t color, int count, std::uint32_t* out) {
  const FourPixels four = FourPixels{} + color;
  CombineRows(out, out, count, out, [four](FourPixels, FourPixels) { return four; });
}

// Four pixels, and the neighbour to the right of each.
struct HorizontalPairs {
  FourPixels Left, Right;
};
// Loads the pixels at four indices, and the right neighbour of each.
inline HorizontalPairs LoadHorizontalPairs(const std::uint32_t* pixels, FourNumbers indices) {
  // Returns four pixels: those at the two indices, each followed by its right neighbour.
  const auto load_two_pairs = [pixels](std::uint32_t first_index, std::uint32_t second_index) {
    using Pairs = std::uint64_t __attribute__((vector_size(16)));
    std::uint64_t first, second;
    std::memcpy(&first, pixels + first_index, sizeof first);
    std::memcpy(&second, pixels + second_index, sizeof second);
    return (FourPixels)Pairs{first, second};
  };
  const FourPixels a = load_two_pairs(indices[0], indices[1]), b = load_two_pairs(indices[2], indices[3]);
  // In `a` and `b`, pixels and their right neighbours alternate. This separates the pixels from the neighbours.
  return {__builtin_shufflevector(a, b, 0, 2, 4, 6), __builtin_shufflevector(a, b, 1, 3, 5, 7)};
}

// Calculates the pixels of a span. sample(u, v) returns the colours of four points in the source picture; `u` and `v`
// hold four coordinates each.
void SampleSpan(const PixelSpan& span, std::uint32_t* out, auto sample) {
  const auto four_times = [](std::int32_t value) { return FourNumbers{} + static_cast<std::uint32_t>(value); };
  const FourNumbers step_u = four_times(span.StepU), step_v = four_times(span.StepV), indices{0, 1, 2, 3};
  // The points in the source picture from which the pixels i to i + 3 are taken.
  FourNumbers u = four_times(span.U) + step_u * indices, v = four_times(span.V) + step_v * indices;
  int i = 0;
  for (; i + 4 <= span.Count; i += 4) {
    Store(sample(u, v), out + i);
    u += step_u * 4;
    v += step_v * 4;
  }
  if (i == span.Count) return;
  // One to three pixels are left: i, `next` and `last`. If there are fewer than three, some of these indices are equal.
  // `sample` needs four points, so the fourth is the first again.
  const int next = std::min(i + 1, span.Count - 1), last = span.Count - 1;
  const FourPixels rest =
      sample(FourNumbers{u[0], u[next - i], u[last - i], u[0]}, FourNumbers{v[0], v[next - i], v[last - i], v[0]});
  out[i] = rest[0], out[next] = rest[1], out[last] = rest[2];
}

// Calculates a row of screen pixels from a rotated picture. Each screen pixel is a mixture of four pixels of the
// picture.
void SampleTurned(const Pixels& source, const PixelSpan& span, std::uint32_t* out) {
  const std::uint32_t *pixels = source.Row(0), *pixels_below = source.Row(1);  // pixels_below[i] is below pixels[i]
  const auto width = static_cast<std::uint32_t>(source.Width());
  SampleSpan(span, out, [=](FourNumbers u, FourNumbers v) {
    // For each of the four points (u, v), the index of the source pixel to its upper left.
    const FourNumbers indices = WholePixels(v) * width + WholePixels(u);
    const HorizontalPairs upper = LoadHorizontalPairs(pixels, indices);
    const HorizontalPairs lower = LoadHorizontalPairs(pixels_below, indices);
    const FourPixels left = Mix(upper.Left, lower.Left, Weights(v));
    const FourPixels right = Mix(upper.Right, lower.Right, Weights(v));
    return Mix(left, right, Weights(u));
  });
}

// Stretches or shrinks `row`, which has `count` pixels, to its width on the screen.
void StretchRow(const std::uint32_t* row, int count, const PixelSpan& span, std::uint32_t* out) {
  // If the picture is neither stretched nor shrunk horizontally, each pixel is mixed with the next by the same weight.
  const bool has_natural_width = span.StepU == OnePixel;
  if (has_natural_width) return MixRows(row, row + 1, span.Count, Weights(span.U), out);
  const bool is_plain_colour = std::equal(row + 1, row + count, row);
  if (is_plain_colour) return FillRow(*row, span.Count, out);
  SampleSpan(span, out, [row](FourNumbers u, FourNumbers) {
    const HorizontalPairs both = LoadHorizontalPairs(row, WholePixels(u));
    return Mix(both.Left, both.Right, Weights(u));
  });
}

// Calculates a row of pixels on the screen from a picture that is not rotated. This is mostly faster than SampleTurned.
// span.U and span.V are the place of the first pixel in the source, in 1/65536 pixel.
void SampleUpright(const Pixels& source, PixelSpan span, std::uint32_t* out) {
  const std::int32_t last_u = span.U + span.StepU * (span.Count - 1);
  // The first and the last column of the source that are needed. Each pixel is mixed with its right neighbour, so one
  // more column is needed on the right.
  const int left = WholePixels(std::min(span.U, last_u)), right = WholePixels(std::max(span.U, last_u)) + 1;
  const int count = right + 1 - left;
  const std::uint32_t* row = source.Row(WholePixels(span.V)) + left;
  const bool is_between_rows = !IsZero(Weights(span.V));  // otherwise only the upper row counts
  if (is_between_rows) {
    thread_local std::vector<std::uint32_t> mixed;
    mixed.resize(std::max(mixed.size(), static_cast<std::size_t>(count)));
    MixRows(row, row + source.Width(), count, Weights(span.V), mixed.data());
    row = mixed.data();
  }
  span.U -= left * OnePixel;  // U now counts from the start of `row`
  StretchRow(row, count, span, out);
}

// Returns 255 minus the opacity of each pixel.
inline Channels TransparencyOf(FourPixels pixels) { return ForBothChannels(~pixels >> 24); }

// Draws four pixels over four others. If a colour channel of the result could exceed 255, use BlendClamped.
inline FourPixels Blend(FourPixels above, FourPixels below) {
  if (IsZero(above)) return below;  // all four are transparent
  const Channels transparency = TransparencyOf(above);
  if (IsZero(transparency)) return above;  // all four are opaque
  return above + Join(Multiply(BlueAndRed(below), transparency), Multiply(GreenAndOpacity(below), transparency));
}

// Draws four pixels over four others, like Blend, but clamps colour channels that would exceed 255.
inline FourPixels BlendClamped(FourPixels above, FourPixels below) {
  const auto add = [transparency = TransparencyOf(above)](Channels upper, Channels lower) {
    const Channels sum = upper + Multiply(lower, transparency);
    const Channels all_bits_if_too_large = -(sum >> 8);
    return (sum | all_bits_if_too_large) & 255;
  };
  return Join(add(BlueAndRed(above), BlueAndRed(below)), add(GreenAndOpacity(above), GreenAndOpacity(below)));
}

}  // namespace

void SampleRow(const Pixels& source, PixelSpan span, std::uint32_t* out) {
  span.StepV == 0 ? SampleUpright(source, span, out) : SampleTurned(source, span, out);
}

void TintRow(const std::uint32_t* pixels, int count, std::uint32_t color, std::uint32_t* out) {
  // Swaps red and blue, because `color` is 0xAABBGGRR, but the pixels are 0xAARRGGBB.
  const FourPixels factors = FourPixels{} + ((color & 0xFF00FF00) | (color & 255) << 16 | (color >> 16 & 255));
  CombineRows(pixels, pixels, count, out, [factors](FourPixels four, FourPixels) {
    return Join(Multiply(BlueAndRed(four), BlueAndRed(factors)),
                Multiply(GreenAndOpacity(four), GreenAndOpacity(factors)));
  });
}

void BlendRow(const std::uint32_t* pixels, int count, bool can_exceed_white, std::uint32_t* target) {
  if (can_exceed_white) {
    CombineRows(pixels, target, count, target,
                [](FourPixels above, FourPixels below) { return BlendClamped(above, below); });
  } else {
    CombineRows(pixels, target, count, target, [](FourPixels above, FourPixels below) { return Blend(above, below); });
  }
}
