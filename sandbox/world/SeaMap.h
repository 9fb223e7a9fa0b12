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
// Elite levels can be played for a limited time. If that time is over, replaces them by the elite levels for the
// tribe's present grade. Returns the changed records: those of the tasks to which the elite levels belong.
std::vector<TaskInst*> RenewEliteLevels(const TribeInst& tribe);
// If the tribe has not won any of its current elite levels yet, replaces them by those for its current grade.
void UpdateUnusedEliteLevels(const TribeInst& tribe);

// Saves that the tribe has won a task or has reached the end of a route, and opens the next tasks. A victory at a port
// or an island can also prepare an event there. A tribe that has won all levels of an explorers' island gets the throne
// of that island.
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
// Starts an event that BeginPortEvent has prepared: a search for a box, a transport of gold, or an exploration.
// `box_id` is the box that the player has chosen; explorations ignore it. Returns whether the event has started. The
// other two kinds of events, the visits of merchants and markets, are started by TaskInst::CheckPortEventState when it
// is time, or earlier by TaskInst::StartPortEvent if the tribe pays diamonds.
bool StartPortEvent(TaskInst& task, int box_id, PayWith pay_with);

// What a boat has found at its current position on the route.
struct Discovery {
  IslandInst* Island = nullptr;
  BoxInst* Box = nullptr;
};
Discovery ArriveAtNextSpot(TaskInst& route);
// Adds an island at a spot of a route. `holder_id` is the tribe that holds the island; 0 means `tribe` itself.
IslandInst& AddIsland(const TribeInst& tribe, int task_id, int position, int holder_id);
// Decides whether the island produces wood instead of coins. That depends on its route and its position there. Has to
// be called after each change of an island's holder, because IslandInst then sets the island's product back to coins.
void ChooseTribute(IslandInst& island);
// The tribe `rival` takes the island from the player who holds it. Returns the mail that tells him about the loss. The
// mail contains the goods of the island that he had not collected yet.
MailInst& LoseIsland(IslandInst& island, const TribeInst& rival);
// Called at most once a day: a neighbour takes one of the islands that the tribe has discovered. Returns the mail about
// the loss. Does nothing and returns null if the tribe has discovered no islands yet, or if another tribe holds one of
// them at the moment.
MailInst* LoseIslandDaily(TribeInst& tribe);
// If the tribe has held the throne of an explorers' island for a day, a neighbour takes the throne, so that the player
// can explore the island again. Returns the mail about the loss, which contains the rewards that the player had not
// collected yet. Returns null if no throne was lost.
MailInst* LoseOldThrone(TribeInst& tribe);

// The next two functions create a call for help with a box or a level. They return null if that is not possible now.
// With `to_world`, all players see the call, otherwise only the tribe's fans. `use_diamond` has no effect: it is meant
// for skipping a wait between two calls, but there is no such wait.
ShareInst* CallForHelp(BoxInst& box, bool to_world, bool use_diamond);
ShareInst* CallForHelp(TaskInst& level, bool to_world, bool use_diamond);
// Whether the tribe `helper` can answer this call for help: the call must come from another tribe and still be open.
// False if `call` is null.
bool CanHelp(const TribeInst& helper, const ShareInst* call);
// Open calls for help that the tribe can see: public ones and those of its friends.
std::vector<ShareInst*> CallsVisibleTo(const TribeInst& tribe, ShareType type);
ProductStacks RewardsForHelping(const ShareInst& call);
