#include "platform/draw/painters/PixelRows.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

// Four pixels, each 0xAARRGGBB; or four other numbers.
using Four = std::uint32_t __attribute__((vector_size(16)));
// Two of the colour channels of four pixels, each in 16 bits, so that there is room to multiply them.
using Channels = std::uint16_t __attribute__((vector_size(16)));

Four Load(const std::uint32_t* pixels) {
  Four four;
  std::memcpy(&four, pixels, sizeof four);
  return four;
}
void Store(Four four, std::uint32_t* pixels) { std::memcpy(pixels, &four, sizeof four); }

Channels BlueAndRed(Four four) { return (Channels)four & 255; }
Channels GreenAndOpacity(Four four) { return (Channels)four >> 8; }
Four Join(Channels blue_and_red, Channels green_and_opacity) { return (Four)(blue_and_red | green_and_opacity << 8); }
// Repeats the number of each pixel for both of its channels.
Channels ForBothChannels(Four values) { return (Channels)(values | values << 16); }

bool IsZero(Four four) {
  using Halves = std::uint64_t __attribute__((vector_size(16)));
  return (((Halves)four)[0] | ((Halves)four)[1]) == 0;
}

// a * b / 255 rounded, for values from 0 to 255.
Channels Multiply(Channels a, Channels b) {
  const Channels product = a * b + 128;
  return (product + (product >> 8)) >> 8;
}

// Returns the fractional parts of fixed-point coordinates, from 0 to 127. When two neighbouring pixels are mixed, this
// is the weight of the second one.
Channels Weights(Four places) { return ForBothChannels(places >> 9 & 127); }
Channels Weights(std::int32_t place) { return Weights(Four{} + static_cast<std::uint32_t>(place)); }

// Returns the weighted mean of each two pixels. A weight of 0 gives a, and 128 would give b.
inline Four Mix(Four a, Four b, Channels weights_of_b) {
  using Signed = std::int16_t __attribute__((vector_size(16)));
  const auto mix = [weights_of_b](Channels from, Channels to) {
    return from + (Channels)((Signed)((to - from) * weights_of_b) >> 7);
  };
  return Join(mix(BlueAndRed(a), BlueAndRed(b)), mix(GreenAndOpacity(a), GreenAndOpacity(b)));
}

// Writes combine(first, second) for each four pixels of the rows. The last one to three pixels are put into a vector of
// their own, so that it reads and writes nothing behind the ends of the rows.
template <class Combine>
void ForFours(const std::uint32_t* first, const std::uint32_t* second, int count, std::uint32_t* out, Combine combine) {
  int i = 0;
  for (; i + 4 <= count; i += 4) Store(combine(Load(first + i), Load(second + i)), out + i);
  if (i == count) return;
  const int next = std::min(i + 1, count - 1), last = count - 1;
  const Four rest = combine(Four{first[i], first[next], first[last]}, Four{second[i], second[next], second[last]});
  out[i] = rest[0], out[next] = rest[1], out[last] = rest[2];
}

void MixRows(const std::uint32_t* first, const std::uint32_t* second, int count, Channels weights_of_second,
             std::uint32_t* out) {
  ForFours(first, second, count, out, [=](Four a, Four b) { return Mix(a, b, weights_of_second); });
}

// Four pixels, and the neighbour to the right of each.
struct Neighbours {
  Four Left, Right;
};
// Loads the pixels at the indices `at`. Each is loaded together with its neighbour, as 64 bits.
inline Neighbours Gather(const std::uint32_t* pixels, Four at) {
  const auto two_pairs = [pixels](std::uint32_t first, std::uint32_t second) {
    using Pairs = std::uint64_t __attribute__((vector_size(16)));
    std::uint64_t a, b;
    std::memcpy(&a, pixels + first, sizeof a);
    std::memcpy(&b, pixels + second, sizeof b);
    return (Four)Pairs{a, b};
  };
  const Four low = two_pairs(at[0], at[1]), high = two_pairs(at[2], at[3]);
  return {__builtin_shufflevector(low, high, 0, 2, 4, 6), __builtin_shufflevector(low, high, 1, 3, 5, 7)};
}

// Writes sample(u, v) for each four places of the span. If fewer are left at the end, some of them are repeated.
template <class Sample>
void ForPlaces(const PixelSpan& span, std::uint32_t* out, Sample sample) {
  const auto four_times = [](std::int32_t value) { return Four{} + static_cast<std::uint32_t>(value); };
  const Four step_u = four_times(span.StepU), step_v = four_times(span.StepV), first{0, 1, 2, 3};
  Four u = four_times(span.U) + step_u * first, v = four_times(span.V) + step_v * first;
  int i = 0;
  for (const int whole = span.Count - 3; i < whole; i += 4, u += step_u * 4, v += step_v * 4) {
    Store(sample(u, v), out + i);
  }
  if (i == span.Count) return;
  const int next = std::min(i + 1, span.Count - 1), last = span.Count - 1;
  const Four rest = sample(Four{u[0], u[next - i], u[last - i], u[0]}, Four{v[0], v[next - i], v[last - i], v[0]});
  out[i] = rest[0], out[next] = rest[1], out[last] = rest[2];
}

// Takes a row of pixels from a picture that is rotated on the screen. Each is mixed from the four pixels around its
// place.
void SampleTurned(const Pixels& source, const PixelSpan& span, std::uint32_t* out) {
  const std::uint32_t *top = source.Row(0), *second = source.Row(1);
  const auto width = static_cast<std::uint32_t>(source.Width());
  ForPlaces(span, out, [=](Four u, Four v) {
    const Four at = (v >> 16) * width + (u >> 16);
    const Neighbours upper = Gather(top, at), lower = Gather(second, at);
    const Four left = Mix(upper.Left, lower.Left, Weights(v)), right = Mix(upper.Right, lower.Right, Weights(v));
    return Mix(left, right, Weights(u));
  });
}

// A faster way for pictures that are not rotated. The whole span lies between the same two rows of the source: so these
// are mixed to a single row first, and then neighbouring pixels of that row.
void SampleUpright(const Pixels& source, PixelSpan span, std::uint32_t* out) {
  const std::int32_t last = span.U + span.StepU * (span.Count - 1);
  const int left = std::min(span.U, last) >> 16, count = (std::max(span.U, last) >> 16) + 2 - left;
  const std::uint32_t* row = source.Row(span.V >> 16) + left;
  const bool is_between_rows = !IsZero((Four)Weights(span.V));
  if (is_between_rows) {
    thread_local std::vector<std::uint32_t> mixed;
    mixed.resize(std::max(mixed.size(), static_cast<std::size_t>(count)));
    MixRows(row, row + source.Width(), count, Weights(span.V), mixed.data());
    row = mixed.data();
  }
  const bool has_natural_width = span.StepU == 1 << 16;
  if (has_natural_width) return MixRows(row, row + 1, span.Count, Weights(span.U), out);
  const bool is_plain_colour = std::equal(row + 1, row + count, row);  // like masks and the middle of panels
  if (is_plain_colour) {
    const Four plain = Four{} + *row;
    return ForFours(out, out, span.Count, out, [plain](Four, Four) { return plain; });
  }
  span.U -= left << 16;
  ForPlaces(span, out, [row](Four u, Four) {
    const Neighbours both = Gather(row, u >> 16);
    return Mix(both.Left, both.Right, Weights(u));
  });
}

}  // namespace

void SampleRow(const Pixels& source, PixelSpan span, std::uint32_t* out) {
  span.StepV == 0 ? SampleUpright(source, span, out) : SampleTurned(source, span, out);
}

void TintRow(const std::uint32_t* pixels, int count, std::uint32_t color, std::uint32_t* out) {
  // Swaps red and blue of the colour, because the pixels are 0xAARRGGBB.
  const Four factors = Four{} + ((color & 0xFF00FF00) | (color & 255) << 16 | (color >> 16 & 255));
  ForFours(pixels, pixels, count, out, [factors](Four four, Four) {
    return Join(Multiply(BlueAndRed(four), BlueAndRed(factors)),
                Multiply(GreenAndOpacity(four), GreenAndOpacity(factors)));
  });
}

// Adds each pixel to the one below, after dimming that by the opacity of the upper one. The colours are premultiplied,
// so the sum can only exceed white if the upper pixel is brighter than its opacity allows.
void BlendRow(const std::uint32_t* pixels, int count, bool can_exceed_white, std::uint32_t* target) {
  if (can_exceed_white) {
    return ForFours(pixels, target, count, target, [](Four above, Four below) {
      const Channels transparency = ForBothChannels(~above >> 24);
      const auto add = [transparency](Channels upper, Channels lower) {
        const Channels sum = upper + Multiply(lower, transparency);
        return (sum | -(sum >> 8)) & 255;  // sums above 255 become 255
      };
      return Join(add(BlueAndRed(above), BlueAndRed(below)), add(GreenAndOpacity(above), GreenAndOpacity(below)));
    });
  }
  ForFours(pixels, target, count, target, [](Four above, Four below) {
    if (IsZero(above)) return below;         // all four are transparent
    if (IsZero(~above >> 24)) return above;  // all four are opaque
    const Channels transparency = ForBothChannels(~above >> 24);
    return above + Join(Multiply(BlueAndRed(below), transparency), Multiply(GreenAndOpacity(below), transparency));
  });
}
