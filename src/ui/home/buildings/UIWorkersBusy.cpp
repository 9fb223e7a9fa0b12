/*
 * Works out the price once, from the time that remains when the panel is created, and does not
 * refresh it. Without a building record, it shows 0.
 */
#include "ui/home/buildings/UIWorkersBusy.h"

#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIManager.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"

COMPONENT(UIWorkersBusy)

UIWorkersBusy* UIManager::CreateWorkersBusy(Building& busy_building) { return Replace<UIWorkersBusy>(busy_building); }

void UIWorkersBusy::Create(Building& busy_building) {
  UIBuilding::Create(busy_building);
  ShowMask();
  SetText(UILabelDiamonds, OwnerInst() ? CommonManager::ConvertTimeToDiamond(OwnerInst()->RemainTime()) : 0);
}
