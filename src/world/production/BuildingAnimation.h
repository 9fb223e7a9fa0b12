#pragma once

#include "world/production/BuildingFactory.h"

// The animal farm: a factory whose animals lie down while its goods wait to be taken.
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

  Ref<SceneObject> Pen;  // where the animals walk, from there to the right

  OPTIONAL_FIELDS(BuildingAnimation, Pen)
};
