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

// Creates the records of the tasks that the tribe can reach now, and of those that follow them on the sea map.
void OpenTasks(TribeInst& tribe);
// When the time for the elite levels is over, they start again from the first. Returns the records that have changed.
std::vector<TaskInst*> RenewEliteLevels(const TribeInst& tribe);
// Chooses elite levels again for the current grade, unless the tribe has won one of them already.
void UpdateUnusedEliteLevels(const TribeInst& tribe);

// Saves the victory in a task, or the end of a route. Also prepares the first event of a port or an island, passes a
// throne that was won, and opens the next tasks.
TaskInst& WinTask(TribeInst& tribe, const TaskData& row, int stars);
// Wins a task and, before it, the tasks that lead to it. Tasks that are already won are not won again.
TaskInst& WinWithParents(TribeInst& tribe, const TaskData& row, int stars = 1);
void WinWholeSeaMap(TribeInst& tribe);
// Corrects old worlds, in which a tribe could win all battles of an island without getting its throne.
void TakeWonThrones(const TribeInst& tribe);
// Returns the rewards for the next victory. Whether drops with a chance are among them is drawn at random.
ProductStacks RewardsOfTask(const TribeInst& tribe, const TaskData& row);

// Prepares the next event of a port or an island, for example by adding the boxes that a merchant wants to be filled.
void BeginPortEvent(TaskInst& task);
// Starts a discovery, a transport or an exploration. The model starts the visits of merchants and markets itself.
bool StartPortEvent(TaskInst& task, int box_id, PayWith pay_with);

// What a boat has found at its current position on the route.
struct Discovery {
  IslandInst* Island = nullptr;
  BoxInst* Box = nullptr;
};
Discovery ArriveAtNextSpot(TaskInst& route);
// With holder_id 0, the island belongs to the tribe.
IslandInst& AddIsland(const TribeInst& tribe, int task_id, int position, int holder_id);
// Lets every second island produce wood. The model sets all to coins when their holder changes.
void ChooseTribute(IslandInst& island);
// A rival takes an island. The mail about it contains the goods that the tribe had not collected yet.
MailInst& LoseIsland(IslandInst& island, const TribeInst& rival);
// Once a day, a neighbour takes one of the tribe's islands. Returns null if the tribe has no islands, or if another
// tribe already holds one of them.
MailInst* LoseIslandDaily(TribeInst& tribe);
// A neighbour takes a throne that the tribe has held for a day, so that its levels can be played again. Returns the
// mail about it, which contains the rewards that were not collected yet, or null.
MailInst* LoseOldThrone(TribeInst& tribe);

// Both functions create a call for help with a box or a level. They return null if that is not possible now.
ShareInst* CallForHelp(BoxInst& box, bool to_world, bool use_diamond);
ShareInst* CallForHelp(TaskInst& level, bool to_world, bool use_diamond);
// Whether the call is from another tribe and still open. False for null.
bool CanHelp(const TribeInst& helper, const ShareInst* call);
// Open calls for help that the tribe can see: public ones and those of its friends.
std::vector<ShareInst*> CallsVisibleTo(const TribeInst& tribe, ShareType type);
ProductStacks RewardsForHelping(const ShareInst& call);
