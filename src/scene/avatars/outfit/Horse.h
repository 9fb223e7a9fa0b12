#pragma once

#include <string>
#include <vector>

#include "scene/GameBehaviour.h"

struct HorseData;

// What an avatar rides. Its model hangs in the avatar's, and the rider's body on its ride point.
class Horse : public GameBehaviour {
 public:
  std::vector<Template<SceneObject>> PrefabMeshList;  // the first is its model
  Ref<SceneObject> RidePoint, HPBarPoint;
  Ref<Avatar> Owner;
  int HorseID = 0;

  void Create(Avatar& owner, int id);
  const HorseData* MyData() const { return m_horse_data; }
  AvatarType MyAvatarType() const override { return AvatarType::Horse; }
  void UpdateMesh(const SceneObject* mesh, bool calc_bounds) override;
  void UpdateHorseEquip();  // each part of the model is covered by a fresh copy of itself

 private:
  void UpdateMeshColor() override {}  // its rider's colours hold for both

  const HorseData* m_horse_data = nullptr;
  std::string RidePointName = "RidePoint";

  FIELDS(Horse, PrefabMeshList, RidePointName)
};
