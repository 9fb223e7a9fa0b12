#include "app/panels/UIBuilding.h"

#include "model/buildings/BuildingInst.h"

COMPONENT(UIBuilding)
COMPONENT(UIBuildingItem)

void UIBuilding::Created() {
  UIGameBehavier::Created();
  Listen(BuildingInfo::OnBuildingUpgrade, &UIBuilding::OnBuildingInstUpgrade);
}

void UIBuildingItem::Created() {
  if (!UIBtnMsgClick) UIBtnMsgClick = Get<Button>();
  if (UIBtnMsgClick) Listen(UIBtnMsgClick->OnClick, &UIBuildingItem::OnClickButton);
}

void UIBuildingItem::Create(Component* owner, UIGameBehavier& owner_ui, int id) {
  Owner = owner;
  OwnerUI = owner_ui;
  ObjectID = id;
}
