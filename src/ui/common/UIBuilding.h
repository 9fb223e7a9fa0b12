#pragma once

#include "app/panels/UIGameBehavier.h"

class Building;
class BuildingInst;

// Base of the panels of one building, which is their owner.
class UIBuilding : public UIGameBehavier {
 public:
  virtual void Create(Building& owner);

  Ref<Building> OwnerBuilding;

 protected:
  void Created() override;

  virtual void OnBuildingInstUpgrade(BuildingInst&) {}  // of any building
};

// Base of what such a panel shows many of: an icon, a row.
class UIBuildingItem : public Component {
 public:
  virtual void Create(Building* owner, UIBuilding* owner_ui, int id);

  int ObjectID = 0;  // what the item stands for

 protected:
  void Created() override;

  virtual void OnClickButton() {}

  Ref<Building> OwnerBuilding;
  Ref<UIBuilding> OwnerUI;
  Ref<Button> UIBtnMsgClick;  // its own, unless the template names another
  OPTIONAL_FIELDS(UIBuildingItem, UIBtnMsgClick)
};
