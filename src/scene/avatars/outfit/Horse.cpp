#include "scene/avatars/outfit/Horse.h"

#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "platform/model/Renderer.h"
#include "scene/avatars/Avatar.h"

COMPONENT(Horse)

void Horse::Create(Avatar& owner, int id) {
  m_update_inteval = 0;
  Owner = owner;
  HorseID = id;
  m_horse_data = DataBank().HorseDB.Find(id);
  if (!PrefabMeshList.empty()) UpdateMesh(PrefabMeshList.front().Original(), /*calc_bounds=*/true);
}

void Horse::UpdateMesh(const SceneObject* mesh, bool calc_bounds) {
  GameBehaviour::UpdateMesh(mesh, calc_bounds);
  RidePoint = FindPointByName(RidePointName);
  HPBarPoint = FindPointByName("FX_Point02");
}

// Creates the model again, and puts each new part in the place of the old part with the same name.
void Horse::UpdateHorseEquip() {
  SceneObject* outfit = PrefabMeshList.empty() ? nullptr : PrefabMeshList.front().Create(&Object());
  if (!outfit) return;
  for (Renderer* piece : outfit->AllBelow<Renderer>()) {
    SceneObject& object = piece->Object();
    SceneObject* part = &object == outfit ? nullptr : FindPointByName(object.Name());
    Renderer* replaced = part ? part->Get<Renderer>() : nullptr;
    if (!replaced) continue;
    replaced->SetOn(false);
    object.SetParent(part);
    object.Position = {};
    object.Scale = {1, 1, 1};
    object.Rotation = 0;
  }
  outfit->Show(false);  // hides the parts that replace nothing
}
