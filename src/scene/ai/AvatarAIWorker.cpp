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

namespace {

// Returns true by chance, on average once in this number of calls.
bool OneIn(int calls) { return Random::Shared().Next(0, calls) == 0; }

float SecondsSince(DateTime time) { return CommonManager::CompareDateTime(time); }

}  // namespace

void AvatarAIWorker::Created() { Listen(WorldManager::OnUpdateBuildingPos, &AvatarAIWorker::OnUpdateBuildingPos); }

// Five times a second, decides what to do next, depending on what the worker is doing now. Decides nothing for a worker
// in the waiting line of a building (IsWaitingMode).
void AvatarAIWorker::Step(float seconds) {
  constexpr float Interval = 0.2f;
  if (!Owner || !HomeManager::Instance || IsWaitingMode || m_ticker.Pass(Interval, seconds) == 0) return;
  ActionStateMachine& action = Owner->CurActStateMachine;
  if (action.IsIn(SleepingState)) {
    const bool has_slept_enough = Owner->CurIdlingTime >= 2 * DefaultIdleTime;
    if (has_slept_enough) action.ChangeState(IdleState);
  } else if (action.IsIn(IdleState) && Owner->MoveTarPosQueue.empty()) {
    if (!WaitTargetList.empty()) {
      GoToNextWork();
    } else if (Owner->CurIdlingTime >= DefaultIdleTime) {
      PassTime();  // usually lets the worker walk about or take a nap
    }
  } else if (action.IsIn(WorkProducingState) && m_cur_working_target) {
    const AvatarInst* inst = Owner->MyInst();
    const bool is_done = !inst || SecondsSince(inst->StartWorkTime()) >= TotalWorkingTime();
    if (is_done) EndWork();
  }
}

void AvatarAIWorker::GoToNextWork() {
  GameBehaviour* next = WaitTargetList.front().Get();
  WaitTargetList.erase(WaitTargetList.begin());
  if (next) Owner->MoveToTarget(next, {.ToMiddle = true});
}

// Lets a worker without work walk about or take a nap.
void AvatarAIWorker::PassTime() {
  constexpr float StrollDistance = 100;
  if (Building* building = Owner->MyBuilding.Get()) return PassTimeNear(*building);
  const bool belongs_to_tribe = Owner->MyInst() && Owner->MyInst()->TribeInstID > 0;
  if (!IsResident && !belongs_to_tribe) return;  // others, such as visitors, stand still
  if (OneIn(4)) {
    Owner->CancelWalk(/*to_idle=*/true);
    Owner->CurIdlingTime = 0;
    Owner->CurActStateMachine.ChangeState(SleepingState);
  } else {
    const float start_x = Owner->StartPosition().x;
    RandomWalk(start_x - StrollDistance, start_x + StrollDistance);
  }
}

// Lets the worker walk about near its building, or sometimes visit the building.
void AvatarAIWorker::PassTimeNear(Building& building) {
  if (building.WorkerStayInBuilding) {  // for animals in their pen
    // The animal walks to a random place, between 0.5 and 1.5 times its own width to the right of the pen's origin.
    const float factor = Random::Shared().Value() + 0.5f;
    const float x_in_pen = factor * Owner->BodyRect.x;  // BodyRect.x is the width of the animal
    Owner->MoveToPos({x_in_pen, 0, 0});
  } else if (OneIn(6)) {
    Owner->MoveToTarget(&building);
  } else {
    const float x = building.CurPos().x;
    RandomWalk(x - building.WalkExtendLeft, x + building.WalkExtendRight);
  }
}

void AvatarAIWorker::RandomWalk(float min_x, float max_x) {
  Owner->CurIdlingTime = 0;
  Owner->MoveToPos({Lerp(min_x, max_x, Random::Shared().Value()), Owner->CurPos().y, 0});
}

// --- requests of buildings ---

void AvatarAIWorker::AttachWorkQueue(GameBehaviour& target) {
  if (!Owner->CurMoveToTarget) Owner->CancelWalk(/*to_idle=*/true);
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

// --- work ---

// Lets a worker who has arrived at a building work there. If the building gets its goods from a mine, he hands over
// what he has brought, and goes to the mine.
void AvatarAIWorker::DoCheckIn(GameBehaviour& target) {
  // TempWorkerList contains the workers that the building has asked for.
  const bool was_asked_for = std::ranges::count(target.TempWorkerList, Owner, &Ref<Avatar>::Get) > 0;
  if (!was_asked_for) return;
  // WaitTargetList contains the buildings that have asked for this worker, in the order in which it has to visit them.
  const bool is_next_work = !WaitTargetList.empty() && WaitTargetList.front().Get() == &target;
  if (is_next_work) WaitTargetList.erase(WaitTargetList.begin());
  auto* building = dynamic_cast<Building*>(&target);
  if (!building || !building->IsIdle()) return;
  // Only ordinary villagers fetch goods from a mine.
  const bool can_fetch_goods = Owner->ProtoID == CommonManager::WorkerProtoID;
  BuildingMine* mine = can_fetch_goods ? building->MyTargetMine() : nullptr;
  if (!mine) return BeginWork(target, building->ProductID());
  const bool has_delivered = building->MyData() && Products.erase(building->MyData()->ProductID) > 0;
  if (has_delivered) StopCarrying();
  mine->SetWorker(*Owner);
}

// Starts the avatar's work at the target. Step ends the work when its time is over.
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

// Ends the work that the worker is doing. If he is not working, cancels the work that waits for him (WaitTargetList).
void AvatarAIWorker::EndWork() {
  Owner->CancelWalk(/*to_idle=*/true);
  if (!m_cur_working_target) return ClearWaitTargetList();
  m_product_id = 0;
  m_total_work_time = -1;
  if (Owner->CurAnimState == Avatar::AnimState::Carry) StopCarrying();
  Owner->RemoveEquip(EquipType::WorkTool);
  Owner->DoCheckOut(*m_cur_working_target);
  m_cur_working_target = nullptr;
}

// The worker puts away its tool, and carries the given goods from now on.
void AvatarAIWorker::StartCarrying(int product_id, int count) {
  Owner->RemoveEquip(EquipType::WorkTool);
  StopCarrying();
  Products[product_id] += count;
  if (const Product* product = Product::Find(product_id)) {
    Owner->AttachEquipByPrefab(product->PrefabCarryItem.Original(), EquipType::CarryGoods);
  }
  Owner->CurAnimState = Avatar::AnimState::Carry;
}

void AvatarAIWorker::StopCarrying() {
  Owner->RemoveEquip(EquipType::CarryGoods);
  Owner->CurAnimState = Avatar::AnimState::None;
}

void AvatarAIWorker::OnUpdateBuildingPos() {
  constexpr int BuildingThatTakesWorkerAlong = 4;
  if (m_cur_working_target && m_cur_working_target->ProtoID == BuildingThatTakesWorkerAlong) {
    Owner->SetPosition(m_cur_working_target->CurPos());
  }
}
