#include "ui/home/buildings/UIBuildingModelItem.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "model/base/CommonManager.h"
#include "model/base/Teams.h"
#include "world/buildings/Building.h"

COMPONENT(UIBuildingModelItem)

void UIBuildingModelItem::Create(BuildingInst& building_inst, bool show_upgrade) {
  m_building_inst = &building_inst;
  if (show_upgrade) GenerateRecord(building_inst.ProtoID, building_inst.Grade + 1);
  // If GenerateRecord has made a new record, copies the building's decorations to it.
  for (const int makeup_id : building_inst.Makeups) {
    if (m_owns_record && makeup_id > 0) m_building_inst->AddMakeup(makeup_id);
  }
  ShowCopy();
}

void UIBuildingModelItem::Create(int building_id) {
  GenerateRecord(building_id, /*grade=*/1);
  ShowCopy();
}

void UIBuildingModelItem::GenerateRecord(int building_id, int grade) {
  m_building_inst = BuildingInfo::GenerateBuildingInst(/*tribe_inst_id=*/0, building_id, /*position=*/0, grade,
                                                       BuildingInstState::Idle, /*permanent=*/false);
  m_owns_record = m_building_inst != nullptr;
}

void UIBuildingModelItem::Destroyed() {
  if (m_owns_record) BuildingInfo::RemoveInst(*m_building_inst, /*delete_db=*/true);
}

// Creates a copy of the building from its template, for display only.
void UIBuildingModelItem::ShowCopy() {
  constexpr float ScaleOfHome = 0.75f;
  const BuildingData* row = m_building_inst ? m_building_inst->MyData() : nullptr;
  if (!row) return;
  SetText(UILabelName, row->Name);
  SceneObject* copy = CreateFrom(CommonNetwork::LoadResource(ResourceType::Building, row->PrefabName), &Object());
  m_cloned_building = copy ? copy->Get<Building>() : nullptr;
  if (!m_cloned_building) return;

  m_cloned_building->Create(*m_building_inst, VillageTeam, *row, /*for_disp=*/true);
  CentreModel(*m_cloned_building);
  if (row->ID == CommonManager::HomeProtoID) copy->Scale = {ScaleOfHome, ScaleOfHome, 1};
  // Without a collider, the copy does not react to taps.
  if (BoxCollider* collider = m_cloned_building->CurBoxCollider()) collider->Destroy();
  ShowOnlyGroundPlate(*copy);  // does nothing yet: no model has a ground plate
}

// Centres the building on this object. If the building has several models, each call moves this object by
// ShiftForSeveralModels instead.
void UIBuildingModelItem::CentreModel(Building& building) {
  constexpr Vec3 ShiftForSeveralModels{150, 0, 140};
  building.Object().Position = {};
  if (building.ModelRoot) {
    building.ModelRoot->Position = {};
  } else if (!building.ModelRootList.empty()) {
    Object().Position = Object().Position + ShiftForSeveralModels;
    for (const Ref<SceneObject>& root : building.ModelRootList) root->Position.z = 0;
  }
}
