#include "scene/avatars/outfit/Horse.h"

#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "scene/avatars/Avatar.h"

COMPONENT(Horse)

void Horse::Create(Avatar& owner, int id) {
  m_update_inteval = 0;
  Owner = owner;
  HorseID = id;
  m_horse_data = DataBank().HorseDB.Find(id);
  if (!PrefabMeshList.empty()) UpdateMesh(PrefabMeshList.front().Original(), true);
}

void Horse::UpdateMesh(const SceneObject* mesh, bool calc_bounds) {
  GameBehaviour::UpdateMesh(mesh, calc_bounds);
  RidePoint = FindPointByName(RidePointName);
  HPBarPoint = FindPointByName("FX_Point02");
}
