/*
 * Writes small SVG and PNG files into a test folder and loads them as pictures, checking size and
 * border before the picture is drawn, and how unusable files are reported.
 */
#include <gtest/gtest.h>

#include "platform/draw/Picture.h"
#include "tests/platform/draw/Drawing.h"

namespace {

struct PictureTest : testing::Test, Drawing {};

TEST_F(PictureTest, KnowsSizeAndBorderWithoutBeingDrawn) {
  WriteSvg("Frame", "width='96px' height='64.5' data-border='32,8,30,6'", "");
  Canvas canvas({2, 2});
  canvas.DrawRect({-1, -1, 2, 2}, {}, {});
  Write("Dot.png", TexturePages::CurrentPainter().Capture(canvas.Quads()).ToPng());

  const Atlas* atlas = Atlas::Find(Folder);
  ASSERT_TRUE(atlas);
  const Picture frame = atlas->Get("Frame");
  EXPECT_EQ(frame.Size(), (Vec2{96, 64.5f}));
  EXPECT_EQ(frame.Border(), (PictureBorder{32, 8, 30, 6}));
  EXPECT_EQ(frame.Name(), "Frame");
  EXPECT_EQ(frame, Load("Frame"));
  EXPECT_EQ(Load("Dot").Size(), (Vec2{2, 2}));
}

TEST_F(PictureTest, AFileThatCannotBeUsedIsLoggedOnce) {
  WriteSvg("Sizeless", "", "");
  Write("Broken.svg", "<svg width='10' height='10'><path");
  Write("Text.png", "This is no picture.");
  // The explicit length keeps the zero bytes, at which a plain C string would end. These 24 bytes
  // announce 16 by 16 pixels and stop in the middle of the PNG header.
  Write("Cut.png", std::string("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x10\0\0\0\x10", 24));
  for (const char* name : {"Sizeless", "Broken", "Text", "Cut", "Absent"}) {
    Lines.clear();
    for (int i = 0; i < 2; ++i) {
      const Picture picture = Load(name);
      Canvas canvas;
      canvas.Draw(picture, {0, 0, 10, 10}, {});
      canvas.DrawSliced(picture, {0, 0, 10, 10}, {});
      // Has the pixel jobs done within each round, so errors that only arise there are counted
      // too.
      PixelJobs::Deliver();
    }
    ASSERT_EQ(Lines.size(), 1u) << name;
    EXPECT_TRUE(Lines[0].find(Folder + "/" + name) != std::string::npos) << Lines[0];
  }
  EXPECT_FALSE(Picture::Load("../Test/Frame"));
  EXPECT_FALSE(Picture::Load(""));
}

}  // namespace
