#pragma once

#include "world/buildings/Building.h"

// Base of the kinds that work on one thing at a time, and show that on a marker.
class WorkingBuilding : public Building {
 protected:
  // Only the player's own buildings have one, and one at most.
  void ShowWorkMarker(int product_id, const std::string& icon);
  void CloseWorkMarker();
  virtual void OnClickFinishImmediately() {}

 private:
  Template<SceneObject> PrefabUIInWork;
  Ref<SceneObject> m_cur_ui_in_work_obj;

  FIELDS(WorkingBuilding, PrefabUIInWork)
};
