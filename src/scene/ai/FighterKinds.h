#pragma once

#include "scene/ai/AvatarAIFighter.h"

// A hero who follows the front line of the own side, and strikes whoever comes within his reach. Badly hurt, he rests
// further behind for a while.
class AvatarAIFighterHero : public AvatarAIFighter {
 public:
  void SetEnable(bool enable) override;
  void UpdateBattleStatus(int target_team) override;

 private:
  static constexpr float Nowhere = -10000;

  void Initialize() override;
  Avatar* FindFrontLine() const;
  float FollowFrontLine();  // takes its pace, and gives where to stand
  void WalkTo(float x);
  bool CastOverTheFront();

  float NormalDist = 250, SafetyDist = 800;  // behind the front line
  float ZoneDist = 150;                      // a shorter way forward is not worth it
  float RestTime = 12;                       // seconds
  float m_last_stop_pos_x = Nowhere, m_last_target_pos_x = Nowhere;
  float m_org_movespeed = 0;
  TargetRef m_last_first_line;
  float m_hurt_time = 0;  // of the fight, which may be paused

  FIELDS(AvatarAIFighterHero, NormalDist, SafetyDist, ZoneDist, RestTime)
};

// Drifts on until it meets a building or a boss, and attacks whatever it passes.
class AvatarAIFighterQiQiu : public AvatarAIFighter {
 public:
  void UpdateBattleStatus(int target_team) override;

 private:
  bool CheckBlockTargetValid() const;

  float m_last_att_tick_time = 1000;  // since its last attack
};

// A hero who only keeps a place behind the player's foremost warrior.
class AvatarAIHero : public AvatarAIFighter {
 public:
  void ResetState() override;

 private:
  void Step(float seconds) override;
  void WalkTo(float x);

  float m_last_pos_x = 0;  // where it was last sent
  std::optional<float> m_start_pos_x;
};
