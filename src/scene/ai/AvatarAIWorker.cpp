#include "scene/ai/AvatarAIWorker.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/outfit/Product.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"
#include "world/production/BuildingMine.h"

COMPONENT(AvatarAIWorker)

void AvatarAIWorker::Created() { Listen(WorldManager::OnUpdateBuildingPos, &AvatarAIWorker::OnUpdateBuildingPos); }

void AvatarAIWorker::Step(float seconds) {
  constexpr float Interval = 0.2f;
  if (!Owner || !HomeManager::Instance || IsWaitingMode || m_ticker.Pass(Interval, seconds) == 0) return;
  ActionStateMachine& action = Owner->CurActStateMachine;
  if (action.IsIn(SleepingState)) {
    if (Owner->CurIdlingTime >= 2 * DefaultIdleTime) action.ChangeState(IdleState);
  } else if (action.IsIn(IdleState) && Owner->MoveTarPosQueue.empty()) {
    if (!WaitTargetList.empty()) {
      GoToNextWork();
    } else if (Owner->CurIdlingTime >= DefaultIdleTime) {
      PassTime();
    }
  } else if (action.IsIn(WorkProducingState) && m_cur_working_target) {
    const AvatarInst* inst = Owner->MyInst();
    if (!inst || CommonManager::CompareDateTime(inst->StartWorkTime()) >= TotalWorkingTime()) EndWork();
  }
}

void AvatarAIWorker::GoToNextWork() {
  GameBehaviour* next = WaitTargetList.front().Get();
  WaitTargetList.erase(WaitTargetList.begin());
  if (next) Owner->MoveToTarget(next, {}, true, true, false);
}

void AvatarAIWorker::PassTime() {
  constexpr float Stroll = 100;
  const auto one_in = [](int count) { return Random::Shared().Next(0, count) == 0; };
  if (Building* building = Owner->MyBuilding.Get()) {
    const float x = building->CurPos().x;
    if (building->WorkerStayInBuilding) {
      Owner->MoveToPos({(Random::Shared().Value() + 0.5f) * Owner->BodyRect.x, 0, 0});
    } else if (one_in(6)) {
      Owner->MoveToTarget(building, {}, false, true, false);
    } else {
      RandomWalk(x - building->WalkExtendLeft, x + building->WalkExtendRight);
    }
  } else if (IsResident || (Owner->MyInst() && Owner->MyInst()->TribeInstID > 0)) {
    if (!one_in(4)) return RandomWalk(Owner->StartPosition().x - Stroll, Owner->StartPosition().x + Stroll);
    Owner->CancelWalk(true);
    Owner->CurIdlingTime = 0;
    Owner->CurActStateMachine.ChangeState(SleepingState);
  }
}

void AvatarAIWorker::RandomWalk(float min_x, float max_x) {
  Owner->CurIdlingTime = 0;
  Owner->MoveToPos({Lerp(min_x, max_x, Random::Shared().Value()), Owner->CurPos().y, 0});
}

// --- who asks for it ---

void AvatarAIWorker::AttachWorkQueue(GameBehaviour& target) {
  if (!Owner->CurMoveToTarget) Owner->CancelWalk(true);
  if (std::ranges::count(WaitTargetList, &target, &Ref<GameBehaviour>::Get) == 0) WaitTargetList.push_back(target);
}

void AvatarAIWorker::RemoveWorkQueue(GameBehaviour& target) { std::erase(WaitTargetList, &target); }

void AvatarAIWorker::ClearWaitTargetList() {
  for (const Ref<GameBehaviour>& each : std::exchange(WaitTargetList, {})) {
    if (auto* building = dynamic_cast<Building*>(each.Get())) building->RemoveWorker(*Owner);
  }
}

void AvatarAIWorker::BackToHome() {
  if (auto* home = dynamic_cast<Building*>(CurBindTarget.Get())) home->SetWorker(*Owner);
}

// --- its work ---

void AvatarAIWorker::DoCheckIn(GameBehaviour& target) {
  if (std::ranges::count(target.TempWorkerList, Owner, &Ref<Avatar>::Get) == 0) return;
  if (!WaitTargetList.empty() && WaitTargetList.front().Get() == &target) WaitTargetList.erase(WaitTargetList.begin());
  auto* building = dynamic_cast<Building*>(&target);
  if (!building || !building->IsIdle()) return;
  BuildingMine* mine = Owner->ProtoID == CommonManager::WorkerProtoID ? building->MyTargetMine() : nullptr;
  if (!mine) return BeginWork(target, building->ProductID());
  if (building->MyData() && Products.erase(building->MyData()->ProductID) > 0) StopCarrying();
  mine->SetWorker(*Owner);
}

void AvatarAIWorker::BeginWork(GameBehaviour& target, int product_id) {
  m_cur_working_target = target;
  m_product_id = product_id;
  m_total_work_time = target.WorkTime;
  CurWorkingTime = 0;
  if (AvatarInst* inst = Owner->MyInst()) inst->StartWorkTimeOA = CommonManager::CurDateTimeOA();
  Owner->UpdateProductTool(product_id);
  Owner->CurActStateMachine.ChangeState(WorkProducingState);
}

float AvatarAIWorker::TotalWorkingTime() const {
  const ProductData* row =
      m_total_work_time < 0 && m_product_id > 0 ? DataBank().GetProductData(m_product_id) : nullptr;
  return row ? row->ProduceTime : m_total_work_time;
}

void AvatarAIWorker::EndWork() {
  Owner->CancelWalk(true);
  if (!m_cur_working_target) return ClearWaitTargetList();
  m_product_id = 0;
  m_total_work_time = -1;
  if (Owner->CurAnimState == Avatar::AnimState::Carry) StopCarrying();
  Owner->RemoveEquip(EquipType::WorkTool);
  Owner->DoCheckOut(*m_cur_working_target);
  m_cur_working_target = nullptr;
}

void AvatarAIWorker::StartCarrying(int product_id, int count) {
  Owner->RemoveEquip(EquipType::WorkTool);
  StopCarrying();
  Products[product_id] += count;
  if (const Product* product = Product::Find(product_id)) {
    Owner->AttachEquipByPrefab(product->PrefabCarryItem.Original(), 0, EquipType::CarryGoods);
  }
  Owner->CurAnimState = Avatar::AnimState::Carry;
}

void AvatarAIWorker::StopCarrying() {
  Owner->RemoveEquip(EquipType::CarryGoods);
  Owner->CurAnimState = Avatar::AnimState::None;
}

void AvatarAIWorker::OnUpdateBuildingPos() {
  constexpr int TakesItsWorkerAlong = 4;  // a kind of building
  if (m_cur_working_target && m_cur_working_target->ProtoID == TakesItsWorkerAlong) {
    Owner->SetPosition(m_cur_working_target->CurPos());
  }
}
