#include "world/production/BuildingMine.h"

#include "model/base/CommonManager.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"

COMPONENT(BuildingMine)
COMPONENT(BuildingMineWoods)

void BuildingMine::Create(BuildingInst& inst, int team, const BuildingData& bdata, bool for_disp) {
  // The mine for wood is a forest. Its picture is moved to the right, so that a worker stands in front of the first
  // tree.
  constexpr float MiddleOfForest = 240;
  inst.ProductID = bdata.ProductID;
  Building::Create(inst, team, bdata, for_disp);
  if (bdata.ProductID == CommonManager::WoodsProductID && ModelRoot) ModelRoot->Position = {MiddleOfForest, 0, 0};
}

void BuildingMine::SetWorker(Avatar& avatar) {
  avatar.UpdateProductTool(ProductID());
  Building::SetWorker(avatar);
}

void BuildingMine::OnCheckInHome(Avatar& avatar) {
  Building::OnCheckInHome(avatar);
  if (!IsWorker(avatar)) return;
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) worker->CurWorkingTime = 0;
  avatar.CurActStateMachine.ChangeState(WorkProducingState);
}

void BuildingMine::OnCheckOutHome(Avatar& avatar) {
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) {
    if (IsWorker(avatar)) worker->StartCarrying(ProductID(), MyData()->ProduceCount);
    worker->BackToHome();
  }
  Building::OnCheckOutHome(avatar);
}
