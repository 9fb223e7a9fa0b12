#include <gtest/gtest.h>

#include "scene/skills/FightSkill.h"
#include "tests/support/BareBattle.h"
#include "tests/support/Play.h"

namespace {

// one entry for each unit that has died: its team, and the time of its death in hundredths of a second
using Losses = std::vector<std::pair<int, int>>;

// Lets two armies fight until one of them is destroyed, and returns all losses. They must not depend on the game's
// speed or on the lengths of the frames, which are repeated in the given order.
Losses FightItOut(float speed, const std::vector<float>& frame_lengths) {
  constexpr float LongestFight = 120;
  const BareBattle battle(2000);
  for (int i = 0; i < 20; ++i) {
    const float distance_to_front = 30 * static_cast<float>(i);
    battle.Send(i % 4 == 3 ? BareBattle::Archer : BareBattle::Spearman, AttackingTeam, 600 - distance_to_front);
    battle.Send(i % 5 == 4 ? BareBattle::Bear : BareBattle::Spearman, DefendingTeam, 1400 + distance_to_front);
  }
  Engine::TimeScale = speed;
  Losses losses;
  Listener ear;
  const double start = Engine::Time();
  std::size_t frame = 0;
  ear.Listen(Avatar::OnAvatarDeath,
             [&](const Avatar& unit) { losses.emplace_back(unit.Team, FloorToInt((Engine::Time() - start) * 100)); });
  while (!battle->TotalAvatarList[AttackingTeam].empty() && !battle->TotalAvatarList[DefendingTeam].empty() &&
         Engine::Time() < start + LongestFight) {
    Engine::Frame(frame_lengths[frame++ % frame_lengths.size()]);
  }
  return losses;
}

using SameFight = Play;

TEST_F(SameFight, HasTheSameCourseAtEverySpeedAndFrameRate) {
  const Losses losses = FightItOut(1, {1.0f / 45});
  EXPECT_GT(losses.size(), 20);
  for (const float speed : {1.0f, 2.0f, 4.0f}) {
    for (const float rate : {45.0f, 37.0f, 20.0f, 10.0f}) {
      EXPECT_EQ(FightItOut(speed, {1 / rate}), losses)
          << "at X" << speed << " and " << rate << " frame_lengths a second";
    }
    EXPECT_EQ(FightItOut(speed, {0.05f, 0, 0.03f, 0.001f}), losses) << "at X" << speed << " and uneven frame_lengths";
  }
}

// Lets the chief walk, attack, cast a skill and fight automatically by turns, for four seconds each. Returns all
// losses, which must not depend on the game's speed or on the frame rate (frames per second).
Losses SteerTheChief(float speed, float rate) {
  constexpr int Chief = 901, Turns = 20;
  constexpr float HalfAStep = 0.5f / 45;  // seconds; so that no command comes exactly between two simulation steps
  const BareBattle battle(2000);
  Avatar& chief = *battle->CreateHeroAvatar(0, battle->BattleRecord(Chief, 10));
  for (int i = 0; i < 12; ++i) {
    const float distance_to_front = 60 * static_cast<float>(i);
    if (i % 2 == 0)
      battle.Send(i % 4 == 0 ? BareBattle::Archer : BareBattle::Spearman, AttackingTeam, 300 - distance_to_front);
    battle.Send(i % 5 == 4 ? BareBattle::Bear : BareBattle::Spearman, DefendingTeam, 900 + distance_to_front);
  }
  Engine::TimeScale = speed;
  Losses losses;
  Listener ear;
  const double start = Engine::Time();
  ear.Listen(Avatar::OnAvatarDeath,
             [&](const Avatar& unit) { losses.emplace_back(unit.Team, FloorToInt((Engine::Time() - start) * 100)); });
  Engine::Frame(HalfAStep / speed);
  // In each fourth turn the chief walks, to the right and to the left by turns. In the three turns after it he attacks,
  // casts a skill, and fights automatically.
  for (int turn = 0; turn < Turns && !chief.IsDead(); ++turn) {
    const bool walks = turn % 4 == 0;
    if (battle->AutoBattleHero()) battle->SetAutoBattleHero(false);
    battle->OnHeroLRPress(walks, turn % 8 == 4 ? MoveDirection::Left : MoveDirection::Right);
    if (turn % 4 == 1) chief.CastSkill(chief.CurNormalSkill()->SkillID, 0, false);
    if (turn % 4 == 2) chief.CastSkill(chief.CurSkillList().front()->SkillID, 0, false);
    if (turn % 4 == 3) battle->SetAutoBattleHero(true);
    for (int frame = 0; frame < ToInt(4 * rate / speed); ++frame) Engine::Frame(1 / rate);
  }
  return losses;
}

TEST_F(SameFight, HasTheSameCourseIfThePlayerSteersTheChief) {
  const Losses losses = SteerTheChief(1, 45);
  EXPECT_GT(losses.size(), 8);
  for (const float speed : {1.0f, 2.0f, 4.0f}) {
    for (const float rate : {45.0f, 37.0f, 20.0f}) {
      EXPECT_EQ(SteerTheChief(speed, rate), losses) << "at X" << speed << " and " << rate << " frame_lengths a second";
    }
  }
}

}  // namespace
