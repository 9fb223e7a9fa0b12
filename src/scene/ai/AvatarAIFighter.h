#pragma once

#include "scene/GameBehaviour.h"
#include "scene/Ticker.h"
#include "scene/ai/AvatarAI.h"

class Building;

// The AI of warriors and bosses. They march towards the enemy, and attack targets within reach.
class AvatarAIFighter : public AvatarAI {
 public:
  // For this many more seconds, the AI does not remove the avatar if it is far outside the battlefield.
  float CurWaitingTime = 0;

  void ResetState() override;
  // Decides what to do next. In battles, it is called ten times a second and before attacks.
  virtual void UpdateBattleStatus(int target_team);
  GameBehaviour* CurAttackTarget() const { return m_cur_attack_target.Get(); }
  void ArrivedTarget(GameBehaviour& target);  // call it when the avatar has reached the building that it walked to

 protected:
  static constexpr float TickInterval = 0.1f;

  void Created() override;
  void Step(float seconds) override;
  bool IsFighting() const;  // whether the avatar is alive and a battle is running
  virtual void Initialize();
  void InitializeOnce();
  // Where to look for targets.
  struct View {
    float Range = 0;
    bool OnlyFront = false;
    bool IncludeBuildings = false;
  };
  // Sets m_nearest_target to the nearest unit in view, else to a building, else to null. Returns whether a new target
  // was found.
  bool TryFindNewTarget(const Vec3& pos, const View& view);
  void LeaveAutoAttack();

  TargetRef m_nearest_target;  // the target that the last search has found, if any
  float m_attack_distance = 0;
  Ticker m_ticker;

 private:
  struct SearchResult {
    bool IsNew = false;
    bool IsBehind = false;
  };

  bool HasLeftField() const;
  SearchResult SearchTarget(int target_team, const Vec3& front);
  bool HasFlownPastLastTarget(int target_team) const;
  void SetAttackTarget(GameBehaviour* target);
  bool IsLastTargetOutOfRange(const Vec3& front) const;
  bool ShouldWalkToBuilding() const;
  void WalkToBuilding();
  bool IsWalkingToBuilding();
  GameBehaviour* ChooseAttackTarget(const Vec3& front) const;
  void AttackOrStand();
  void Advance(bool is_target_behind, bool faces_target);
  void RemoveAttackList(GameBehaviour& target);
  void OnBuidDestroied(Building& building);

  TargetRef m_cur_attack_target, m_last_attack_target, m_moving_to_building;
  bool m_initialized = false;
  bool m_may_advance = false;  // false while a guard waits at its post
};
