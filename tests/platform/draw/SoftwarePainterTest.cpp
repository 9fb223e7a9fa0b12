#include <gtest/gtest.h>

#include <algorithm>
#include <array>

#include "platform/draw/painters/PixelRows.h"
#include "platform/draw/painters/SoftwarePainter.h"
#include "tests/platform/draw/Drawing.h"

namespace {

// `window` is what a player would see: it only gets the areas that the painter reports as changed.
TEST(SoftwarePainter, UpdatesOnlyTheTilesThatHaveChanged) {
  Drawing drawing;
  drawing.WriteSvg("Disc", "width='50' height='50'", "<circle cx='25' cy='25' r='25' fill='#fa0' fill-opacity='.7'/>");
  const Picture disc = drawing.Load("Disc");
  long updated_pixels = 0;
  Pixels window(1536, 768);
  SoftwarePainter painter([&](const Pixels& image, std::span<const PixelArea> changed) {
    for (const PixelArea& each : changed) {
      updated_pixels += (each.Right - each.Left) * (each.Bottom - each.Top);
      for (int y = each.Top; y < each.Bottom; ++y) {
        std::copy(image.Row(y) + each.Left, image.Row(y) + each.Right, window.Row(y) + each.Left);
      }
    }
  });
  // Draws 200 discs, and one more at x. The painter updates only the changed parts of the window. Afterwards, the
  // window must look exactly like a picture that was painted as a whole.
  const auto show = [&](float x) {
    Canvas canvas;
    canvas.DrawRect({-768, -384, 1536, 768}, {}, {0.2f, 0.5f, 0.6f, 1});
    for (int i = 0; i < 200; ++i) {  // each disc in another colour, and every second one rotated
      const Placement place{{i * 7 - 700.0f, i * 3 - 300.0f}, {0.8f, i % 2 * 0.6f}, {i % 2 * -0.6f, 0.8f}};
      canvas.Draw(disc, {0, 0, 50, 50}, place, {.Multiply = {i / 200.0f, 1, 1 - i / 200.0f, 0.8f}});
    }
    canvas.Draw(disc, {x, 0, 50, 50}, {});
    updated_pixels = 0;
    PixelJobs::Deliver();
    painter.Show(canvas.Quads());
    const Pixels whole = painter.Capture(canvas.Quads());
    for (int y = 0; y < 768; ++y)
      ASSERT_TRUE(std::equal(whole.Row(y), whole.Row(y) + 1536, window.Row(y))) << x << " " << y;
  };
  show(-400.3f);
  EXPECT_EQ(updated_pixels, 1536 * 768);
  show(-400.3f);
  EXPECT_EQ(updated_pixels, 0);
  show(-390);
  EXPECT_GT(updated_pixels, 0);
  EXPECT_LT(updated_pixels, 150 * 150);
}

// SampleRow calculates a row of pixels on the screen from a picture, four pixels at a time. It has separate code for
// pictures that are rotated or stretched, and for rows of a single colour. The test compares each pixel with the result
// of `expected`, which calculates one pixel in a simple way.
TEST(SoftwarePainter, SamplesRowsOfAnyLengthAndDirection) {
  Pixels source(40, 40);
  for (int y = 0; y < 40; ++y) {
    for (int x = 0; x < 40; ++x) source.Row(y)[x] = y >= 30 ? 0x80402010 : std::uint32_t(x + y * 40 + 1) * 2654435761u;
  }
  // Computes one colour channel, which begins at bit `shift`.
  const auto expected = [&source](int u, int v, int shift) {
    const auto channel = [&](int right, int down) {
      return static_cast<float>(source.Row((v >> 16) + down)[(u >> 16) + right] >> shift & 255);
    };
    const float to_right = static_cast<float>(u >> 9 & 127) / 128, to_below = static_cast<float>(v >> 9 & 127) / 128;
    return Lerp(Lerp(channel(0, 0), channel(0, 1), to_below), Lerp(channel(1, 0), channel(1, 1), to_below), to_right);
  };
  constexpr int One = 1 << 16;
  const PixelSpan spans[] = {{One * 5 / 2, One * 3, One, 0},          {One * 7 / 3, One * 9 / 4, One * 5 / 3, 0},
                             {One * 30, One / 3, -One * 2 / 3, 0},    {One, One * 65 / 2, One / 5, 0},
                             {One * 20, One * 20, -One / 2, One / 3}, {One * 9 / 2, One * 20, 0, -One}};
  for (PixelSpan span : spans) {
    for (span.Count = 1; span.Count < 12; ++span.Count) {
      std::array<std::uint32_t, 12> row{};
      SampleRow(source, span, row.data());
      EXPECT_EQ(row[span.Count], 0u);
      for (int i = 0; i < span.Count; ++i) {
        for (int shift : {0, 8, 16, 24}) {
          ASSERT_NEAR(row[i] >> shift & 255, expected(span.U + i * span.StepU, span.V + i * span.StepV, shift), 2)
              << "step " << span.StepU << ", pixel " << i << " of " << span.Count;
        }
      }
    }
  }
}

}  // namespace
