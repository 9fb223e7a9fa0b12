#pragma once

#include <vector>

#include "data/ProductStack.h"
#include "model/base/PayWith.h"

class BoxInst;
class IslandInst;
class MailInst;
class ShareInst;
class TaskInst;
class TribeInst;
struct ShareType;
struct TaskData;

// The sea map: levels, ports, routes, islands and thrones, and calls for help.

bool IsWon(const TribeInst& tribe, int task_id);

// Creates the records of all tasks whose parent is won and, on the sea map, of those that follow them.
void OpenTasks(TribeInst& tribe);
// Elite levels are replaced when their time is over. Returns the records that have changed.
std::vector<TaskInst*> RenewEliteLevels(const TribeInst& tribe);
// Chooses elite levels again for the current grade, unless the tribe has won one of them already.
void UpdateUnusedEliteLevels(const TribeInst& tribe);

// Saves the victory in a task, or the end of a route. Also begins the event of a port or an island, passes a throne
// that was won, and opens the next tasks.
TaskInst& WinTask(TribeInst& tribe, const TaskData& row, int stars);
// Wins a task, and before it all tasks that lead to it and are not won yet.
TaskInst& WinWithParents(TribeInst& tribe, const TaskData& row, int stars = 1);
void WinWholeSeaMap(TribeInst& tribe);
// Corrects old worlds, in which a tribe could win all battles of an island without getting its throne.
void TakeWonThrones(const TribeInst& tribe);
// Returns the rewards for the next victory. Whether drops with a chance are among them is drawn at random.
ProductStacks RewardsOfTask(const TribeInst& tribe, const TaskData& row);

// Prepares the next event of a port or an island. The player then starts it.
void BeginPortEvent(TaskInst& task);
// Starts the kinds of events that the model cannot start itself.
bool StartPortEvent(TaskInst& task, int box_id, PayWith pay_with);

// What a boat has found at its current position on the route.
struct Discovery {
  IslandInst* Island = nullptr;
  BoxInst* Box = nullptr;
};
Discovery ArriveAtNextSpot(TaskInst& route);
IslandInst& AddIsland(const TribeInst& tribe, int task_id, int position, int holder_id);  // holder_id: 0 for nobody
// Lets every second island produce wood. The model sets all to coins when their holder changes.
void ChooseTribute(IslandInst& island);
// A rival takes an island. The mail about it contains the goods that the tribe had not collected yet.
MailInst& LoseIsland(IslandInst& island, const TribeInst& rival);
// Each day a neighbour takes one of the tribe's islands. Returns null if one is lost already, or there is none.
MailInst* LoseIslandDaily(TribeInst& tribe);
// A neighbour takes a throne that the tribe has held for a day, so that its levels can be played again. Returns the
// mail about it, which contains the rewards that were not collected yet, or null.
MailInst* LoseOldThrone(TribeInst& tribe);

// Both functions create a call for help with a box or a level. They return null if that is not possible now.
ShareInst* CallForHelp(BoxInst& box, bool to_world, bool use_diamond);
ShareInst* CallForHelp(TaskInst& task, bool to_world, bool use_diamond);
// Whether the call is from another tribe and still open. False for null.
bool CanHelp(const TribeInst& helper, const ShareInst* call);
// Open calls for help that the tribe can see: public ones and those of its friends.
std::vector<ShareInst*> CallsVisibleTo(const TribeInst& tribe, ShareType type);
ProductStacks RewardsForHelping(const ShareInst& call);
