/*
 * Checks the screen without a visible window: its size in units, touch and text input, and drawing
 * after the window was replaced. The window tests push SDL events into the queue themselves and
 * read back what Screen::TakeInput makes of them.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include "platform/draw/Screen.h"
#include "tests/platform/draw/Drawing.h"

namespace {

using Kind = InputEvent::Kind;

// The wide screen has the height 768, the 4:3 one 920. The upright one is checked by its width:
// 1226 is 920 * 4 / 3, rounded down.
TEST(Screen, ItsHeightInUnitsDependsOnItsProportions) {
  EXPECT_EQ(Screen::Units(), (Vec2{1536, 768}));
  EXPECT_TRUE(Screen::Open({.Width = 1024, .Height = 768, .OpensWindow = false}));
  EXPECT_EQ(Screen::Units().y, 920);
  EXPECT_TRUE(Screen::Open({.Width = 1920, .Height = 1080, .OpensWindow = false}));
  EXPECT_EQ(Screen::Units().y, 768);
  EXPECT_TRUE(Screen::Open({.Width = 600, .Height = 1000, .OpensWindow = false}));
  EXPECT_EQ(Screen::Units().x, 1226);
  Screen::Close();
}

// Opens a window with a driver that shows nothing.
struct WindowTest : testing::Test, Drawing {
  // The hint has to come before Open, because SDL chooses its driver when video starts. TakeInput
  // then empties the queue, so that the tests count only their own events.
  WindowTest() {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    Screen::Open({.Width = 800, .Height = 400});
    Screen::TakeInput();
  }
  ~WindowTest() override { Screen::Close(); }

  static void Touch(Uint32 type, SDL_FingerID finger, float x, float y) {
    SDL_Event event{};
    event.tfinger = {.type = type, .fingerId = finger, .x = x, .y = y};
    SDL_PushEvent(&event);
  }
};

TEST_F(WindowTest, GivesFingersTheLowestFreeNumbers) {
  ASSERT_TRUE(Screen::IsSeen());
  Touch(SDL_FINGERDOWN, 70, 0.25f, 0.25f);
  Touch(SDL_FINGERDOWN, 71, 0.5f, 0);
  Touch(SDL_FINGERUP, 70, 0.25f, 0.5f);
  Touch(SDL_FINGERDOWN, 72, 0, 1);
  Touch(SDL_FINGERMOTION, 71, 1, 0);
  const std::vector<InputEvent> input = Screen::TakeInput();
  ASSERT_EQ(input.size(), 5u);
  // SDL gives touches as fractions with y downwards, while positions here have y upwards: (0.25,
  // 0.25) in a window of 800 by 400 becomes (200, 400 - 100). Finger 70 gets number 0 and frees it
  // on release, so finger 72 gets 0 again, while 71 keeps 1.
  const InputEvent expected[] = {{Kind::Press, 0, {200, 300}},
                                 {Kind::Press, 1, {400, 400}},
                                 {Kind::Release, 0, {200, 200}},
                                 {Kind::Press, 0, {0, 0}},
                                 {Kind::Move, 1, {800, 400}}};
  for (std::size_t i = 0; i < 5; ++i) {
    EXPECT_EQ(input[i].What, expected[i].What) << i;
    EXPECT_EQ(input[i].Finger, expected[i].Finger) << i;
    EXPECT_EQ(input[i].Position, expected[i].Position) << i;
  }
}

TEST_F(WindowTest, ReadsALongTextOfAnInputMethod) {
  const std::string text = "wo men ming tian yi qi qu dao shang wan ba";
  SDL_Event event{};
  // The text has 42 characters, too many for the 32 bytes of SDL's ordinary editing event. SDL's
  // long form carries a pointer that the receiver releases with SDL_free, hence the copy by
  // SDL_strdup.
  event.editExt = {.type = SDL_TEXTEDITING_EXT, .text = SDL_strdup(text.c_str())};
  SDL_PushEvent(&event);
  const std::vector<InputEvent> input = Screen::TakeInput();
  ASSERT_EQ(input.size(), 1u);
  EXPECT_EQ(input[0].What, Kind::Compose);
  EXPECT_EQ(input[0].Text, text);
}

TEST_F(WindowTest, PicturesThatWereDrawnInAnOldWindowCanBeDrawnInANewOne) {
  WriteSvg("Red", "width='10' height='10'", "<path fill='#f00' d='M0 0h10v10H0z'/>");
  const Picture red = Load("Red");
  Canvas canvas;
  for (int i = 0; i < 2; ++i) {
    canvas.Clear();
    canvas.Draw(red, {-5, -5, 10, 10}, {});
    Screen::Show(canvas);
    EXPECT_EQ(ColorAt(canvas, 0, 0), 0xFF0000u);
    Screen::Open({.Width = 800 + i, .Height = 500});
  }
}

}  // namespace
