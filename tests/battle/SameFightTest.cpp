#include <gtest/gtest.h>

#include "tests/support/BareBattle.h"
#include "tests/support/Play.h"

namespace {

// Who falls, and after how many hundredths of a second.
using Losses = std::vector<std::pair<int, int>>;

// The frames take their lengths in turn.
Losses FightItOut(float speed, const std::vector<float>& frames) {
  constexpr float LongestFight = 120;
  const BareBattle battle(2000);
  for (int i = 0; i < 20; ++i) {
    const float back = 30 * static_cast<float>(i);
    battle.Send(i % 4 == 3 ? BareBattle::Archer : BareBattle::Spearman, 0, 600 - back);
    battle.Send(i % 5 == 4 ? BareBattle::Bear : BareBattle::Spearman, 1, 1400 + back);
  }
  Engine::TimeScale = speed;
  Losses losses;
  Listener ear;
  const double start = Engine::Time();
  std::size_t frame = 0;
  ear.Listen(Avatar::OnAvatarDeath,
             [&](const Avatar& unit) { losses.emplace_back(unit.Team, FloorToInt((Engine::Time() - start) * 100)); });
  while (!battle->TotalAvatarList[0].empty() && !battle->TotalAvatarList[1].empty() &&
         Engine::Time() < start + LongestFight) {
    Engine::Frame(frames[frame++ % frames.size()]);
  }
  return losses;
}

using SameFight = Play;

TEST_F(SameFight, GoesTheSameAtEverySpeedAndFrameRate) {
  const Losses losses = FightItOut(1, {1.0f / 45});
  EXPECT_GT(losses.size(), 20);
  for (const float speed : {1.0f, 2.0f, 4.0f}) {
    for (const float rate : {45.0f, 37.0f, 20.0f, 10.0f}) {
      EXPECT_EQ(FightItOut(speed, {1 / rate}), losses) << "at X" << speed << " and " << rate << " frames a second";
    }
    EXPECT_EQ(FightItOut(speed, {0.05f, 0, 0.03f, 0.001f}), losses) << "at X" << speed << " and uneven frames";
  }
}

}  // namespace
