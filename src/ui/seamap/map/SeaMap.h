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

// What the screens of the sea map share.
namespace SeaMap {

// The player's tribe. Without one it throws, as an empty Ref does.
TribeInst& MyTribe();
const TaskData* TaskRow(int task_id);
TaskInst* MyTask(int task_id);
const TaskData* FirstChildRow(int task_id);  // of a port: the island that its route leads to
// Moves a port's event on through all the periods that have passed.
TaskState AdvancePortEvent(TaskInst& task);
bool AwaitsNextEvent(const TaskInst& port);          // it is won, and its next event has not come yet
bool IsRewardWaiting(const ActivityInst& activity);  // he is beaten, and the player not yet paid
bool IsBossThere(const ActivityInst& activity);      // he lives, and has not left yet
// Of all hunts, one whose reward waits comes first, then one that is on, the player's own before his friends'. Null
// without any.
ActivityInst* MostUrgentHunt();
int ToWholeSeconds(float seconds);  // parts of a second count as one

inline Vec2 PlaceOf(const SceneObject& object) { return {object.Position.x, object.Position.y}; }
inline Vec3 ToPosition(Vec2 place) { return {place.x, place.y, 0}; }

std::string PlayerIcon(int sex);
std::string IslandPicture(int seed);
void ShowPercent(const Ref<Label>& label, int percent);
void ShowPercentWithDecimals(const Ref<Label>& label, float part);      // with two decimals
void ShowPowerCost(const Ref<UIPriceItem>& chip, const TaskData* row);  // hidden where that is nothing

void WarnLockedByParent(const TaskData& row);
std::string LockedByGradeText(const TaskData& row);
bool HasPowerFor(const TaskData& row);  // or says so
void OfferToBuyPower();
void ShowEliteMarket();

}  // namespace SeaMap
