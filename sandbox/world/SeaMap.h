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

// Functions for the sea map, and for the calls for help that tribes make there.

bool IsWon(const TribeInst& tribe, int task_id);

// Creates the records of the tasks that the tribe can reach now, and of some later ones that the sea map already shows.
void OpenTasks(TribeInst& tribe);
// Elite hosts are tasks that offer levels for a limited time. Opens the first level in each host whose time is over.
// Returns these hosts.
std::vector<TaskInst*> RenewEliteLevels(const TribeInst& tribe);
// If no level of an elite series is won yet, replaces the series by the one for the tribe's present grade.
void UpdateUnusedEliteLevels(const TribeInst& tribe);

// Saves that the tribe has won a task or has reached the end of a route, and opens the next tasks.
TaskInst& WinTask(TribeInst& tribe, const TaskData& row, int stars);
// Wins a task and, before it, the tasks that lead to it. Tasks that are already won are not won again.
TaskInst& WinWithParents(TribeInst& tribe, const TaskData& row, int stars = 1);
void WinWholeSeaMap(TribeInst& tribe);
// In worlds saved by older versions, a tribe may have won all levels of an explorers' island without getting the throne
// of the island. Gives the tribe these thrones.
void TakeWonThrones(const TribeInst& tribe);
// Returns the rewards for the next victory. Some rewards depend on chance.
ProductStacks RewardsOfTask(const TribeInst& tribe, const TaskData& row);

// Prepares the next event of a port or an island, for example by adding the boxes that a merchant wants to be filled.
void BeginPortEvent(TaskInst& task);
// Starts the search, transport or exploration that BeginPortEvent has prepared. `box_id` is the box that the player has
// chosen; explorations ignore it.
bool StartPortEvent(TaskInst& task, int box_id, PayWith pay_with);

// What a boat has found at its current position on the route.
struct Discovery {
  IslandInst* Island = nullptr;
  BoxInst* Box = nullptr;
};
Discovery ArriveAtNextSpot(TaskInst& route);
// Adds an island to a route on the sea map of `tribe`. If another tribe holds the island, `holder_id` is its id,
// otherwise 0.
IslandInst& AddIsland(const TribeInst& tribe, int task_id, int position, int holder_id);
// Decides whether the island produces wood instead of coins. ServerRules calls this after each change of the holder,
// which sets the product back to coins.
void ChooseTribute(IslandInst& island);
// The tribe `rival` takes the island from the player who holds it. Returns the mail that tells him about the loss.
MailInst& LoseIsland(IslandInst& island, const TribeInst& rival);
// Lets a neighbour take one of the tribe's islands. Call this at most once a day. Returns the mail about the loss, or
// null.
MailInst* LoseIslandDaily(TribeInst& tribe);
// If the tribe has held a throne for a day or longer, a computer tribe takes it. Returns the mail about the loss, or
// null.
MailInst* LoseOldThrone(TribeInst& tribe);

// Create a call for help, or return null if the tribe may not call now. With `to_world`, all players see the call,
// otherwise only the tribe's fans. `use_diamond` has no effect.
ShareInst* CallForHelp(BoxInst& box, bool to_world, bool use_diamond);
ShareInst* CallForHelp(TaskInst& level, bool to_world, bool use_diamond);
// Whether the tribe `helper` can answer this call for help: the call must come from another tribe and still be open.
// False if `call` is null.
bool CanHelp(const TribeInst& helper, const ShareInst* call);
// Open calls for help that the tribe can see: public ones and those of its friends.
std::vector<ShareInst*> CallsVisibleTo(const TribeInst& tribe, ShareType type);
ProductStacks RewardsForHelping(const ShareInst& call);
