#include <algorithm>

#include "model/avatars/AvatarInst.h"
#include "scene/ai/AvatarAIFighter.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

// The people at a building: those who belong to it, those who work there for now, and those who attack it.

namespace {

bool Contains(const std::vector<Ref<Avatar>>& avatars, Avatar& avatar) {
  return std::ranges::find(avatars, Ref(avatar)) != avatars.end();
}

void Dismiss(Avatar& avatar) {
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) worker->EndWork();
  if (avatar.MyInst() && !avatar.MyInst()->Permanent) avatar.RemoveAvatar(false);
}

void DropAllWork(Avatar& avatar) {
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) {
    if (worker->CurWorkingTarget()) worker->EndWork();
    if (avatar.CurAnimState == Avatar::AnimState::Carry) worker->StopCarrying();
    worker->ClearWaitTargetList();
  }
  avatar.CancelWalk(true);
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

void Building::ClearWorkers() {
  std::vector<Ref<Avatar>> all = std::exchange(BindAvatarList, {});
  for (const Ref<Avatar>& each : TempWorkerList) {
    if (each && !Contains(all, *each)) all.push_back(each);
  }
  for (const Ref<Avatar>& each : all) {
    if (each) Dismiss(*each);
  }
}

void Building::UpdateWorkers(int worker_id) {
  if (!HomeManager::Instance) return;
  bool has_worker = false;
  for (const Ref<Avatar>& each : std::vector(BindAvatarList)) {
    if (!each || (worker_id != 0 && each->ProtoID != worker_id)) continue;
    DropAllWork(*each);
    SetWorker(*each);
    has_worker = true;
  }
  if (has_worker) return;
  if (worker_id > 0) {
    CreateWorker(worker_id, true);
  } else if (MyData() && MyData()->WorkerID > 0) {
    CreateWorker(MyData()->WorkerID, false);
  }
}

Avatar* Building::CreateWorker(int proto_id, bool set_worker) {
  Avatar* avatar = WorldManager::Instance->CreateVillager(proto_id, CurPos());
  if (!avatar) return nullptr;
  avatar->MyBuilding = this;
  if (set_worker) SetWorker(*avatar);
  BindAvatarToBuilding(*avatar);
  return avatar;
}

bool Building::TakeIn(Avatar& avatar) {
  constexpr float LongIdle = 1000;  // so that he thinks of something at once
  if (Contains(BindAvatarList, avatar)) return false;
  BindAvatarList.emplace_back(avatar);
  avatar.MyBuilding = this;
  avatar.CurIdlingTime = LongIdle;
  return true;
}

void Building::BindAvatarToBuilding(Avatar& avatar) {
  if (!TakeIn(avatar)) return;
  if (WorkerPoint && avatar.ProtoID == MyData()->WorkerID) {
    avatar.Object().SetParent(WorkerPoint.Get());
    avatar.SetPositionNoZ(0, 0, 0);
  } else {
    avatar.MoveToTargetImmediatly(*this, {-BodyRect.x / 2, 0, 0});
  }
}

void Building::OnAvatarDeath(Avatar& avatar) {
  const auto is_him = [&avatar](const Ref<Avatar>& each) { return each.Get() == &avatar; };
  for (auto* list : {&AttakerList, &BindAvatarList, &TempWorkerList}) std::erase_if(*list, is_him);
}

void Building::OnCheckInHome(Avatar& avatar) {
  GameBehaviour::OnCheckInHome(avatar);
  OnBuildingCheckIn(*this, avatar);
}

void Building::OnCheckOutHome(Avatar& avatar) {
  GameBehaviour::OnCheckOutHome(avatar);
  RemoveWorker(avatar);
}

// Attackers stand one behind the other.
void Building::OnCheckInBattle(Avatar& avatar) {
  constexpr std::size_t MostInFile = 10;
  constexpr float Gap = 5;
  if (AvatarAIFighter* fighter = avatar.CurAIFighter()) fighter->ArrivedTarget(*this);
  if (AttakerList.size() > MostInFile) return;
  avatar.SetPosition(avatar.Object().Position + Vec3{0, Gap * static_cast<float>(AttakerList.size()), 0});
}

void Building::OnCheckOutBattle(Avatar& avatar) { std::erase(AttakerList, Ref(avatar)); }
