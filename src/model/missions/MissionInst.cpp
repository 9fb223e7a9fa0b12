#include "model/missions/MissionInst.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/ResourcePairs.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"

const MissionData* MissionInst::MyData() const { return DataBank().GetMissionDataByID(ProtoID); }

namespace {

// Whether the name of a mission of this type can contain the name of a task, such as a level.
bool CanHaveTaskInName(MissionType type) {
  switch (type) {
    case MissionType::ChildTask:
    case MissionType::LevelTask:
    case MissionType::PortEvent:
    case MissionType::Task:
    case MissionType::Boat:
    case MissionType::Explorer:
      return true;
    default:
      return false;
  }
}

// Recounts the achieved sub-missions. If a new day has begun, resets the progress of a daily mission.
void RefreshProgress(MissionInst& mission) { mission.GetFinishCount(); }

}  // namespace

// The mission's name for players. If it has a placeholder for the mission's target, fills in the target's name.
std::string MissionInst::MyName() const {
  const MissionData* row = MyData();
  if (!row) return "";
  const bool can_have_placeholder = row->IsDynamicTargetNewbie();
  if (!can_have_placeholder) return row->Name;
  if (CanHaveTaskInName(row->MyType())) {
    const TaskData* task = DataBank().TaskDB.Find(TargetID);
    return task ? FormatText(row->Name, task->Name) : row->Name;
  }
  const ProductData* product = DataBank().GetProductData(TargetID);
  return product ? FormatText(row->Name, product->Name) : row->Name;
}

// Whether the game needs the mission even if it is finished. A daily mission, for example, starts again on a new day.
bool MissionInst::AlwaysInMem() const {
  const bool is_part_of_another_mission = ParentInstID > 0;
  switch (MissionType(Type)) {
    case MissionType::Main:
    case MissionType::Daily:
    case MissionType::DailyPower:
    case MissionType::SevenDays:
    case MissionType::SevenDaysGrade:
      return true;
    default:
      return is_part_of_another_mission;
  }
}

bool MissionInst::IsDaily() const { return Type == MissionType::Daily || Type == MissionType::DailyPower; }

bool MissionInst::HasStarsLeft() const { return Type == MissionType::Main && CurStar < MaxStars; }

const ProductStacks& MissionInst::RewardList() { return CachedStacks(m_reward_list, *this); }

void MissionInst::SetRewardList(const ProductStacks& rewards) {
  m_reward_list = rewards;
  CopyToPairs(rewards, *this);
}

// The reward of the mission, or nullopt if it is unknown. `stars` only matters for a main mission, which has a reward
// for each star.
std::optional<ProductStacks> MissionInst::GetCurRewards(int stars) const {
  if (Type == MissionType::PayReturn) {
    const int diamonds = TargetID;  // missions of this type have no target and store their reward in this field
    if (diamonds <= 0) return std::nullopt;
    return ProductStacks{{CommonManager::DiamondProductID, diamonds}};
  }
  const MissionData* row = MyData();
  if (!row) return std::nullopt;
  if (Type != MissionType::Main) return row->RewardList();
  switch (stars) {
    case 3:
      return ProductStacks{{row->ResourceID3, row->ResourceNum3}};
    case 2:
      return ProductStacks{{row->ResourceID2, row->ResourceNum2}};
    default:  // for the first star
      return ProductStacks{{row->ResourceID1, row->ResourceNum1}};
  }
}

std::optional<ProductStack> MissionInst::GetSkipPrice() const {
  if (Type != MissionType::NewCrops && Type != MissionType::NewProduct) return std::nullopt;
  return ProductStack{CommonManager::DiamondProductID,
                      CommonManager::ConvertResourcesToDiamond(TargetID, TotalCount())};
}

// How much the player has to do for the mission or, in a main mission, for the current star.
int MissionInst::TotalCount() const {
  const bool has_parts = !m_child_inst_list.empty();
  if (has_parts) return static_cast<int>(m_child_inst_list.size());  // the player has to achieve all of them
  const MissionData* row = Type == MissionType::Main ? MyData() : nullptr;
  if (!row) return TotalCountProto;
  // CurStar already includes a star that the player has won but whose reward he has not claimed.
  const bool has_unclaimed_star = CurStepValue > MissionStep::WaitToAchieve;
  const int stars_before_current = has_unclaimed_star ? CurStar - 1 : CurStar;
  switch (stars_before_current) {
    case 0:
      // Star1 is how much the player has to do for the first star. If it is 0, TotalCountProto applies.
      return row->Star1 > 0 ? row->Star1 : TotalCountProto;
    case 1:
      return row->Star2;
    case 2:
      return row->Star3;
    default:  // for example -1 if the mission ended before the first star was won
      return TotalCountProto;
  }
}

// Returns how much the player has done for the mission. On a new day, first resets the progress of a daily mission.
int MissionInst::GetFinishCount() {
  if (!m_child_inst_list.empty()) {
    FinishCount = AchievedChildren();
  } else if (IsDaily() && !CommonManager::IsToday(LastUpdateTime())) {
    CurStepValue = MissionStep::None;
    FinishCount = 0;
    LastUpdateTimeOA = CommonManager::CurDateTimeOA();
    UpdateToDB();
  }
  return FinishCount;
}

int MissionInst::AchievedChildren() const {
  return static_cast<int>(std::ranges::count_if(m_child_inst_list, [](const MissionInst* child) {
    return child->CurStepValue == MissionStep::Achieve || child->CurStepValue == MissionStep::Finished;
  }));
}

// Whether the player can work on the mission or claim its reward.
bool MissionInst::CheckMissionValid() {
  MissionInst* mission = this;
  // MaxLevels ends the loop if a server has sent a mission that contains itself.
  for (int level = 0; level < MaxLevels; ++level) {
    RefreshProgress(*mission);
    if (!mission->MyData() || mission->CurStepValue == MissionStep::Finished) return false;
    const bool is_reward_waiting = mission->CurStepValue == MissionStep::Achieve;
    const bool never_expires = mission->Type == MissionType::PayReturn || is_reward_waiting;
    if (never_expires) return true;
    if (mission->ParentInstID <= 0) return mission->CheckPeriod();
    mission = MissionInfo::GetInst(mission->ParentInstID);  // a sub-mission is valid as long as its parent is
    if (!mission) return true;  // the parent's period is unknown to the client, so the mission counts as valid
  }
  return true;
}

// Whether the player can work on the mission now. If the mission has expired, ends it without a reward.
bool MissionInst::CheckPeriod() {
  const bool has_no_period = CreateTimeOA <= 0 || CreateTimeOA >= ExpireTimeOA;
  if (has_no_period) return true;
  const double now = CommonManager::CurDateTimeOA();
  if (now <= ExpireTimeOA) return now >= CreateTimeOA;
  const bool is_open = CurStepValue <= MissionStep::WaitToAchieve;
  if (!is_open) return true;  // only open missions can expire
  ChangeMissionStep(MissionStep::Finished, /*skip=*/false);
  return false;
}

// Adds to the mission's progress, and marks the mission as achieved if the progress is enough. Returns false if the
// mission is not valid now (CheckMissionValid).
bool MissionInst::AddFinishCount(int count) {
  if (!CheckMissionValid()) return false;
  FinishCount = AddSaturating(FinishCount, count);
  LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  const bool is_open = CurStepValue <= MissionStep::WaitToAchieve;
  if (is_open && FinishCount >= TotalCount()) {
    ChangeMissionStep(MissionStep::Achieve, /*skip=*/false);
  } else {
    UpdateToDB();
  }
  return true;
}

// Moves the mission to another step. If progress for the step Achieve is missing, `skip` lets the tribe pay
// GetSkipPrice for it.
bool MissionInst::ChangeMissionStep(MissionStep new_step, bool skip) {
  if (new_step == CurStepValue) return false;
  const bool is_unfinished = new_step == MissionStep::Achieve && GetFinishCount() < TotalCount();
  if (is_unfinished) {
    if (!skip || !PaySkipPrice()) return false;
    FinishCount = TotalCount();
  }
  CurStepValue = new_step;
  RefreshProgress(*this);  // on a new day, sets a daily mission back to the step None, even if `new_step` is Finished
  LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  if (CurStepValue == MissionStep::Achieve) OnAchieved();
  if (CurStepValue == MissionStep::Finished) OnFinished();
  UpdateToDB();
  return true;
}

// Called when the mission is achieved. A main mission gets a star, a mission of the tutorial is noted in the tribe's
// record, and a sub-mission may complete its parent.
void MissionInst::OnAchieved() {
  const MissionData* row = MyData();
  TribeInst* tribe = MyTribeInst();
  const bool is_tutorial = row && row->IsNewbieAce();
  if (HasStarsLeft()) {  // only main missions have stars
    ++CurStar;
  } else if (is_tutorial) {
    if (tribe) tribe->AddAchievedNewbieMission(ProtoID, ID);
  } else if (MissionInst* parent = MissionInfo::GetInst(ParentInstID)) {
    parent->ChangeMissionStep(MissionStep::Achieve, /*skip=*/false);  // fails if other sub-missions are still open
  }
}

void MissionInst::OnFinished() {
  const MissionData* row = MyData();
  TribeInst* tribe = MyTribeInst();
  if (tribe && row && row->IsNewbieAce()) {
    tribe->LastFinishedNewbieMissionID = std::max(tribe->LastFinishedNewbieMissionID, ProtoID);
  }
}

// Marks an open mission as achieved if its progress is enough. Returns the step of the mission.
MissionStep MissionInst::CheckMissionStep() {
  if (CheckMissionValid() && CurStepValue <= MissionStep::WaitToAchieve)
    ChangeMissionStep(MissionStep::Achieve, /*skip=*/false);
  return MyStep();
}

bool MissionInst::PaySkipPrice() {
  const std::optional<ProductStack> price = GetSkipPrice();
  TribeInst* tribe = MyTribeInst();
  return price && tribe && tribe->UseStorage(*price, DiamondEventType::SkipMission);
}

// Claims the reward. With `skip`, the tribe can pay diamonds for some missions that are not achieved yet.
bool MissionInst::GetReward(bool skip) {
  TribeInst* tribe = MyTribeInst();
  if (!tribe || CurStepValue == MissionStep::Finished) return false;
  const bool is_achieved = CurStepValue == MissionStep::Achieve || CheckMissionStep() == MissionStep::Achieve;
  if (!is_achieved) {
    const bool is_skipped = skip && PaySkipPrice();
    if (!is_skipped) return false;
  }
  PayRewards(*tribe);
  if (HasStarsLeft()) {
    ChangeMissionStep(MissionStep::None, /*skip=*/false);  // reopens the mission for the next star
    AddFinishCount(0);  // achieves the next star at once if the count is already high enough
  } else {
    ChangeMissionStep(MissionStep::Finished, /*skip=*/false);
  }
  return true;
}

void MissionInst::PayRewards(TribeInst& tribe) const {
  for (const ProductStack& stack : GetCurRewards(CurStar).value_or(ProductStacks())) {
    const ProductData* product = DataBank().GetProductData(stack.ProtoID);
    if (stack.ProtoID <= 0 || stack.Count <= 0 || !product) continue;
    if (product->MyType() == ProductType::Diamond) {
      tribe.AddDiamond(stack.Count, DiamondEventType::MissionFinish);
    } else {
      tribe.AddStorage(stack.ProtoID, stack.Count, DiamondEventType::MissionFinish);
    }
  }
}

void MissionInst::AddChildMission(MissionInst& child) {
  for (const auto& each : m_child_inst_list) {
    if (each->ID == child.ID) return;
  }
  m_child_inst_list.push_back(&child);
}

// Adds a mission to the collection, and links it to its parent mission and to its sub-missions. Returns true only if
// the mission is new.
bool MissionInfo::UpdateInst(MissionInst& inst) {
  TribeInst* tribe = inst.MyTribeInst();
  if (!inst.MyData() || !tribe) {
    inst.DeleteFromDB();
    return false;
  }
  inst.CheckMissionValid();  // this call can finish the mission, if its period is over, or reset it on a new day
  if (MissionInst* parent = GetInst(inst.ParentInstID)) parent->AddChildMission(inst);
  const bool is_new = BaseInfo::UpdateInst(inst);
  if (!is_new) return false;
  tribe->ForEachChild<MissionInst>([&inst](MissionInst& each) {
    if (each.ParentInstID == inst.ID) inst.AddChildMission(each);
  });
  return true;
}

// Creates a mission for a tribe. For `mtype`, `target_id`, `totalcount` and `reward_list`, None, 0 or an empty list
// stands for the value in the table row. If `expire_timeoa` is 0, the mission has no time limit.
MissionInst* MissionInfo::GenerateMissionInst(int tribe_inst_id, int proto_id, MissionType mtype, int target_id,
                                              int totalcount, const ProductStacks& reward_list, int parent_inst_id,
                                              double create_timeoa, double expire_timeoa) {
  const MissionData* row = proto_id > 0 ? DataBank().GetMissionDataByID(proto_id) : nullptr;
  if (!row) return nullptr;
  MissionInst* mission = CreateNew(proto_id, tribe_inst_id);
  mission->ParentInstID = parent_inst_id;
  mission->CreateTimeOA = create_timeoa;
  mission->ExpireTimeOA = expire_timeoa;
  mission->Type = mtype == MissionType::None ? row->Type : mtype;
  // In a mission of the type PayReturn, TargetID is the reward in diamonds. The server sets it, not this function.
  const bool has_target = row->MyType() != MissionType::PayReturn;
  if (has_target) mission->TargetID = target_id > 0 ? target_id : row->TargetID;
  mission->TotalCountProto = totalcount > 0 ? totalcount : row->TotalCount;
  mission->SetRewardList(reward_list.empty() ? row->RewardList() : reward_list);
  mission->UpdateToDB();  // notifies the listeners
  UpdateInst(*mission);   // adds the mission to the collection
  return mission;
}
