#pragma once

#include <string>
#include <vector>

#include "scene/GameBehaviour.h"

class Building;
struct MakeupData;

// A decoration of a building: a flag, an idol. A tap on it is one on the building, too.
class Makeup : public GameBehaviour {
 public:
  static inline Event<Makeup&> OnMakeupCreated, OnMakeupDestroied;

  Ref<Building> Owner;

  void Create(Building& owner, int makeup_id);
  const MakeupData* MyData() const;
  Vec3 CurPos() const override;
  void OnClick() override;
  void ShowUI(bool show);  // a panel of its own, where its template names one

  void WearTexture(int index);  // of its list, from 1; nothing happens for another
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
