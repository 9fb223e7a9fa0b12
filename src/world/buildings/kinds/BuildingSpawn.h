#pragma once

#include <vector>

#include "model/avatars/AvatarInst.h"
#include "world/buildings/Building.h"

// A building that produces warriors during a battle. Its record says how often, and how many of them may live at a
// time.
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

  RecordPtr<AvatarInst> m_warrior_record;
  std::vector<PooledRef<Avatar>> m_living_warriors;  // warriors of this building that are alive
  int m_queued_warriors = 0;                         // warriors that the battle has queued but not created yet
  int m_spawns_left = 0;                             // how often the building will still produce warriors
  // Seconds until the building sends the next warriors. If negative, it sends none until OnNotifyBuildingSpawn is
  // raised.
  float m_seconds_to_next = 0;

  bool IsBoss = false;  // whether the warriors from this building count as bosses

  FIELDS(BuildingSpawn, IsBoss)
};
