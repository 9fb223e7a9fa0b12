/*
 * Keeps one generated avatar in the building while it is idle, and removes it when the building
 * dies.
 */
#pragma once

#include "model/avatars/AvatarInst.h"
#include "world/buildings/Building.h"

// Shows a prisoner behind bars.
class BuildingPrison : public Building {
 public:
  void UpdateIdleState() override;
  void BindAvatarToBuilding(Avatar& avatar) override;
  void ToDie(GameBehaviour* killer) override;

 private:
  void CreatePrisoner();

  // Outlives the avatar: ToDie clears only m_prisoner, so CreatePrisoner can use this record
  // again.
  TemporaryAvatar m_prisoner_inst;
  PooledRef<Avatar> m_prisoner;
};
