#pragma once

#include "scene/ai/AvatarAIFighter.h"

// The AI of heroes that fight on the field. The hero stays a little behind the foremost unit of his team, and attacks
// enemies within reach.
class AvatarAIFighterHero : public AvatarAIFighter {
 public:
  void SetEnable(bool enable) override;
  void UpdateBattleStatus(int target_team) override;

 private:
  static constexpr float Nowhere = -10000;

  void Initialize() override;
  Avatar* FindFrontLine() const;
  float FollowFrontLine();
  float PlaceAtHome() const;
  void WalkTo(float x);
  bool CastOverTheFront();

  float NormalDist = 250, SafetyDist = 800;  // distance to the front line, normally and when the hero is badly hurt
  float ZoneDist = 150;                      // a standing hero only walks forward if the way is longer than this
  float RestTime = 12;                       // seconds that a badly hurt hero may stay at SafetyDist
  float m_last_stop_pos_x = Nowhere, m_last_target_pos_x = Nowhere;
  float m_org_movespeed = 0;
  TargetRef m_last_first_line;
  float m_hurt_time = 0;  // about how long the hero has been badly hurt, in seconds of battle time

  FIELDS(AvatarAIFighterHero, NormalDist, SafetyDist, ZoneDist, RestTime)
};

// An AI for balloons. They drift on until they meet a building or a boss, and attack on their way.
class AvatarAIFighterQiQiu : public AvatarAIFighter {
 public:
  void UpdateBattleStatus(int target_team) override;

 private:
  bool CheckBlockTargetValid() const;

  // Seconds since the balloon last tried to attack. Starts with a high number, so that a new one can attack at once.
  float m_last_att_tick_time = 1000;
};

// An AI that does not fight: its hero follows the units of the attacking team at a distance.
class AvatarAIHero : public AvatarAIFighter {
 public:
  void ResetState() override;

 private:
  void Step(float seconds) override;
  void WalkTo(float x);

  float m_last_pos_x = 0;  // the last goal
  std::optional<float> m_start_pos_x;
};
