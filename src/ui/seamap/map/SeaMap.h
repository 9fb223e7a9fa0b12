#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class ActivityInst;
class AvatarInst;
class BaseInst;
class TaskInst;
class TribeInst;
class UIPriceItem;
struct TaskData;
struct TaskState;

// Functions that several screens of the sea map use.
namespace SeaMap {

// Returns the player's tribe. Throws an exception if there is none.
TribeInst& MyTribe();
const TaskData* TaskRow(int task_id);
TaskInst* MyTask(int task_id);  // the player's record of the task, or null
// Returns the first child of the task. For a port, that is the island to which its boat sails.
const TaskData* FirstChildRow(int task_id);
// Brings a port's event up to date, and returns its present state.
TaskState AdvancePortEvent(TaskInst& task);
bool AwaitsNextEvent(const TaskInst& port);          // the port is won, but has no event at the moment
bool IsRewardWaiting(const ActivityInst& activity);  // the boss is beaten, and the player can collect a reward
bool IsBossThere(const ActivityInst& activity);      // the boss is alive, and its time is not over
// Returns the hunt that the map shows, or null. A hunt with a waiting reward comes first.
ActivityInst* MostUrgentHunt();
int ToWholeSeconds(float seconds_left);  // rounded up, and never below 0

inline Vec2 PlaceOf(const SceneObject& object) { return {object.Position.x, object.Position.y}; }
inline Vec3 ToPosition(Vec2 place) { return {place.x, place.y, 0}; }

std::string PlayerIcon(int sex);
std::string IslandPicture(int seed);  // one of several pictures, always the same for the same seed
void ShowPercent(const Ref<Label>& label, int percent);
void ShowPercentWithDecimals(const Ref<Label>& label, float part);      // 0.5 as "50.00%"
void ShowPowerCost(const Ref<UIPriceItem>& chip, const TaskData* row);  // hidden if the task costs no power

void WarnLockedByParent(const TaskData& row);
std::string LockedByGradeText(const TaskData& row);
bool HasPowerFor(const TaskData& row);  // shows a warning if the player has too little power
void OfferToBuyPower();                 // shows a warning if the player can buy no more today
void ShowEliteMarket();

}  // namespace SeaMap
