#include "platform/draw/painters/PixelRows.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

using Four = std::uint32_t __attribute__((vector_size(16)));   // pixels
using Parts = std::uint16_t __attribute__((vector_size(16)));  // two of each pixel, with room to be multiplied

Four Load(const std::uint32_t* pixels) {
  Four four;
  std::memcpy(&four, pixels, sizeof four);
  return four;
}
void Store(Four four, std::uint32_t* pixels) { std::memcpy(pixels, &four, sizeof four); }

Parts BlueAndRed(Four four) { return (Parts)four & 255; }
Parts GreenAndOpacity(Four four) { return (Parts)four >> 8; }
Four Join(Parts blue_and_red, Parts green_and_opacity) { return (Four)(blue_and_red | green_and_opacity << 8); }
Parts Twice(Four values) { return (Parts)(values | values << 16); }

bool IsZero(Four four) {
  using Halves = std::uint64_t __attribute__((vector_size(16)));
  return (((Halves)four)[0] | ((Halves)four)[1]) == 0;
}

// The product of values from 0 to 255, divided by 255 and rounded.
Parts Multiply(Parts a, Parts b) {
  const Parts product = a * b + 128;
  return (product + (product >> 8)) >> 8;
}

// How far places lie behind their pixels, in 128ths.
Parts Ways(Four places) { return Twice(places >> 9 & 127); }
Parts Ways(std::int32_t place) { return Ways(Four{} + static_cast<std::uint32_t>(place)); }

inline Four Between(Four a, Four b, Parts ways) {
  using Signed = std::int16_t __attribute__((vector_size(16)));
  const auto mix = [ways](Parts from, Parts to) { return from + (Parts)((Signed)((to - from) * ways) >> 7); };
  return Join(mix(BlueAndRed(a), BlueAndRed(b)), mix(GreenAndOpacity(a), GreenAndOpacity(b)));
}

// Writes mix(first, second) for every four pixels. The last few are done in a copy.
template <class Mix>
void ForFours(const std::uint32_t* first, const std::uint32_t* second, int count, std::uint32_t* out, Mix mix) {
  int i = 0;
  for (; i + 4 <= count; i += 4) Store(mix(Load(first + i), Load(second + i)), out + i);
  if (i == count) return;
  const int next = std::min(i + 1, count - 1), last = count - 1;
  const Four rest = mix(Four{first[i], first[next], first[last]}, Four{second[i], second[next], second[last]});
  out[i] = rest[0], out[next] = rest[1], out[last] = rest[2];
}

void MixRows(const std::uint32_t* first, const std::uint32_t* second, int count, Parts ways, std::uint32_t* out) {
  ForFours(first, second, count, out, [ways](Four a, Four b) { return Between(a, b, ways); });
}

// The pixels at four places, and their neighbours to the right.
struct Neighbours {
  Four Left, Right;
};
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

// Writes sample(u, v) for every four places of the span. Behind its end, the last place stands in.
template <class Sample>
void ForPlaces(const PixelSpan& span, std::uint32_t* out, Sample sample) {
  const auto wide = [](std::int32_t value) { return Four{} + static_cast<std::uint32_t>(value); };
  const Four step_u = wide(span.StepU), step_v = wide(span.StepV), first{0, 1, 2, 3};
  Four u = wide(span.U) + step_u * first, v = wide(span.V) + step_v * first;
  int i = 0;
  for (const int whole = span.Count - 3; i < whole; i += 4, u += step_u * 4, v += step_v * 4) {
    Store(sample(u, v), out + i);
  }
  if (i == span.Count) return;
  const int next = std::min(i + 1, span.Count - 1), last = span.Count - 1;
  const Four rest = sample(Four{u[0], u[next - i], u[last - i], u[0]}, Four{v[0], v[next - i], v[last - i], v[0]});
  out[i] = rest[0], out[next] = rest[1], out[last] = rest[2];
}

void SampleTurned(const Pixels& source, const PixelSpan& span, std::uint32_t* out) {
  const std::uint32_t *top = source.Row(0), *second = source.Row(1);
  const auto width = static_cast<std::uint32_t>(source.Width());
  ForPlaces(span, out, [=](Four u, Four v) {
    const Four at = (v >> 16) * width + (u >> 16);
    const Neighbours upper = Gather(top, at), lower = Gather(second, at);
    return Between(Between(upper.Left, lower.Left, Ways(v)), Between(upper.Right, lower.Right, Ways(v)), Ways(u));
  });
}

// Nearly all pictures stand upright: their two rows are mixed once, and then the neighbours in that row.
void SampleUpright(const Pixels& source, PixelSpan span, std::uint32_t* out) {
  const std::int32_t last = span.U + span.StepU * (span.Count - 1);
  const int left = std::min(span.U, last) >> 16, count = (std::max(span.U, last) >> 16) + 2 - left;
  const std::uint32_t* row = source.Row(span.V >> 16) + left;
  if (!IsZero((Four)Ways(span.V))) {
    thread_local std::vector<std::uint32_t> mixed;
    mixed.resize(std::max(mixed.size(), static_cast<std::size_t>(count)));
    MixRows(row, row + source.Width(), count, Ways(span.V), mixed.data());
    row = mixed.data();
  }
  if (span.StepU == 1 << 16) return MixRows(row, row + 1, span.Count, Ways(span.U), out);
  if (std::equal(row + 1, row + count, row)) {  // a plain colour, as masks and the middles of panels have
    const Four plain = Four{} + *row;
    return ForFours(out, out, span.Count, out, [plain](Four, Four) { return plain; });
  }
  span.U -= left << 16;
  ForPlaces(span, out, [row](Four u, Four) {
    const Neighbours both = Gather(row, u >> 16);
    return Between(both.Left, both.Right, Ways(u));
  });
}

}  // namespace

void SampleRow(const Pixels& source, PixelSpan span, std::uint32_t* out) {
  span.StepV == 0 ? SampleUpright(source, span, out) : SampleTurned(source, span, out);
}

void TintRow(const std::uint32_t* pixels, int count, std::uint32_t color, std::uint32_t* out) {
  const Four factors = Four{} + ((color & 0xFF00FF00) | (color & 255) << 16 | (color >> 16 & 255));
  ForFours(pixels, pixels, count, out, [factors](Four four, Four) {
    return Join(Multiply(BlueAndRed(four), BlueAndRed(factors)),
                Multiply(GreenAndOpacity(four), GreenAndOpacity(factors)));
  });
}

void BlendRow(const std::uint32_t* pixels, int count, bool lights, std::uint32_t* target) {
  if (lights) {
    return ForFours(pixels, target, count, target, [](Four above, Four below) {
      const Parts through = Twice(~above >> 24);
      const auto add = [through](Parts upper, Parts lower) {
        const Parts sum = upper + Multiply(lower, through);
        return (sum | -(sum >> 8)) & 255;
      };
      return Join(add(BlueAndRed(above), BlueAndRed(below)), add(GreenAndOpacity(above), GreenAndOpacity(below)));
    });
  }
  ForFours(pixels, target, count, target, [](Four above, Four below) {
    if (IsZero(above)) return below;
    if (IsZero(~above >> 24)) return above;
    const Parts through = Twice(~above >> 24);
    return above + Join(Multiply(BlueAndRed(below), through), Multiply(GreenAndOpacity(below), through));
  });
}
