#pragma once

class ActivityInst;
class PlayerInst;
class TribeInst;
struct TaskData;

// The world boss: a round that is over makes room for the next, which waits while he rests from a fight with players.
// Both are null without a row for him.
ActivityInst* RunningWorldBoss();
ActivityInst* LastWorldBoss();
// Keeps the players in the order of their scores, and ends the round with the boss's last hit points.
void HurtBoss(ActivityInst& activity, int damage);

// The rankings of its first week. Clients do not ask for them: they come with the tribe.
void EnterContests(const TribeInst& tribe);

// A boss for the tribe and its friends to hunt. Null while it has one, or is too young for any.
ActivityInst* BeginHunt(TribeInst& tribe);
ActivityInst* RouseBoss(TribeInst& tribe, const TaskData& won);  // every hard level does
// One hunts at a time, and keeps the others out until he leaves or is gone.
void LeaveHunts(const TribeInst& tribe);
// When its time is up, or its reward taken by all. Never during a fight.
bool IsHuntOver(const ActivityInst& hunt);

// Who took part in an activity that is decided, and has not been paid. Null for others.
const PlayerInst* PlayerToPay(const ActivityInst& activity, const TribeInst& tribe);
