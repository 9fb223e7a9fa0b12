#include <set>

#include "app/scenes/UIFogBoard.h"
#include "tests/support/Play.h"

namespace {

class Curtain : public Play {
 protected:
  UIFogBoard& Lay(bool filled) {
    UIFogBoard& board = Open<UIFogBoard>("UI/UIFogBoard");
    board.Create(filled);
    return board;
  }
  static std::set<std::string> Fog(const UIFogBoard& board) {
    std::set<std::string> shown;
    for (const Sprite* each : board.Object().AllBelow<Sprite>()) {
      if (each->SpriteName().starts_with("FogMask")) shown.insert(each->SpriteName());
    }
    return shown;
  }
  // Seconds until the animation tells that it has ended.
  static float TimeToEnd(UIFogBoard& board) {
    bool has_ended = false;
    board.WhenFinished(board, [&has_ended] { has_ended = true; });
    float time = 0;
    for (; !has_ended && time < 10; time += 0.1f) Run(0.1f);
    return time;
  }
};

TEST_F(Curtain, ClosesAndOpensWithinSeconds) {
  UIFogBoard& board = Lay(false);
  EXPECT_TRUE(Fog(board).empty());
  board.AnimatedFillWindow();
  Run(0.3f);
  EXPECT_GT(Fog(board).size(), 3u);  // with soft edges
  EXPECT_LT(TimeToEnd(board), 2);
  EXPECT_EQ(Fog(board), std::set<std::string>{"FogMask0"});
  board.AnimatedClearWindow();
  EXPECT_LT(TimeToEnd(board), 3);
  EXPECT_TRUE(Fog(board).empty());
}

TEST_F(Curtain, TellsItsEndAlsoWhenThereWasNothingToDo) {
  UIFogBoard& board = Lay(true);
  board.AnimatedFillWindow();
  EXPECT_LT(TimeToEnd(board), 0.2f);
}

TEST_F(Curtain, ForgetsAnAnimationThatANewOneInterrupts) {
  UIFogBoard& board = Lay(false);
  std::string told;
  board.AnimatedFillWindow();
  board.WhenFinished(board, [&told] { told += "filled "; });
  Run(0.3f);
  board.AnimatedClearWindow();
  board.WhenFinished(board, [&told] { told += "cleared "; });
  Run(3);
  EXPECT_EQ(told, "cleared ");
}

TEST_F(Curtain, ShowsATipUntilItHasNearlyOpened) {
  UIFogBoard& board = Lay(true);
  EXPECT_FALSE(IsShown("UILabelTips"));
  board.ShowTips(true);
  Frame();
  EXPECT_FALSE(Read("UILabelTips").empty());
  board.AnimatedClearWindow();
  Run(0.4f);
  EXPECT_TRUE(IsShown("UILabelTips"));
  Run(3);
  EXPECT_FALSE(IsShown("UILabelTips"));
}

}  // namespace
