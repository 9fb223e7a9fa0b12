#pragma once

#include <vector>

#include "model/avatars/AvatarInst.h"
#include "world/buildings/Building.h"

// A building that sends out warriors of its own in battle, as often and as many at a time as its record says.
class BuildingSpawn : public Building {
 public:
  void Create(BuildingInst& inst, int team, const BuildingData& bdata, bool for_disp) override;
  Vec3 GetStartPos(AvatarType atype) const;
  void OnCheckInHome(Avatar& avatar) override;

 private:
  void RegDelegates() override;
  void OnStartInBattle() override;
  void OnUpdateInBattle() override;
  void OnCreateBuilding(Building& building) override;
  void OnAvatarDeath(Avatar& avatar) override;
  void OnBuildingUpgrade() override;
  void OnCreateWarrior(Avatar& avatar, int bind_building_id);
  bool CanSpawn() const;
  void RecallAvatars();

  RecordPtr<AvatarInst> m_avatar_inst;
  std::vector<PooledRef<Avatar>> m_avatar_db;  // its living units
  int m_wait_create_count = 0;                 // those that are still in the battle's queue
  int m_total_respwan_count = 0;               // spawns left
  float m_cur_spawn_inteval = 0;               // until the next; below 0 it waits for the battle's word

  bool IsBoss = false;  // its warriors count as bosses

  FIELDS(BuildingSpawn, IsBoss)
};
