#include <set>

#include "app/scenes/UIFogBoard.h"
#include "tests/support/Play.h"

namespace {

class FogBoardTest : public Play {
 protected:
  UIFogBoard& Lay(bool filled) {
    UIFogBoard& board = Open<UIFogBoard>("UI/UIFogBoard");
    board.Create(filled);
    return board;
  }
  // Looks at the area around the middle, which reaches `half` units to each side. Returns {true} if all of it is clear,
  // {false} if fog covers all of it, and both values if fog covers a part.
  static std::set<bool> Clear(const UIFogBoard& board, Vec2 half = {768, 384}) {
    std::set<bool> found;
    for (float x = -half.x; x <= half.x; x += 64) {
      for (float y = -half.y; y <= half.y; y += 64) found.insert(board.IsClearAt({x, y}));
    }
    return found;
  }
  // Returns the seconds until the board reports the end of its animation, or about 10 if it does not.
  static float TimeToEnd(UIFogBoard& board) {
    bool has_ended = false;
    board.WhenFinished(board, [&has_ended] { has_ended = true; });
    float time = 0;
    for (; !has_ended && time < 10; time += 0.1f) Run(0.1f);
    return time;
  }
};

TEST_F(FogBoardTest, ClosesAndOpensWithinSeconds) {
  UIFogBoard& board = Lay(false);
  EXPECT_EQ(Clear(board), std::set{true});
  board.AnimatedFillWindow();
  Run(0.3f);
  EXPECT_EQ(Clear(board).size(), 2u);
  EXPECT_LT(TimeToEnd(board), 2);
  // The fog also covers places that only a larger window would show.
  EXPECT_EQ(Clear(board, {2000, 1000}), std::set{false});
  board.AnimatedClearWindow();
  EXPECT_LT(TimeToEnd(board), 3);
  EXPECT_EQ(Clear(board), std::set{true});
}

TEST_F(FogBoardTest, OverAMapItClearsOnlyWhatWasOpened) {
  UIFogBoard& board = Lay(false);
  board.CreateOverMap({6000, 6000});
  board.ClearFogByPosition({8, 8});
  board.ClearFogByPosition({2000, 8});
  board.ClearFogByPosition({90'000, 8});
  EXPECT_EQ(board.OpenedArea(), (Rect{-184, -184, 2432, 384}));
  board.SetWindow({-768, -384, 1536, 768});
  board.AnimatedFillWindow();
  EXPECT_LT(TimeToEnd(board), 1);
  // The fog also covers places that only a larger window would show.
  EXPECT_EQ(Clear(board, {2200, 1000}), std::set{false});
  board.AnimatedClearWindow();
  TimeToEnd(board);
  EXPECT_TRUE(board.IsClearAt({2000, 8}));
  EXPECT_TRUE(board.IsClearAt({190, 190}));
  EXPECT_FALSE(board.IsClearAt({210, 190}));
}

TEST_F(FogBoardTest, ReportsTheEndAlsoIfThereWasNothingToAnimate) {
  UIFogBoard& board = Lay(true);
  board.AnimatedFillWindow();
  EXPECT_LT(TimeToEnd(board), 0.2f);
}

TEST_F(FogBoardTest, AnInterruptedAnimationDoesNotReportItsEnd) {
  UIFogBoard& board = Lay(false);
  std::string reported;
  board.AnimatedFillWindow();
  board.WhenFinished(board, [&reported] { reported += "filled "; });
  Run(0.3f);
  board.AnimatedClearWindow();
  board.WhenFinished(board, [&reported] { reported += "cleared "; });
  Run(3);
  EXPECT_EQ(reported, "cleared ");
}

TEST_F(FogBoardTest, ShowsATipUntilItIsNearlyOpen) {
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
