#pragma once

#include <string>
#include <vector>

#include "scene/GameBehaviour.h"

class Building;
struct MakeupData;

// A decoration of a building, such as a flag or an idol. A tap on it also counts as a tap on the building.
class Makeup : public GameBehaviour {
 public:
  static inline Event<Makeup&> OnMakeupCreated, OnMakeupDestroied;

  Ref<Building> Owner;

  void Create(Building& owner, int makeup_id);
  const MakeupData* MyData() const;
  Vec3 CurPos() const override;
  void OnClick() override;
  void ShowUI(bool show);  // opens or closes the panel that the decoration's template names

  void WearTexture(int index);  // shows picture 1, 2, ... of UpgradeTextureList; does nothing for other numbers
  void ChangeRenderQueue(int queue);

 private:
  void Destroyed() override;
  void UpdateRepeat() override;

  std::string AudioOnClick;
  Template<SceneObject> PrefabUIOperation;
  std::vector<std::string> UpgradeTextureList;

  FIELDS(Makeup, AudioOnClick, PrefabUIOperation, UpgradeTextureList)
  OPERATIONS(Makeup, ShowUI)
};
