#include <gtest/gtest.h>

#include <algorithm>

#include "platform/draw/SoftwarePainter.h"
#include "tests/platform/draw/Drawing.h"

namespace {

TEST(SoftwarePainter, DrawsAnewOnlyWhatChanged) {
  Drawing drawing;
  drawing.WriteSvg("Disc", "width='50' height='50'", "<circle cx='25' cy='25' r='25' fill='#fa0' fill-opacity='.7'/>");
  const Picture disc = drawing.Load("Disc");
  long area = 0;
  Pixels window(1536, 768);
  SoftwarePainter painter([&](const Pixels& image, std::span<const PixelArea> changed) {
    for (const PixelArea& each : changed) {
      area += (each.Right - each.Left) * (each.Bottom - each.Top);
      for (int y = each.Top; y < each.Bottom; ++y) {
        std::copy(image.Row(y) + each.Left, image.Row(y) + each.Right, window.Row(y) + each.Left);
      }
    }
  });
  const auto show = [&](float x) {
    Canvas canvas;
    canvas.DrawRect({-768, -384, 1536, 768}, {}, {0.2f, 0.5f, 0.6f, 1});
    for (int i = 0; i < 200; ++i) canvas.Draw(disc, {i * 7 - 700.0f, i * 3 - 300.0f, 50, 50}, {});
    canvas.Draw(disc, {x, 0, 50, 50}, {});
    area = 0;
    PixelOrders::Deliver();
    painter.Show(canvas.Quads(), false);
    const Pixels whole = painter.Capture(canvas.Quads());
    for (int y = 0; y < 768; ++y)
      ASSERT_TRUE(std::equal(whole.Row(y), whole.Row(y) + 1536, window.Row(y))) << x << " " << y;
  };
  show(-400.3f);
  EXPECT_EQ(area, 1536 * 768);
  show(-400.3f);
  EXPECT_EQ(area, 0);
  show(-390);
  EXPECT_GT(area, 0);
  EXPECT_LT(area, 150 * 150);
}

}  // namespace
