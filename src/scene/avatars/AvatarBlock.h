#pragma once

#include "scene/avatars/Avatar.h"

// The money chest that the player defends against pirates. It cannot be destroyed. If it belongs to a trading ship,
// each hit costs gold.
class AvatarBlock : public Avatar {
 public:
  void SetStartPosition(const Vec3& pos) override;
  void SetPosition(const Vec3& pos) override;
  void TakeDamage(float damage, int att_type, GameBehaviour* attacker, FightSkill* att_skill, bool is_reflect) override;
  void InitialHPBar() override {}
  bool CanAffectBuff() const override { return false; }

 private:
  void Step(float seconds) override;
  static float StandingHeight();

  bool m_initial_pos = false;
};
