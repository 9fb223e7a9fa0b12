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

// Begins a battle, or returns null if it may not begin. `error` is the reason then, but not every reason has a code.
// `subject_id` is the id of what the attacker fights for: of a table row for levels, otherwise of a record.
CombatInst* BeginBattle(CombatType type, TribeInst& attacker, int target_tribe_id, int subject_id,
                        CombatErrorEnum& error);
// Marks the tribes of the attacker's unfinished battles as free for other battles.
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

// Huts from which warriors come to defend an island. They exist only for a battle or a replay.
constexpr int MaxIslandHuts = 2;
BuildingInst& BuildIslandHut(const TribeInst& village, int grade, int index);
// Creates the huts for a battle. The caller has to remove them after sending them to the attacker's client.
std::vector<BuildingInst*> BuildIslandHuts(const TribeInst& holder);
