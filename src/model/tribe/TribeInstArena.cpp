#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"
#include "platform/base/Random.h"

// Battles in the arena, the power that the player needs to play levels, and the bosses that appear on the sea map.

// Seconds until the next battle in the arena is allowed.
float TribeInst::RemainPKRankCD() const {
  return CommonManager::TimeLeft(CommonManager::MyCommonData().PKRankCD, LastPKRankStartCD());
}

int TribeInst::GetPKRankCountToday() {
  if (!CommonManager::IsToday(LastPKRankTime())) PKRankCountToday = 0;
  return PKRankCountToday;
}

int TribeInst::GetRemainPKCountToday() {
  const VIPData* vip = MyVIPData();
  return vip ? AmountLeft(vip->PKRankCountDaily, GetPKRankCountToday()) : 0;
}

// Counts an arena battle, for today and in total.
bool TribeInst::AddPKRankCount() {
  GetPKRankCountToday();  // resets the counter on a new day
  ++PKRankCountToday;
  ++PKRankCountTotal;
  LastPKRankTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

// The price in diamonds for skipping the rest of the wait after a lost arena battle.
int TribeInst::GetPKRankResetDiamonds() const { return CommonManager::ConvertTimeToDiamond(RemainPKRankCD()); }

// Ends the waiting time after a lost arena battle, for diamonds. Only some VIP levels allow that.
bool TribeInst::ResetPKRankTime() {
  const VIPData* vip = MyVIPData();
  if (!vip || !vip->UnlockResetPKCD) return false;
  if (!UseDiamond(GetPKRankResetDiamonds(), DiamondEventType::PKRankResetTime)) return false;
  LastPKRankStartCDOA = 0;
  UpdateToDB();
  return true;
}

// Whether a tribe is allowed as an opponent in the arena.
bool TribeInst::CheckPKTribeValidate(int tribe_inst_id) const {
  return tribe_inst_id != TribeInstID &&
         std::ranges::find(LastPKTribeInstIDs, tribe_inst_id) == LastPKTribeInstIDs.end();
}

void TribeInst::AddToIgnorePKList(int tribe_inst_id) {
  if (std::ranges::find(LastPKTribeInstIDs, tribe_inst_id) != LastPKTribeInstIDs.end()) return;
  LastPKTribeInstIDs.push_back(tribe_inst_id);
  UpdateToDB();
}

void TribeInst::RemoveFromIgnorePKList(int tribe_inst_id) {
  std::erase(LastPKTribeInstIDs, tribe_inst_id);
  UpdateToDB();
}

float TribeInst::TotalRefreshPowerTime() const {
  const ProductData* power = DataBank().GetProductData(CommonManager::PowerProductID);
  return power ? power->ProduceTime : 0;
}

float TribeInst::RemainRefreshPowerTime() const {
  return CommonManager::TimeLeft(TotalRefreshPowerTime(), LastUpdatePowerTime());
}

bool TribeInst::CanRefreshPowerByTime() const { return CurGradeExpData() && Power < MaxPower(); }

// Adds the power that the tribe has regained since LastUpdatePowerTime.
void TribeInst::RefreshPowerByTime() {
  const float period = TotalRefreshPowerTime();
  if (!CanRefreshPowerByTime() || !(period > 0)) return;
  if (LastUpdatePowerTimeOA <= 0) LastUpdatePowerTimeOA = CommonManager::CurDateTimeOA();  // starts the first period
  const int periods = FloorToInt(CommonManager::CompareDateTime(LastUpdatePowerTime()) / period);
  if (periods < 1) return;
  // Adds whole periods to LastUpdatePowerTime instead of setting it to the current time. Otherwise the time that has
  // passed in the unfinished period would be lost.
  LastUpdatePowerTimeOA = LastUpdatePowerTime().AddSeconds(static_cast<double>(periods) * period).ToOA();
  AddPower(periods, /*limited=*/false);  // may exceed MaxPower
}

void TribeInst::UsePower(int nums) {
  Power = AddSaturating(Power, -nums);
  UpdateToDB();
}

int TribeInst::GetBuyPowerCountToday() {
  if (!CommonManager::IsToday(LastBuyPowerTime())) BuyPowerCountToday = 0;
  return BuyPowerCountToday;
}

int TribeInst::GetRemainBuyPowerCountToday() {
  const VIPData* vip = MyVIPData();
  return vip ? AmountLeft(vip->BuyPowerCountDaily, GetBuyPowerCountToday()) : 0;
}

// The price of the next refill of power. The table has rows for the first refills of a day. After the last row, the
// price stays the same.
ProductStack TribeInst::GetBuyPowerProduct() {
  const int next = GetBuyPowerCountToday() + 1;
  const auto& rows = DataBank().PowerDB;
  auto row = std::ranges::find(rows, next, &PowerData::BuyTime);
  if (row == rows.end()) row = std::ranges::max_element(rows, {}, &PowerData::BuyTime);
  return row == rows.end() ? ProductStack() : ProductStack{row->ResourceID1, row->ResourceNum1};
}

// Buys power. Returns false if the tribe cannot pay, or if it has bought power too often today.
bool TribeInst::BuyPowerByDiamonds() {
  if (GetRemainBuyPowerCountToday() <= 0) return false;
  const ProductStack price = GetBuyPowerProduct();
  if (!UseStorage(price.ProtoID, price.Count, DiamondEventType::TribePowerAdd)) return false;
  AddPower(CommonManager::MyCommonData().BuyPowerNums, /*limited=*/false);  // may exceed MaxPower
  ++BuyPowerCountToday;
  LastBuyPowerTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

namespace {

// Lists the bosses that may appear on the tribe's sea map: those that are not there yet, and whose grade is the tribe's
// or up to five lower.
LocalData::Rows<TaskData> BossesThatMayAppear(const TribeInst& tribe, const ActivityData& activity) {
  const auto present_bosses = tribe.GetRelateObjListByProtoID<ActivityInst>(activity.ID);
  LocalData::Rows<TaskData> bosses = DataBank().GetTasksByType(TaskType::Boss);
  std::erase_if(bosses, [&](const TaskData* boss) {
    const bool has_fitting_grade = boss->Grade >= tribe.Grade - 5 && boss->Grade <= tribe.Grade;
    const bool is_present =
        std::ranges::find(present_bosses, boss->ID, &ActivityInst::TargetTaskID) != present_bosses.end();
    return !has_fitting_grade || is_present;
  });
  return bosses;
}

}  // namespace

// Lets a boss appear on the sea map. Without `force`, this is left to chance. Returns null if no boss appears.
ActivityInst* TribeInst::TryTriggerBossTask(bool force) {
  const auto* activities = DataBank().ActivityByType.Find(ActivityType::BossTask);
  if (!activities || activities->empty()) return nullptr;
  const ActivityData& activity = activities->front();
  if (Grade < activity.TribeGrade) return nullptr;

  // The ID is part of the seed, so that two tribes get different random numbers in the same millisecond.
  const std::int64_t seed = std::int64_t{CommonManager::CurDateTime().Millisecond()} + ID;
  int dice = 0;
  if (!force) {
    const int chance_in_percent = AddSaturating(activity.TriggerProbability, TrigerBossRate);
    dice = Random(seed).Next(0, 100);
    if (dice >= chance_in_percent) return nullptr;
  }
  const LocalData::Rows<TaskData> bosses = BossesThatMayAppear(*this, activity);
  if (bosses.empty()) return nullptr;
  // Adds `dice` to get a different seed. With the same seed, a low `dice` would mean a low index.
  const std::int64_t seed_for_boss = seed + dice;
  const auto index = static_cast<std::size_t>(Random(seed_for_boss).Next(0, static_cast<int>(bosses.size())));
  // With the dates 0, the activity begins now and lasts as long as its table row says.
  return ActivityInfo::GenerateActivityInst(TribeInstID, activity.ID, bosses[index]->ID, /*start_timeoa=*/0,
                                            /*expire_timeoa=*/0);
}
