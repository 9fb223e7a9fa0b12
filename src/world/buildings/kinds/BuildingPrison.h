#pragma once

#include "model/avatars/AvatarInst.h"
#include "world/buildings/Building.h"

// Shows a prisoner behind bars. BindFighterInstID of the building's record is the ID of the prisoner's row here, not
// that of a record.
class BuildingPrison : public Building {
 public:
  void UpdateIdleState() override;
  void BindAvatarToBuilding(Avatar& avatar) override;
  void ToDie(GameBehaviour* killer) override;

 private:
  void CreatePrisoner();

  TemporaryAvatar m_prisoner_inst;
  PooledRef<Avatar> m_prisoner;
};
