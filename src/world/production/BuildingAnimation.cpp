#include "world/production/BuildingAnimation.h"

#include "platform/ui/touch/BoxCollider.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"

COMPONENT(BuildingAnimation)

void BuildingAnimation::RegDelegates() {
  BuildingFactory::RegDelegates();
  ListenToOwn(BuildingInfo::OnBuldingStorageUsed, &BuildingAnimation::TryAutoProduce);
}

void BuildingAnimation::OnStartInHome() {
  BuildingFactory::OnStartInHome();
  TryAutoProduce();
}

void BuildingAnimation::FinishBuild() {
  BuildingFactory::FinishBuild();
  TryAutoProduce();
}

void BuildingAnimation::OnBuildingStorageUpdate() {
  BuildingFactory::OnBuildingStorageUpdate();
  UpdateAnimals();
}

void BuildingAnimation::UpdateIdleState() {
  BuildingFactory::UpdateIdleState();
  After(0.1f, [this] {
    if (BindAvatarList.empty()) UpdateWorkers(0);
    UpdateAnimals();
  });
}

void BuildingAnimation::TryAutoProduce() {
  if (!HomeManager::Instance || !IsRecordIdle()) return;
  ShowProduction(ProductID());
  UpdateAnimals();
}

void BuildingAnimation::UpdateAnimals() {
  const bool goods_wait = MyInst->FindChild<StorageInst>([](const StorageInst& each) { return each.Count > 0; });
  for (const Ref<Avatar>& each : BindAvatarList) {
    if (!each || each->ProtoID != MyData()->WorkerID || each->IsDead() == goods_wait) continue;
    if (goods_wait) {
      each->CurLiveStateMachine.ChangeState(DeadState);
    } else {
      each->CurLiveStateMachine.SetCurState(NormalState);  // no change of state leads out of death
      each->CurActStateMachine.ChangeState(IdleState);
    }
  }
}

void BuildingAnimation::BindAvatarToBuilding(Avatar& avatar) {
  if (avatar.ProtoID != MyData()->WorkerID) return BuildingFactory::BindAvatarToBuilding(avatar);
  if (!TakeIn(avatar)) return;
  avatar.Object().SetParent(Pen ? Pen.Get() : &Object());
  avatar.SetPositionNoZ(0, 0, 0);
  if (BoxCollider* collider = avatar.CurBoxCollider()) collider->SetOn(false);  // a tap there is meant for the farm
  avatar.CurAIWorker();  // nobody else asks for it, and without one it stands still
}
