#pragma once

#include "model/buildings/BuildingInst.h"
#include "platform/ui/Ui.h"

class Building;

// A copy of a building inside a panel, only to be looked at. The middle of its foot stands on this object.
class UIBuildingModelItem : public Component {
 public:
  // With show_upgrade, as it will look one grade higher.
  void Create(BuildingInst& building_inst, bool show_upgrade);
  void Create(int building_id);  // one that no tribe has, at its first grade

  Building* ClonedBuilding() const { return m_cloned_building.Get(); }
  BuildingInst* MyBuildingInst() const { return m_building_inst; }

  Ref<Label> UILabelName;

 private:
  void Destroyed() override;
  void MakeUpRecord(int building_id, int grade);
  void ShowCopy();

  Ref<Building> m_cloned_building;
  RecordPtr<BuildingInst> m_building_inst;
  bool m_owns_record = false;

  OPTIONAL_FIELDS(UIBuildingModelItem, UILabelName)
};
