#include "model/tasks/ThroneInst.h"

#include <algorithm>
#include <cmath>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/TaskRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"

std::string ThroneInst::TribeName() const {
  if (const TribeInst* holder = MyTribeInst()) m_tribe_name = holder->Name;
  return m_tribe_name;
}

int ThroneInst::MasterSex() const {
  const TribeInst* holder = MyTribeInst();
  const AvatarInst* chief = holder ? holder->MasterAvatarInst() : nullptr;
  const AvatarData* row = chief ? chief->MyData() : nullptr;
  if (row) m_master_sex = row->Sex;
  return m_master_sex;
}

namespace {

// Returns how many complete rounds fit into a number of seconds. The throne pays its rewards once in each round.
int RoundsIn(float seconds) {
  const int seconds_per_round = CommonManager::MyCommonData().ThroneRewardTime;
  return seconds_per_round > 0 ? ToInt(seconds / static_cast<float>(seconds_per_round)) : 0;
}

}  // namespace

int ThroneInst::MaxRounds() const { return RoundsIn(86400); }

int ThroneInst::GetCurGatherRound() const {
  if (ProtoID <= 0 || TribeInstID <= 0) return 0;
  return std::min(RoundsIn(CommonManager::CompareDateTime(LastGatherTime())), MaxRounds());
}

// Returns what the throne pays for `rounds` rounds, but at most the rewards of one day.
std::optional<ProductStacks> ThroneInst::GetRewardsByRounds(int rounds) const {
  const TaskData* task = DataBank().TaskDB.Find(ProtoID);
  if (rounds <= 0 || !task) return std::nullopt;
  ProductStacks rewards;
  for (const ProductStack& each : task->ProductResources()) {
    rewards.push_back({each.ProtoID, MultiplySaturating(std::min(rounds, MaxRounds()), each.Count)});
  }
  return rewards;
}

// Pays the holder of the throne for the complete rounds since the last payment.
std::optional<ProductStacks> ThroneInst::GatherRewards() {
  TribeInst* holder = MyTribeInst();
  const int complete_rounds = GetCurGatherRound();  // covers at most one day
  const std::optional<ProductStacks> rewards = GetRewardsByRounds(complete_rounds);
  if (!holder || !rewards || rewards->empty()) return std::nullopt;
  holder->AddStorage(*rewards, DiamondEventType::ThroneReward);
  // The current round is not paid yet. So the next payment counts from the start of this round.
  const auto seconds_per_round = static_cast<float>(CommonManager::MyCommonData().ThroneRewardTime);
  const float seconds_since_payment = CommonManager::CompareDateTime(LastGatherTime());
  const float seconds_of_current_round = std::fmod(seconds_since_payment, seconds_per_round);
  LastGatherTimeOA = CommonManager::SecondsFromNow(-seconds_of_current_round);
  UpdateToDB();
  return rewards;
}

void ThroneInst::AddBindTribeInstID(int tribe_inst_id) { m_tribe_inst_ids.insert(tribe_inst_id); }
void ThroneInst::RemoveBindTribeInstID(int tribe_inst_id) { m_tribe_inst_ids.erase(tribe_inst_id); }

// Makes the owner of `task_inst` the new holder of the throne. No caller uses the result, which is always false.
bool ThroneInst::ChangeBindTask(TaskInst& task_inst) {
  const bool is_already_holder = task_inst.TribeInstID == TribeInstID;
  if (is_already_holder) return false;
  const int old_tribe_id = TribeInstID;
  TribeInstID = task_inst.TribeInstID;
  ProtoID = task_inst.ProtoID;
  Grade = task_inst.Grade;
  LastUpdateTimeOA = LastGatherTimeOA = CommonManager::CurDateTimeOA();
  AddBindTribeInstID(TribeInstID);  // adds the new holder to the tribes that compete for the throne
  UpdateToDB();
  OnThroneInstUpdated(*this, old_tribe_id, m_tribe_inst_ids);
  const TribeInst* old_holder = TribeInfo::GetInst(old_tribe_id);
  TaskInst* island_of_old_holder = old_holder ? old_holder->FindTaskInstByProtoID(ProtoID) : nullptr;
  if (island_of_old_holder) island_of_old_holder->GeneratePortEvent();  // a new exploration can win the throne back
  return false;
}

void ThroneInfo::ClearAll() {
  BaseInfo::ClearAll();
  m_throne_ids_by_task.clear();
}

ThroneInst* ThroneInfo::GenerateThroneInst(int proto_id, int tribe_inst_id) {
  ThroneInst* throne = CreateNew(proto_id, tribe_inst_id);
  throne->UpdateToDB();
  UpdateInst(*throne);
  return throne;
}

// Despite its name, finds the thrones of one island, by the id of the island's task.
std::vector<ThroneInst*> ThroneInfo::GetThroneListByGrade(int proto_id) {
  std::vector<ThroneInst*> thrones;
  const auto ids = m_throne_ids_by_task.find(proto_id);
  if (ids == m_throne_ids_by_task.end()) return thrones;
  for (const int id : ids->second) {
    if (ThroneInst* throne = GetInst(id)) thrones.push_back(throne);
  }
  return thrones;
}

void ThroneInfo::AddThroneInst(int proto_id, ThroneInst& inst) { m_throne_ids_by_task[proto_id].push_back(inst.ID); }

// Lets a tribe compete for the throne of the island that it explores. With `be_throne`, the tribe wins the throne at
// once.
void ThroneInfo::AddTaskInstToThrone(TaskInst& task_inst, bool be_throne) {
  const int island_id = task_inst.ProtoID;
  const std::vector<ThroneInst*> thrones = GetThroneListByGrade(island_id);  // despite its name, searches by island
  // If the island has several thrones, chooses the one that was won longest ago.
  const auto won_longest_ago = std::ranges::min_element(thrones, {}, &ThroneInst::LastUpdateTimeOA);
  ThroneInst* throne = thrones.empty() ? nullptr : *won_longest_ago;
  if (!throne) {
    constexpr int NoHolder = 0;
    throne = GenerateThroneInst(island_id, NoHolder);
    AddThroneInst(island_id, *throne);
  }
  if (be_throne) {
    throne->ChangeBindTask(task_inst);  // the tribe becomes the holder of the throne
  } else {
    throne->AddBindTribeInstID(task_inst.TribeInstID);  // the tribe competes for the throne
  }
}
