#include "world/production/WorkingBuilding.h"

#include "app/Common.h"
#include "world/buildings/BuildingOverlays.h"

// Shows what the building is working on, and the remaining time. product_id is the ID of the product, or of the record
// of an avatar that is being trained.
void WorkingBuilding::ShowWorkMarker(int product_id, const std::string& icon) {
  if (m_cur_ui_in_work_obj || !Common::CheckCurrentMyTribe()) return;
  m_cur_ui_in_work_obj = PrefabUIInWork.Create(&Object());
  UIBuildingInWork* marker = m_cur_ui_in_work_obj ? m_cur_ui_in_work_obj->Get<UIBuildingInWork>() : nullptr;
  if (!marker) return;
  marker->Create(*this, product_id, icon);
  Listen(marker->OnFinishImmediately, &WorkingBuilding::OnClickFinishImmediately);
}

void WorkingBuilding::CloseWorkMarker() {
  if (const Ref<SceneObject> marker = std::exchange(m_cur_ui_in_work_obj, {})) marker->Destroy();
}
