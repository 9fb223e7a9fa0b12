#include "world/production/BuildingAnimation.h"

#include "platform/ui/touch/BoxCollider.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"

COMPONENT(BuildingAnimation)

void BuildingAnimation::RegDelegates() {
  BuildingFactory::RegDelegates();
  ListenForOwnRecord(BuildingInfo::OnBuldingStorageUsed, &BuildingAnimation::TryAutoProduce);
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

// The animals show the player whether finished goods wait in the farm: they lie down if there are any, and get up when
// the farm's stock is empty.
void BuildingAnimation::UpdateAnimals() {
  const bool has_goods = MyInst->FindChild<StorageInst>([](const StorageInst& each) { return each.Count > 0; });
  for (const Ref<Avatar>& each : BindAvatarList) {
    const bool is_animal = each && each->ProtoID == MyData()->WorkerID;
    if (!is_animal) continue;
    const bool is_lying = each->IsDead();  // in DeadState, an animal lies on the ground
    if (has_goods && !is_lying) {
      each->CurLiveStateMachine.ChangeState(DeadState);
    } else if (!has_goods && is_lying) {
      each->CurLiveStateMachine.SetCurState(NormalState);  // ChangeState cannot leave DeadState
      each->CurActStateMachine.ChangeState(IdleState);
    }
  }
}

// Puts an animal into the pen.
void BuildingAnimation::BindAvatarToBuilding(Avatar& avatar) {
  if (avatar.ProtoID != MyData()->WorkerID) return BuildingFactory::BindAvatarToBuilding(avatar);
  if (!AddBoundAvatar(avatar)) return;
  avatar.Object().SetParent(Pen ? Pen.Get() : &Object());
  avatar.SetPositionNoZ(0, 0, 0);
  if (BoxCollider* collider = avatar.CurBoxCollider()) collider->SetOn(false);  // taps go to the farm
  avatar.CurAIWorker();  // creates the AI, without which the animal would stand still
}
