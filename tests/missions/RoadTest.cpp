#include "tests/missions/NewPlayer.h"

namespace {

TEST_F(NewPlayer, IsLedFromTheFirstBattleToAutoDevelopment) {
  SetOut("anna");
  for (const int step : {1000, 1001, 1002, 1003, 1004, 1005, 1006, 1101, 1007, 1011, 1008, 1012, 1013, 1009, 1010}) {
    ASSERT_TRUE(PlayUntil([step] { return IsFinished(step); })) << "in step " << step;
  }
}

}  // namespace
