#include <gtest/gtest.h>

#include "scene/skills/FightSkill.h"
#include "tests/support/BareBattle.h"
#include "tests/support/Play.h"

namespace {

// one entry for each unit that has died: its team, and the time of its death in hundredths of a second
using Losses = std::vector<std::pair<int, int>>;

// Records the units that die while it exists.
class LossCounter : public Listener {
 public:
  LossCounter() {
    Listen(Avatar::OnAvatarDeath, [this](const Avatar& unit) {
      Result.emplace_back(unit.Team, FloorToInt((Engine::Time() - m_start) * 100));
    });
  }

  Losses Result;

 private:
  const double m_start = Engine::Time();
};

// Lets two armies fight until one of them is destroyed or two minutes have passed, and returns all losses.
// `frame_lengths` are the seconds of the first frame, the second frame and so on. After the last length, the list
// begins again. The losses must be the same for all lengths of frames and at every speed of the game.
Losses FightItOut(float speed, const std::vector<float>& frame_lengths) {
  constexpr float LongestFight = 120;  // seconds
  constexpr float FieldLength = 2000, AttackersFront = 600, DefendersFront = 1400;
  const BareBattle battle(FieldLength);
  for (int i = 0; i < 20; ++i) {
    const bool is_archer = i % 4 == 3, is_bear = i % 5 == 4;
    const float distance_to_front = 30 * static_cast<float>(i);
    battle.Send(is_archer ? BareBattle::Archer : BareBattle::Spearman, AttackingTeam,
                AttackersFront - distance_to_front);
    battle.Send(is_bear ? BareBattle::Bear : BareBattle::Spearman, DefendingTeam, DefendersFront + distance_to_front);
  }
  Engine::TimeScale = speed;
  LossCounter losses;
  const double end = Engine::Time() + LongestFight;
  const UnitList &attackers = battle->TotalAvatarList[AttackingTeam],
                 &defenders = battle->TotalAvatarList[DefendingTeam];
  for (std::size_t frame = 0; !attackers.empty() && !defenders.empty() && Engine::Time() < end; ++frame) {
    Engine::Frame(frame_lengths[frame % frame_lengths.size()]);
  }
  return losses.Result;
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

// Sends an army of six attackers, who help the chief, and twelve defenders.
void SendArmiesForChief(const BareBattle& battle) {
  for (int i = 0; i < 12; ++i) {
    const bool has_attacker = i % 2 == 0, is_archer = i % 4 == 0, is_bear = i % 5 == 4;
    const float distance_to_front = 60 * static_cast<float>(i);
    if (has_attacker)
      battle.Send(is_archer ? BareBattle::Archer : BareBattle::Spearman, AttackingTeam, 300 - distance_to_front);
    battle.Send(is_bear ? BareBattle::Bear : BareBattle::Spearman, DefendingTeam, 900 + distance_to_front);
  }
}

// Gives the chief his command for this turn: to walk, to attack, to cast a skill, or to fight automatically. These four
// repeat. He walks to the right the first time, to the left the second time, and so on.
void CommandChief(const BareBattle& battle, Avatar& chief, int turn) {
  enum Command { Walk, Attack, CastSkill, FightAutomatically };
  const int command = turn % 4;
  const bool walks_left = turn % 8 == 4;
  if (battle->AutoBattleHero()) battle->SetAutoBattleHero(false);
  battle->OnHeroLRPress(/*press=*/command == Walk, walks_left ? MoveDirection::Left : MoveDirection::Right);
  const auto cast = [&chief](int skill_id) { chief.CastSkill(skill_id, /*tar_posx=*/0, /*only_disp=*/false); };
  if (command == Attack) cast(chief.CurNormalSkill()->SkillID);
  if (command == CastSkill) cast(chief.CurSkillList().front()->SkillID);
  if (command == FightAutomatically) battle->SetAutoBattleHero(true);
}

// Lets the player steer the chief through a battle, with a new command every four seconds. Returns all losses, which
// must not depend on the game's speed or on the frame rate.
Losses SteerTheChief(float speed, float frames_per_second) {
  constexpr int Chief = 901, ChiefGrade = 10, Turns = 20, SecondsPerTurn = 4;
  // Half of a simulation step, in seconds: there are 45 steps per second. When BareBattle begins the fight, it has
  // played half a step too much. A first frame of this length makes up for it. Otherwise each command would come in the
  // middle of a step, and the frame rate would decide whether this step is played before or after the command.
  constexpr float HalfAStep = 0.5f / 45;
  const BareBattle battle(2000);  // the length of the field
  Avatar& chief = *battle->CreateHeroAvatar(AttackingTeam, battle->BattleRecord(Chief, ChiefGrade));
  SendArmiesForChief(battle);
  Engine::TimeScale = speed;
  LossCounter losses;
  Engine::Frame(HalfAStep / speed);
  const int frames_per_turn = ToInt(SecondsPerTurn * frames_per_second / speed);
  for (int turn = 0; turn < Turns && !chief.IsDead(); ++turn) {
    CommandChief(battle, chief, turn);
    for (int frame = 0; frame < frames_per_turn; ++frame) Engine::Frame(1 / frames_per_second);
  }
  return losses.Result;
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
