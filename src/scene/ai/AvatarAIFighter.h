#pragma once

#include "scene/GameBehaviour.h"
#include "scene/Ticker.h"
#include "scene/ai/AvatarAI.h"

class Building;

// How warriors and bosses fight: on towards the enemy, and at the nearest target in reach.
class AvatarAIFighter : public AvatarAI {
 public:
  float CurWaitingTime = 0;  // for so long it is not removed for having left the field

  void ResetState() override;
  virtual void UpdateBattleStatus(int target_team);  // one thought; it comes by itself ten times a second
  GameBehaviour* CurAttackTarget() const { return m_cur_attack_target.Get(); }
  void ArrivedTarget(GameBehaviour& target);  // at the building that it set out for

 protected:
  static constexpr float TickInterval = 0.1f;

  void Created() override;
  void Step(float seconds) override;
  bool IsFighting() const;  // alive, in a battle that runs
  virtual void Initialize();
  void InitializeOnce();
  // Takes the nearest as its block target; true for a new one.
  bool TryFindNewTarget(bool only_front, const Vec3& pos, float search_range, bool include_building);
  void LeaveAutoAttack();

  TargetRef m_cur_block_target;  // the nearest that the last search found
  float m_attack_distance = 0;
  Ticker m_ticker;

 private:
  struct Sighting {
    bool IsNew = false;
    bool IsBehind = false;
  };

  bool HasLeftField() const;
  Sighting Search(int target_team, const Vec3& front);
  bool ShouldRushBuilding() const;
  void RushBuilding();
  bool IsRushing();
  GameBehaviour* ChooseAttackTarget(const Vec3& front) const;
  void AttackOrStand();
  void Advance(bool is_behind, bool faces_it);
  void RemoveAttackList(GameBehaviour& target);
  void OnBuidDestroied(Building& building);

  TargetRef m_cur_attack_target, m_last_attack_target, m_moving_to_building;
  bool m_initialized = false;
  bool m_always_go = false;  // it has left its post
};
