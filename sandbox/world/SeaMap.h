#pragma once

#include <vector>

#include "data/ProductStack.h"

class BoxInst;
class IslandInst;
class MailInst;
class ShareInst;
class TaskInst;
class TribeInst;
struct ShareType;
struct TaskData;

// How the sea opens to a tribe: what each victory and each voyage leads to and pays, who takes whose islands, and how
// others help.

bool IsWon(const TribeInst& tribe, int task_id);

// Makes the records of the tasks that have come within reach: those whose parent is won, and on the map one more.
void OpenTasks(TribeInst& tribe);
// The elite roads whose time is over begin anew: these.
std::vector<TaskInst*> DrawEliteLevels(const TribeInst& tribe);
// Who has won nothing there today takes the road that fits him now: he may have grown, or come from an older version.
void ChangeUnusedRoads(const TribeInst& tribe);

// A victory, or the end of a route: notes the stars, begins the task's event or takes its throne, and opens what
// follows.
TaskInst& WinTask(TribeInst& tribe, const TaskData& row, int stars);
TaskInst& WinWithAllBefore(TribeInst& tribe, const TaskData& row, int stars = 1);
void WinAllOfTheSea(TribeInst& tribe);
// Of the islands whose battles were all won when only a round that somebody had started counted.
void TakeThronesThatAreWon(const TribeInst& tribe);
// What the next victory pays; what a level may drop is drawn.
ProductStacks RewardsOfTask(const TribeInst& tribe, const TaskData& row);

// The next round of a port's or an island's event, which then waits to be started.
void BeginPortEvent(TaskInst& task);
// For the events that the model does not start.
bool StartPortEvent(TaskInst& task, int box_id, bool use_res);

// What a boat finds where it has just arrived.
struct Sighting {
  IslandInst* Island = nullptr;
  BoxInst* Box = nullptr;
};
Sighting LookAround(TaskInst& route);
IslandInst& AddIsland(const TribeInst& tribe, int task_id, int position, int holder_id);  // 0 for a free one
// Every other one pays wood. The model has each pay money, whenever its holder changes.
void ChooseTribute(IslandInst& island);
// The news of it brings what had been gathered there.
MailInst& LoseIsland(IslandInst& island, const TribeInst& rival);
// Where a tribe has islands, one is to be fought for each day. Null when a rival holds one already.
MailInst* LoseIslandOfTheDay(TribeInst& tribe);
// A neighbour takes it, so the levels of its island can be fought again. The news brings what had not been gathered.
MailInst* LoseThroneHeldForADay(TribeInst& tribe);

// Null when the task may not ask now.
ShareInst* CallForHelp(BoxInst& box, bool to_world, bool use_diamond);
ShareInst* CallForHelp(TaskInst& task, bool to_world, bool use_diamond);
// Another tribe's call, which still waits. May be asked about null.
bool CanAnswer(const TribeInst& helper, const ShareInst* call);
// Those with the world, and those of whom it follows with their fans.
std::vector<ShareInst*> SharesFor(const TribeInst& tribe, ShareType type);
ProductStacks RewardsForHelp(const ShareInst& call);
