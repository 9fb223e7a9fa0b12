#pragma once

#include <vector>

#include "data/ProductStack.h"

class ActionInst;
class ActivityInst;
class AvatarInst;
class BuildingInst;
class CombatInst;
class PlayerInst;
class TribeInst;
struct TaskData;
struct CombatErrorEnum;
struct CombatType;

// Its attack rewards are what a victory would pay. Null with the error.
CombatInst* BeginBattle(CombatType type, TribeInst& attacker, int target_tribe_id, int bind_id, CombatErrorEnum& error);
// Gives the attacker what he has won, and tells it.
ProductStacks FinishBattle(CombatInst& combat, float seconds, int stars, int souls);
// What the beginning has cost him who turns back before the first blow.
void GiveBackEntry(const CombatInst& combat);
void LeaveUnseen(CombatInst& combat);  // it is news to whom it was fought against

std::vector<AvatarInst*> FightersOf(const TribeInst& tribe);       // those seated in its present formation
std::vector<AvatarInst*> DefendersOf(const TribeInst& tribe);      // with the bosses on its pedestals
std::vector<BuildingInst*> WatchtowersOf(const TribeInst& tribe);  // that stand
// From which the first warriors of a tribe come out to defend its island. The caller removes them again.
std::vector<BuildingInst*> RaiseIslandHuts(const TribeInst& holder);

bool IsReported(const CombatInst& combat);  // to the tribes that fought, who can look at it again
// Replays. They show copies of the tribes, so that a client does not overwrite the living ones.
void KeepAction(const CombatInst& combat, const ActionInst& action);
std::vector<ActionInst*> ActionsForReplay(CombatInst& combat);     // imagined where there is no log; none if that fails
TribeInst* CopyForReplay(const CombatInst& combat, int tribe_id);  // null for a tribe that only the client knew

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
