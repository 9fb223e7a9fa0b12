#pragma once

#include <string>
#include <vector>

#include "scene/GameBehaviour.h"

struct HorseData;

// An animal that an avatar rides. Its model becomes a part of the avatar's model, and the rider's body is attached to
// its RidePoint.
class Horse : public GameBehaviour {
 public:
  std::vector<Template<SceneObject>> PrefabMeshList;  // only the first one is used
  Ref<SceneObject> RidePoint, HPBarPoint;
  Ref<Avatar> Owner;
  int HorseID = 0;

  void Create(Avatar& owner, int id);
  const HorseData* MyData() const { return m_horse_data; }
  AvatarType MyAvatarType() const override { return AvatarType::Horse; }
  void UpdateMesh(const SceneObject* mesh, bool calc_bounds) override;
  // Replaces the parts of the horse's model by new copies from PrefabMeshList. The game does not call this yet.
  void UpdateHorseEquip();

 private:
  void UpdateMeshColor() override {}  // the rider's MeshColor also colours the horse

  const HorseData* m_horse_data = nullptr;
  std::string RidePointName = "RidePoint";

  FIELDS(Horse, PrefabMeshList, RidePointName)
};
