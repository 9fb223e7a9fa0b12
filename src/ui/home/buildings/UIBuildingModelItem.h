#pragma once

#include "model/buildings/BuildingInst.h"
#include "platform/ui/Ui.h"

class Building;

// Shows a copy of a building inside a panel. The copy does not react to taps or events.
class UIBuildingModelItem : public Component {
 public:
  void Create(BuildingInst& building_inst, bool show_upgrade);  // show_upgrade: shows the building at its next grade
  void Create(int building_id);                                 // row ID of the building, which is shown at grade 1

  Building* ClonedBuilding() const { return m_cloned_building.Get(); }
  BuildingInst* MyBuildingInst() const { return m_building_inst; }

  Ref<Label> UILabelName;

 private:
  void Destroyed() override;
  void GenerateRecord(int building_id, int grade);
  void ShowCopy();
  void CentreModel(Building& building);

  Ref<Building> m_cloned_building;
  RecordPtr<BuildingInst> m_building_inst;
  bool m_owns_record = false;  // the record was generated for this copy, and is removed together with it

  OPTIONAL_FIELDS(UIBuildingModelItem, UILabelName)
};
