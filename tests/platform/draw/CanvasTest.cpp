/*
 * Checks Canvas by looking at the pixels it produces. The fixture writes an SVG, loads it as a
 * picture and draws it into the canvas Shown; Look then samples places through ColorAt, which
 * renders the recorded quads. Places are in units from the middle of the canvas, with y pointing
 * up. Drawings pile up in Shown, so tests with several cases clear it in between. Two tests
 * inspect the recorded quads and batches instead of pixels.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "platform/draw/Canvas.h"
#include "tests/platform/draw/Drawing.h"

namespace {

constexpr std::uint32_t Red = 0xFF0000, Green = 0x00FF00, Blue = 0x0000FF, White = 0xFFFFFF, Black = 0;

// Draws a picture of 40 x 40 units. Its quarters are red and green above, blue and white below.
struct CanvasTest : testing::Test, Drawing {
  CanvasTest() {
    // In SVG y points down, so the paths at y 0 become the upper quarters on the canvas. The four
    // different colours reveal a swap, a mirroring or a rotation, and data-border sets the 10
    // units that DrawSliced keeps unstretched.
    WriteSvg("Quarters", "width='40' height='40' data-border='10'",
             "<path fill='#f00' d='M0 0h20v20H0z'/><path fill='#0f0' d='M20 0h20v20H20z'/>"
             "<path fill='#00f' d='M0 20h20v20H0z'/><path fill='#fff' d='M20 20h20v20H20z'/>");
    Quarters = Load("Quarters");
  }

  // Returns the colours at these places of the canvas as letters: r, g, b, w, '.' where nothing is drawn, or '?' for
  // any other.
  std::string Look(std::initializer_list<Vec2> places) const {
    std::string look;
    for (Vec2 place : places) {
      // ColorAt drops the alpha, so black that was drawn looks the same as an empty place.
      const std::uint32_t color = ColorAt(Shown, place.x, place.y);
      look += color == Red     ? 'r'
              : color == Green ? 'g'
              : color == Blue  ? 'b'
              : color == White ? 'w'
              : color == Black ? '.'
                               : '?';
    }
    return look;
  }

  Picture Quarters;
  Canvas Shown;
};

TEST_F(CanvasTest, DrawsAPictureMovedMirroredAndRotatedLikeItsObject) {
  // The area is relative to the object's position: around (100, 50) it covers x from 80 to 120, so
  // the places at 75 and 125 stay empty.
  Shown.Draw(Quarters, {-20, -20, 40, 40}, {{100, 50}});
  EXPECT_EQ(Look({{90, 60}, {110, 60}, {90, 40}, {110, 40}, {75, 60}, {125, 60}}), "rgbw..");
  Shown.Clear();
  // After the position come the directions of the object's x and y axes. Here x points left, which
  // swaps the columns: "rgbw" turns into "grwb".
  Shown.Draw(Quarters, {-20, -20, 40, 40}, {{}, {-1, 0}, {0, 1}});  // mirrored
  EXPECT_EQ(Look({{-10, 10}, {10, 10}, {-10, -10}, {10, -10}}), "grwb");
  Shown.Clear();
  // The middle of the green quarter, (10, 10), moves to 10 * (0, 3) + 10 * (-3, 0) = (-30, 30),
  // the upper left. The picture now reaches 60 units from the middle, so 65 is outside.
  Shown.Draw(Quarters, {-20, -20, 40, 40}, {{}, {0, 3}, {-3, 0}});  // rotated by 90 degrees, three times as large
  EXPECT_EQ(Look({{-50, 50}, {50, 50}, {-50, -50}, {50, -50}, {65, 0}}), "gwrb.");
}

TEST_F(CanvasTest, RepeatsThePictureIfThePartIsLarger) {
  // The part starts at half the width and is one whole picture wide, so it runs from 0.5 to 1.5.
  // The right half comes first and the left half follows from the repetition.
  Shown.Draw(Quarters, {-40, -20, 80, 40}, {}, {}, {0.5f, 0, 1, 1});
  EXPECT_EQ(Look({{-20, 10}, {20, 10}, {-20, -10}, {20, -10}}), "grwb");
}

TEST_F(CanvasTest, KeepsTheBorderOfAStretchedPicture) {
  // The corners keep their 10 units while the middle is stretched from 20 to 180. The change from
  // red to green stays at x = 0, between the samples at -5 and 5.
  Shown.DrawSliced(Quarters, {-100, -50, 200, 100}, {});
  EXPECT_EQ(Look({{-95, 45}, {95, 45}, {-95, -45}, {95, -45}, {-5, 45}, {5, 45}}), "rgbwrg");
  Shown.Clear();
  // Two borders of 10 do not fit into 10 units, so they have to shrink; 2 and 8 still lie in
  // opposite corners.
  Shown.DrawSliced(Quarters, {0, 0, 10, 10}, {});  // the area is smaller than the border of the picture
  EXPECT_EQ(Look({{2, 8}, {8, 8}, {2, 2}, {8, 2}}), "rgbw");
}

TEST_F(CanvasTest, DrawFilledShowsAPartOfAPicture) {
  const std::initializer_list<Vec2> corners{{-30, 30}, {30, 30}, {-30, -30}, {30, -30}};
  struct Case {
    FillKind Kind;
    float Amount;
    bool Backwards;
    const char* Look;
  };
  // Horizontal fills from the left, vertical from below and radial clockwise from the top;
  // Backwards turns the direction round. A radial amount of 0.3 covers 108 degrees, which includes
  // the upper right corner at 45 but not the lower right one at 135. Amounts above 1 fill
  // everything, and NaN draws nothing.
  for (const Case& each : std::initializer_list<Case>{{FillKind::Horizontal, 0.5f, false, "r.b."},
                                                      {FillKind::Horizontal, 0.5f, true, ".g.w"},
                                                      {FillKind::Vertical, 0.5f, false, "..bw"},
                                                      {FillKind::Vertical, 0.5f, true, "rg.."},
                                                      {FillKind::Radial, 0.3f, false, ".g.."},
                                                      {FillKind::Radial, 0.7f, false, ".gbw"},
                                                      {FillKind::Radial, 0.3f, true, "r..."},
                                                      {FillKind::Radial, 7, false, "rgbw"},
                                                      {FillKind::Radial, NAN, false, "...."}}) {
    Shown.Clear();
    Shown.DrawFilled(Quarters, {-40, -40, 80, 80}, {}, each.Kind, each.Amount, each.Backwards);
    EXPECT_EQ(Look(corners), each.Look) << static_cast<int>(each.Kind) << " " << each.Amount << each.Backwards;
  }
}

TEST_F(CanvasTest, ClipsRotatedShapesToAllClipAreas) {
  // The square root of 0.5 is the sine and cosine of 45 degrees, so the axes below rotate without
  // scaling.
  const float half = std::sqrt(0.5f);
  Shown.PushClip({-50, -50, 100, 100});
  // Clip areas intersect: together they leave x from 0 to 50 and y from -50 to 50. The rotated
  // square covers that area completely, so the samples test the clipping and not the square's own
  // edges.
  Shown.PushClip({0, -100, 200, 200});
  Shown.DrawRect({-100, -100, 200, 200}, {{}, {half, half}, {-half, half}}, {1, 0, 0, 1});
  EXPECT_EQ(Look({{1, 49}, {49, -49}, {-2, 0}, {52, 0}, {20, 52}}), "rr...");
  Shown.PopClip();
  Shown.PopClip();
  // This rectangle lies outside both former clip areas, so it appears only if both were really
  // removed.
  Shown.DrawRect({-100, -100, 50, 50}, {}, {0, 1, 0, 1});
  EXPECT_EQ(Look({{-75, -75}}), "g");
}

TEST_F(CanvasTest, ChangesColours) {
  const Rect where{-20, -20, 40, 40};
  struct Case {
    Paint How;
    std::uint32_t UpperLeft, LowerRight;
  };
  // The picture lies on a blue rectangle, which shows through at half alpha: red becomes 0x80007F.
  // Added colour is limited to 0xFF, so white stays white. Grey weighs the channels: pure red
  // gives 0.299 * 255, about 0x4C.
  for (const Case& each : std::initializer_list<Case>{{{.Multiply = {0.5f, 1, 0.5f, 1}}, 0x800000, 0x80FF80},
                                                      {{.Multiply = {1, 1, 1, 0.5f}}, 0x80007F, 0x8080FF},
                                                      {{.Add = {0, 1, 0, 0}}, 0xFFFF00, 0xFFFFFF},
                                                      {{.Grey = true}, 0x4C4C4C, 0xFFFFFF}}) {
    Shown.Clear();
    Shown.DrawRect(where, {}, {0, 0, 1, 1});
    Shown.Draw(Quarters, where, {}, each.How);
    EXPECT_EQ(ColorAt(Shown, -10, 10), each.UpperLeft);
    EXPECT_EQ(ColorAt(Shown, 10, -10), each.LowerRight);
  }
}

TEST_F(CanvasTest, DarkensTheColoursOfMarkupInDarkText) {
  // The bold letter is one thick upright stroke, so the middle of the text is sure to be filled.
  const TextLayout stroke("[00ff00]l", {.Size = 200, .Bold = true});
  const auto color = [&](const Color& own) {
    Shown.Clear();
    Shown.DrawText(stroke, {}, {}, {.Multiply = own});
    return ColorAt(Shown, stroke.Size().x / 2, stroke.Size().y / 2);
  };
  EXPECT_EQ(color({1, 1, 1}), Green);
  // As a number, a colour below 0x00E000 has no red and less green than 0xE0, so one comparison
  // checks both.
  EXPECT_LT(color({0.2f, 0.2f, 0.1f}), 0x00E000u);
}

TEST_F(CanvasTest, PicturesAndTextsShareOneBatch) {
  const TextLayout text("部落 12/30", {.Outline = 2});
  // The 60 draws alternate between a picture, glyphs and a plain rectangle, with differing paints.
  // None of these changes may start a new batch.
  for (int i = 0; i < 20; ++i) {
    Shown.DrawSliced(Quarters, {0, 0, 100, 60}, {}, {.Add = {0.1f, 0.1f, 0, 0}});
    Shown.DrawText(text, {}, {});
    Shown.DrawRect({0, 0, 10, 10}, {}, {});
  }
  EXPECT_EQ(Shown.Quads().Batches.size(), 1u);
}

TEST_F(CanvasTest, AddsNoQuadsForWhatIsInvisible) {
  // Four reasons to skip a drawing: it is beyond the canvas, it has no alpha, its position is not
  // a number, or its text is out of view.
  Shown.Draw(Quarters, {2000, 0, 40, 40}, {});
  Shown.Draw(Quarters, {0, 0, 40, 40}, {}, {.Multiply = {1, 1, 1, 0}});
  Shown.Draw(Quarters, {0, 0, 40, 40}, {{NAN, 0}});
  Shown.DrawText(TextLayout("far away"), {0, 900}, {});
  EXPECT_TRUE(Shown.Quads().Quads.empty());
}

TEST_F(CanvasTest, APictureCanBeDrawnInto) {
  Picture mirror = Picture::Blank("Mirror", {40, 40});
  Canvas content(mirror.Size());
  // The content canvas has the picture's size and its origin in the middle too, so this area fills
  // it exactly.
  content.Draw(Quarters, {-20, -20, 40, 40}, {});
  mirror.Redraw(content);
  Shown.Draw(mirror, {-80, -80, 160, 160}, {});
  EXPECT_EQ(Look({{-40, 40}, {40, 40}, {-40, -40}, {40, -40}}), "rgbw");
  content.Clear();
  // Redrawing replaces the old content instead of painting over it. Shown is not drawn again: its
  // recorded quads refer to the picture, so the next Look sees the new content.
  mirror.Redraw(content);
  EXPECT_EQ(Look({{-40, 40}}), ".");
}

}  // namespace
