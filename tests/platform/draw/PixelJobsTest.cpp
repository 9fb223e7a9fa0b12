#include <gtest/gtest.h>

#include <cmath>
#include <future>

#include "platform/draw/PixelJobs.h"
#include "tests/platform/draw/Drawing.h"

namespace {

TEST(PixelJobs, ALateJobDoesNotHoldUpTheFrameAndLaterHasItDrawnAgain) {
  // The first frame with new texture pages waits until all jobs are finished. This call stands for that frame, because
  // the test is about later frames: they wait at most a few milliseconds for a job.
  PixelJobs::DeliverForFrame();
  std::promise<void> go_on;
  const std::future<void> may_go_on = go_on.get_future();
  const Region region = PixelJobs::Add(4, 4, [&may_go_on] { return may_go_on.wait(), Pixels(4, 4); }).Where;
  const std::uint32_t version = region.Source->Version();
  PixelJobs::DeliverForFrame();
  EXPECT_EQ(region.Source->Version(), version);

  go_on.set_value();
  PixelJobs::Deliver();
  EXPECT_NE(region.Source->Version(), version);
  TexturePages::Forget();
}

TEST(PixelJobs, AJobIsNotRunIfItsPageIsForgottenBefore) {
  bool was_made = false;
  PixelJobs::Add(4, 4, [&was_made] { return was_made = true, Pixels(4, 4); });
  TexturePages::Forget();
  PixelJobs::Deliver();
  EXPECT_FALSE(was_made);
}

TEST(PixelJobs, ALargePictureIsFirstShownAsADraftOrInAnotherSize) {
  Drawing drawing;
  drawing.WriteSvg("Backdrop", "width='800' height='400'", "<rect width='800' height='400' fill='#f00'/>");
  const Picture backdrop = drawing.Load("Backdrop");
  const auto pixels_across = [&backdrop](float scale) {
    Canvas canvas;
    canvas.Draw(backdrop, {0, 0, 800 * scale, 400 * scale}, {});
    EXPECT_EQ(Drawing::ColorAt(canvas, 10, 10), 0xFF0000u);
    const auto& corners = canvas.Quads().Quads.at(0).Corners;
    return std::lround((corners[1].U - corners[0].U) * static_cast<float>(canvas.Quads().Batches[0].Source->Width));
  };
  PixelJobs::DeliverForFrame();
  EXPECT_EQ(pixels_across(1), 200);
  EXPECT_EQ(pixels_across(1), 800);
  EXPECT_EQ(pixels_across(2), 800);
  EXPECT_EQ(pixels_across(2), 1600);

  // Drops all pixels that were made before. A frame then waits for its pictures, because it has no older pixels to show
  // meanwhile. So it shows them in the right size at once.
  TexturePages::Forget();
  EXPECT_EQ(pixels_across(1), 800);
  EXPECT_EQ(pixels_across(2), 1600);
}

TEST(PixelJobs, TheMemoryOfAForgottenPageIsFreed) {
  Drawing drawing;
  drawing.WriteSvg("Dot", "width='4' height='4'", "");
  // From now on, pictures are written to a new texture page. The old page may also contain letters from other tests,
  // which would keep it in memory.
  Screen::FreePictures();
  Canvas canvas;
  canvas.Draw(drawing.Load("Dot"), {0, 0, 4, 4}, {});
  const std::weak_ptr<Texture> page = canvas.Quads().Batches.at(0).Source;
  canvas.Clear();
  Screen::FreePictures();
  EXPECT_TRUE(page.expired());
}

}  // namespace
