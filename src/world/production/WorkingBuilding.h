#pragma once

#include "world/buildings/Building.h"

// Base of the buildings that work on one thing at a time, and show its remaining time on a marker.
class WorkingBuilding : public Building {
 protected:
  void ShowWorkMarker(int product_id, const std::string& icon);
  void CloseWorkMarker();
  virtual void OnClickFinishImmediately() {}

 private:
  Template<SceneObject> PrefabUIInWork;
  Ref<SceneObject> m_cur_ui_in_work_obj;

  FIELDS(WorkingBuilding, PrefabUIInWork)
};
