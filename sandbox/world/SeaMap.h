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

// Creates the records of the tasks that the tribe can reach now, and of some later ones that the sea map already shows.
void OpenTasks(TribeInst& tribe);
// When the time limit for the elite levels is over, starts the series that fits the tribe's grade. Returns the changed
// records.
std::vector<TaskInst*> RenewEliteLevels(const TribeInst& tribe);
// If the tribe has not won any of its current elite levels yet, replaces them by those for its current grade.
void UpdateUnusedEliteLevels(const TribeInst& tribe);

// Saves that the tribe has won a task or has reached the end of a route, and opens the next tasks. A victory at a port
// or an island can also prepare an event there, and one on an explorers' island can give the tribe its throne.
TaskInst& WinTask(TribeInst& tribe, const TaskData& row, int stars);
// Wins a task and, before it, the tasks that lead to it. Tasks that are already won are not won again.
TaskInst& WinWithParents(TribeInst& tribe, const TaskData& row, int stars = 1);
void WinWholeSeaMap(TribeInst& tribe);
// In old saved worlds, a tribe could win all battles of an island without getting its throne. Gives the tribe these
// thrones.
void TakeWonThrones(const TribeInst& tribe);
// Returns the rewards for the next victory. Some rewards depend on chance.
ProductStacks RewardsOfTask(const TribeInst& tribe, const TaskData& row);

// Prepares the next event of a port or an island, for example by adding the boxes that a merchant wants to be filled.
void BeginPortEvent(TaskInst& task);
// Starts a prepared discovery, transport or exploration. The model itself starts the visits of merchants and markets.
// `box_id` is the box that the player has chosen; explorations ignore it.
bool StartPortEvent(TaskInst& task, int box_id, PayWith pay_with);

// What a boat has found at its current position on the route.
struct Discovery {
  IslandInst* Island = nullptr;
  BoxInst* Box = nullptr;
};
Discovery ArriveAtNextSpot(TaskInst& route);
// Adds an island at a spot of a route. `holder_id` is the tribe that holds the island; 0 means `tribe` itself.
IslandInst& AddIsland(const TribeInst& tribe, int task_id, int position, int holder_id);
// Decides whether the island produces wood, as every second one does. IslandInst sets the product to coins whenever an
// island gets another holder.
void ChooseTribute(IslandInst& island);
// A rival takes an island. The mail about it contains the goods that the tribe had not collected yet.
MailInst& LoseIsland(IslandInst& island, const TribeInst& rival);
// Called at most once a day: a neighbour takes one of the tribe's islands. Returns the mail about it. Does nothing and
// returns null if the tribe has no islands, or if another tribe already holds one of them.
MailInst* LoseIslandDaily(TribeInst& tribe);
// A neighbour takes a throne that the tribe has held for a day, so that its levels can be played again. Returns the
// mail about it, which contains the rewards that were not collected yet, or null.
MailInst* LoseOldThrone(TribeInst& tribe);

// The next two functions create a call for help with a box or a level. They return null if that is not possible now.
// With `to_world`, all players see the call, otherwise only the tribe's fans. `use_diamond` has no effect, because
// tribes do not have to wait between two calls.
ShareInst* CallForHelp(BoxInst& box, bool to_world, bool use_diamond);
ShareInst* CallForHelp(TaskInst& level, bool to_world, bool use_diamond);
// Whether the call is from another tribe and still open. False for null.
bool CanHelp(const TribeInst& helper, const ShareInst* call);
// Open calls for help that the tribe can see: public ones and those of its friends.
std::vector<ShareInst*> CallsVisibleTo(const TribeInst& tribe, ShareType type);
ProductStacks RewardsForHelping(const ShareInst& call);
