#pragma once

#include <vector>

#include "data/ProductStack.h"

class AvatarInst;
class BuildingInst;
class CombatInst;
class TribeInst;
struct CombatErrorEnum;
struct CombatType;

// The client plays the battles. The server decides whether a battle may begin, and which rewards a victory brings.

// Begins a battle and returns its record, which usually contains the rewards for a victory already. `subject_id` is the
// id of what the attacker fights for. For a level, this is the id of its table row. For an island, an activity, a box
// with an enemy or a call for help, it is the id of the record. Fights in the arena ignore `subject_id`.
//
// If the battle may not begin, returns null and sets `error` to the reason. Two of the possible reasons have no error
// code: the tribe cannot answer the call for help, or the pirates have left. Then `error` is CombatErrorEnum::None.
CombatInst* BeginBattle(CombatType type, TribeInst& attacker, int target_tribe_id, int subject_id,
                        CombatErrorEnum& error);
// Called when the player may have left battles without finishing them. Marks both tribes of each such battle as free,
// so that they can take part in other battles.
void LeaveBattles(const TribeInst& attacker);
// Ends a battle, gives the attacker the rewards and returns them. `souls` is how many souls he has collected.
ProductStacks FinishBattle(CombatInst& combat, float seconds, int stars, int souls);
// Gives the player back the price of a battle that he has left before it began.
void RefundEntry(const CombatInst& combat);
void MarkAsUnseen(CombatInst& combat);        // the defender has not seen the report yet
void CountDefence(const CombatInst& combat);  // counts the battle as a victory or defeat of the defender

std::vector<AvatarInst*> FightersOf(const TribeInst& tribe);       // the avatars in its current formation
std::vector<AvatarInst*> DefendersOf(const TribeInst& tribe);      // the formation and the bosses on pedestals
std::vector<BuildingInst*> WatchtowersOf(const TribeInst& tribe);  // leaves out locked and unfinished ones

// Huts from which warriors come to defend an island. When a battle begins, the server creates them, sends them to the
// client of the attacker and removes them again. For a replay, the server creates such huts in the copy of the
// defending tribe that the replay shows.
constexpr int MaxIslandHuts = 2;
BuildingInst& BuildIslandHut(const TribeInst& village, int grade, int index);
// Creates the huts for a battle, and adds them to the buildings of the tribe that holds the island. The caller sends
// all these buildings to the attacker's client, and then has to remove the huts.
std::vector<BuildingInst*> BuildIslandHuts(const TribeInst& holder);
