#pragma once

#include "world/production/BuildingFactory.h"

// The animal farm: a factory with animals, which lie down while it has finished goods in stock.
class BuildingAnimation : public BuildingFactory {
 public:
  void FinishBuild() override;
  void UpdateIdleState() override;
  void BindAvatarToBuilding(Avatar& avatar) override;

 private:
  void RegDelegates() override;
  void OnStartInHome() override;
  void OnBuildingStorageUpdate() override;

  void TryAutoProduce();
  void UpdateAnimals();

  Ref<SceneObject> Pen;  // the left end of the area in which the animals walk

  OPTIONAL_FIELDS(BuildingAnimation, Pen)
};
