#pragma once

#include "scene/avatars/Avatar.h"

// The money chest of a ship that pirates attack. It cannot be destroyed, but each hit costs the ship some of its gold.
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
