/*
 * Looks up the player's tribe and task rows, judges the state of ports and boss hunts, and turns
 * numbers into label text, warnings and offers for the map's screens. The functions keep no state
 * of their own: they read the account, the tribe's records and the data tables again on each call.
 * Whatever goes through MyTribe, such as MyTask and the power checks, needs a tribe to exist.
 */
#include "ui/seamap/map/SeaMap.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Random.h"

TribeInst& SeaMap::MyTribe() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) throw EmptyReferenceError(typeid(TribeInst));
  return *tribe;
}

const TaskData* SeaMap::TaskRow(int task_id) { return DataBank().TaskDB.Find(task_id); }

// Null means only that the tribe has no record of the task. Without a tribe, MyTribe throws before
// the search starts.
TaskInst* SeaMap::MyTask(int task_id) { return MyTribe().FindTaskInstByProtoID(task_id); }

const TaskData* SeaMap::FirstChildRow(int task_id) {
  const auto& children = DataBank().GetTasksByParent(task_id);
  return children.empty() ? nullptr : children.front();
}

// Brings a port's event up to date, and returns its present state.
TaskState SeaMap::AdvancePortEvent(TaskInst& task) {
  // Two phases of the event may have ended since the last update. Each call of CheckPortEventState ends one at most.
  task.CheckPortEventState();
  return task.CheckPortEventState();
}

// Both tests count: a port without stars gives false even if its State is None.
bool SeaMap::AwaitsNextEvent(const TaskInst& port) { return port.FinishStars > 0 && port.State == TaskState::None; }

bool SeaMap::IsRewardWaiting(const ActivityInst& activity) {
  return activity.State == ActivityState::Achieved && activity.GetPlayerInstByTribeInstID(AccountInfo::TribeInstID) &&
         std::ranges::count(activity.FinishTribeInstIDs, AccountInfo::TribeInstID) == 0;
}

bool SeaMap::IsBossThere(const ActivityInst& activity) {
  return activity.State == ActivityState::Started && activity.RemainTime() > 0;
}

// Returns the hunt that the map shows, or null if there is none.
ActivityInst* SeaMap::MostUrgentHunt() {
  // The order of these names is the ranking, because max_element compares their values: a later
  // name wins. Moving one changes which hunt the map shows.
  enum Urgency { HuntIsOver, HuntOfFriend, OwnHunt, RewardWaits };
  const auto urgency = [](const ActivityInst* hunt) {
    // This test has to come first. A beaten boss is no longer Started, so the next line would rank
    // his hunt as HuntIsOver and the reward could be passed over.
    if (IsRewardWaiting(*hunt)) return RewardWaits;
    if (!IsBossThere(*hunt)) return HuntIsOver;
    return hunt->IsMine() ? OwnHunt : HuntOfFriend;
  };
  const std::vector<ActivityInst*> hunts = ActivityInfo::GetActivitiesByType(ActivityType::BossTask);
  const auto most_urgent = std::ranges::max_element(hunts, {}, urgency);
  // Null only if the list is empty. If all hunts are over, one of them is still returned, so
  // callers have to check its state. Among equals, the first in the list wins.
  return most_urgent == hunts.end() ? nullptr : *most_urgent;
}

// 0.2 seconds give 1, so a countdown reaches 0 only when no time is left; -3.5 gives 0.
int SeaMap::ToWholeSeconds(float seconds_left) { return std::max(CeilToInt(seconds_left), 0); }

// --- pictures and numbers ---

std::string SeaMap::PlayerIcon(int sex) { return sex == 2 ? "PlayerIconF" : "PlayerIconM"; }

std::string SeaMap::IslandPicture(int seed) { return "Island" + std::to_string(Random(seed).Next(0, 5)); }

void SeaMap::ShowPercent(const Ref<Label>& label, int percent) { SetText(label, "{0}%", percent); }

// Shows a fraction as a percentage with two decimals, such as 0.5 as "50.00%".
void SeaMap::ShowPercentWithDecimals(const Ref<Label>& label, float part) {
  const int hundredths = ToInt(RoundTo(part * 10'000.0, 0));
  // The decimals are written digit by digit to keep a leading zero: 0.0705 becomes 705, and then
  // 7, 0 and 5, shown as "7.05%".
  SetText(label, "{0}.{1}{2}%", hundredths / 100, hundredths / 10 % 10, hundredths % 10);
}

void SeaMap::ShowPowerCost(const Ref<UIPriceItem>& chip, const TaskData* row) {
  // A missing row counts as a cost of 0, which hides the chip.
  const int power = row ? row->Power() : 0;
  SetShown(chip, power > 0);
  if (chip && power > 0) chip->CreateCost({CommonManager::PowerProductID, power}, CostText::WithStock);
}

// --- warnings and offers ---

void SeaMap::WarnLockedByParent(const TaskData& row) {
  const TaskData* parent = TaskRow(row.ParentID);
  if (parent) CommonNetwork::BeginWarning(FormatText(Texts::Get("TaskLockedByParent"), parent->Name), Palette::White);
}

std::string SeaMap::LockedByGradeText(const TaskData& row) {
  return FormatText(Texts::Get("TaskLockedByHomeGrade"), Texts::Get("Tribe"), row.HomeGrade);
}

bool SeaMap::HasPowerFor(const TaskData& row) {
  // Only compares and spends nothing. Power equal to the cost is enough.
  if (MyTribe().Power >= row.Power()) return true;
  Warn("NotEnoughPower");
  return false;
}

void SeaMap::OfferToBuyPower() {
  if (MyTribe().GetRemainBuyPowerCountToday() <= 0) return Warn("BuyPowerCountFinished");
  UIManager::ShowUIBuyPowerDialog();
}

void SeaMap::ShowEliteMarket() {
  UIManager::ShowUIMarketBoard(StoreTypeEnum::EliteMarket, CommonManager::EliteMarketProtoID);
}
