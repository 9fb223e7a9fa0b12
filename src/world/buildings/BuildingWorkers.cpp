#include <algorithm>

#include "model/avatars/AvatarInst.h"
#include "scene/ai/AvatarAIFighter.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// The avatars at a building: those that belong to it, those that work there for a while, and those that attack it.

namespace {

bool Contains(const std::vector<Ref<Avatar>>& avatars, Avatar& avatar) {
  return std::ranges::find(avatars, Ref(avatar)) != avatars.end();
}

// Ends the avatar's work. An avatar that was only created for this work disappears.
void Dismiss(Avatar& avatar) {
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) worker->EndWork();
  if (avatar.MyInst() && !avatar.MyInst()->Permanent) avatar.RemoveAvatar(/*delay_remove=*/false);
}

// Lets the avatar forget all its tasks and what it carries, so that it can start a new task at once.
void DropAllWork(Avatar& avatar) {
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) {
    if (worker->CurWorkingTarget()) worker->EndWork();
    if (avatar.CurAnimState == Avatar::AnimState::Carry) worker->StopCarrying();
    worker->ClearWaitTargetList();
  }
  avatar.CancelWalk(/*to_idle=*/true);
}

}  // namespace

bool Building::IsWorker(Avatar& avatar) const { return Contains(TempWorkerList, avatar); }

void Building::SetWorker(Avatar& avatar) {
  if (!IsWorker(avatar)) TempWorkerList.emplace_back(avatar);
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) worker->AttachWorkQueue(*this);
}

void Building::RemoveWorker(Avatar& avatar) {
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) worker->RemoveWorkQueue(*this);
  std::erase(TempWorkerList, Ref(avatar));
  OnRemoveWorker(*this, avatar);
}

// Ends the work of all avatars at the building. Those that were only created for this work disappear.
void Building::ClearWorkers() {
  std::vector<Ref<Avatar>> all = std::exchange(BindAvatarList, {});
  for (const Ref<Avatar>& each : TempWorkerList) {
    if (each && !Contains(all, *each)) all.push_back(each);
  }
  for (const Ref<Avatar>& each : all) {
    if (each) Dismiss(*each);
  }
}

// Calls the building's avatars to work: those with the ProtoID `worker_id`, or all if `worker_id` is 0. If there are
// none, tries to create a worker.
void Building::UpdateWorkers(int worker_id) {
  if (!HomeManager::Instance) return;
  bool has_worker = false;
  for (const Ref<Avatar>& each : std::vector(BindAvatarList)) {
    const bool is_called = each && (worker_id == 0 || each->ProtoID == worker_id);
    if (!is_called) continue;
    DropAllWork(*each);
    SetWorker(*each);
    has_worker = true;
  }
  if (has_worker) return;
  if (worker_id > 0) {
    CreateWorker(worker_id, /*call_to_work=*/true);
  } else if (MyData() && MyData()->WorkerID > 0) {
    // Creates an animal for a farm. The animal is not called to work, because CreateWorker puts it into its pen.
    CreateWorker(MyData()->WorkerID, /*call_to_work=*/false);
  }
}

Avatar* Building::CreateWorker(int proto_id, bool call_to_work) {
  Avatar* avatar = WorldManager::Instance->CreateVillager(proto_id, CurPos());
  if (!avatar) return nullptr;
  avatar->MyBuilding = this;
  if (call_to_work) SetWorker(*avatar);
  BindAvatarToBuilding(*avatar);
  return avatar;
}

bool Building::AddBoundAvatar(Avatar& avatar) {
  constexpr float LongIdle = 1000;  // seconds
  if (Contains(BindAvatarList, avatar)) return false;
  BindAvatarList.emplace_back(avatar);
  avatar.MyBuilding = this;
  // Pretends that the avatar has been idle for a long time, so that its AI lets it walk about at once.
  avatar.CurIdlingTime = LongIdle;
  return true;
}

// Makes the avatar belong to this building. The building's own kind of worker starts at WorkerPoint, if the model has
// one. All others start at the left end of the building.
void Building::BindAvatarToBuilding(Avatar& avatar) {
  if (!AddBoundAvatar(avatar)) return;
  if (WorkerPoint && avatar.ProtoID == MyData()->WorkerID) {
    avatar.Object().SetParent(WorkerPoint.Get());
    avatar.SetPositionNoZ(0, 0, 0);
  } else {
    avatar.MoveToTargetImmediatly(*this, {-BodyRect.x / 2, 0, 0});
  }
}

void Building::OnAvatarDeath(Avatar& avatar) {
  const auto is_same = [&avatar](const Ref<Avatar>& each) { return each.Get() == &avatar; };
  for (auto* list : {&AttakerList, &BindAvatarList, &TempWorkerList}) std::erase_if(*list, is_same);
}

void Building::OnCheckInHome(Avatar& avatar) {
  GameBehaviour::OnCheckInHome(avatar);
  OnBuildingCheckIn(*this, avatar);
}

void Building::OnCheckOutHome(Avatar& avatar) {
  GameBehaviour::OnCheckOutHome(avatar);
  RemoveWorker(avatar);
}

// An attacker has arrived. Up to ten attackers line up one behind the other. Any others stay where they have arrived.
void Building::OnCheckInBattle(Avatar& avatar) {
  constexpr std::size_t MaxInLine = 10;
  constexpr float Gap = 5;
  if (AvatarAIFighter* fighter = avatar.CurAIFighter()) fighter->ArrivedTarget(*this);
  if (AttakerList.size() > MaxInLine) return;
  avatar.SetPosition(avatar.Object().Position + Vec3{0, Gap * static_cast<float>(AttakerList.size()), 0});
}

void Building::OnCheckOutBattle(Avatar& avatar) { std::erase(AttakerList, Ref(avatar)); }
