#pragma once

class ActivityInst;
class PlayerInst;
class TribeInst;
struct TaskData;

// Players fight the world boss together, in one round after the other.
ActivityInst* RunningWorldBoss();  // the current round or, during a pause, the next one
ActivityInst* LastWorldBoss();     // the last round that has ended
// Reduces the boss's hit points and updates the ranking of the players. Ends the fight if no hit points are left.
void DamageBoss(ActivityInst& activity, int damage);

// Lets a new tribe take part in the contests of its first week.
void EnterContests(const TribeInst& tribe);

// Begins a hunt: the tribe and its fans can fight a boss. Returns null if the tribe cannot begin one now.
ActivityInst* BeginHunt(TribeInst& tribe);
// Begins a hunt after a victory in a level, unless the level has the lowest difficulty.
ActivityInst* BeginHuntAfterLevel(TribeInst& tribe, const TaskData& won);
// Ends the tribe's fights against bosses of hunts, so that other players can fight them.
void LeaveHunts(const TribeInst& tribe);
// Whether a hunt can be removed: its time is up, or the boss is defeated and all players have their rewards. Never true
// while somebody is fighting.
bool IsHuntOver(const ActivityInst& hunt);

// Returns the tribe's participation in an activity if the activity is finished and the tribe has not taken its reward
// yet, otherwise null.
const PlayerInst* FindPlayerWithoutReward(const ActivityInst& activity, const TribeInst& tribe);
