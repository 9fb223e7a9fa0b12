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

// Shows the parts of a new model in place of the old parts with the same names. This is for a change of the horse's
// equipment.
void Horse::UpdateHorseEquip() {
  SceneObject* new_model = PrefabMeshList.empty() ? nullptr : PrefabMeshList.front().Create(&Object());
  if (!new_model) return;
  for (Renderer* new_part : new_model->AllBelow<Renderer>()) {
    SceneObject& part = new_part->Object();
    SceneObject* old_part = &part == new_model ? nullptr : FindPointByName(part.Name());
    Renderer* replaced = old_part ? old_part->Get<Renderer>() : nullptr;
    if (!replaced) continue;
    replaced->SetOn(false);
    part.SetParent(old_part);
    part.Position = {};
    part.Scale = {1, 1, 1};
    part.Rotation = 0;
  }
  // Hides what is left in new_model: the parts that have not replaced an old part.
  new_model->Show(false);
}
