#include "ui/common/UIBuilding.h"

#include "model/buildings/BuildingInst.h"
#include "world/buildings/Building.h"

COMPONENT(UIBuilding)
COMPONENT(UIBuildingItem)

void UIBuilding::Created() {
  UIGameBehavier::Created();
  Listen(BuildingInfo::OnBuildingUpgrade, &UIBuilding::OnBuildingInstUpgrade);
}

void UIBuilding::Create(Building& owner) {
  UIGameBehavier::Create(&owner);
  OwnerBuilding = owner;
}

void UIBuildingItem::Created() {
  if (!UIBtnMsgClick) UIBtnMsgClick = Get<Button>();
  if (UIBtnMsgClick) Listen(UIBtnMsgClick->OnClick, &UIBuildingItem::OnClickButton);
}

void UIBuildingItem::Create(Building* owner, UIBuilding* owner_ui, int id) {
  OwnerBuilding = owner;
  OwnerUI = owner_ui;
  ObjectID = id;
}
