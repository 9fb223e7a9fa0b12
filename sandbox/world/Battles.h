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

// Begins a battle, or returns null if the battle is not allowed. `type` decides what `subject_id` stands for: a level,
// an island and so on.
CombatInst* BeginBattle(CombatType type, TribeInst& attacker, int target_tribe_id, int subject_id,
                        CombatErrorEnum& error);
// Frees the attacker and his opponents for other battles if he has left a battle unfinished.
void LeaveBattles(const TribeInst& attacker);
// Ends a battle, gives the attacker the rewards and returns them. `souls` is how many souls he has collected.
ProductStacks FinishBattle(CombatInst& combat, float seconds, int stars, int souls);
// Refunds the cost of a level or a hunt that the player has left before the battle began.
void RefundEntry(const CombatInst& combat);
void MarkAsUnseen(CombatInst& combat);        // the defender has not seen the report yet
void CountDefence(const CombatInst& combat);  // counts the battle as a victory or defeat of the defender

std::vector<AvatarInst*> FightersOf(const TribeInst& tribe);       // the avatars in its current formation
std::vector<AvatarInst*> DefendersOf(const TribeInst& tribe);      // the formation and the bosses on pedestals
std::vector<BuildingInst*> WatchtowersOf(const TribeInst& tribe);  // leaves out locked and unfinished ones

// Huts from which warriors come to defend an island. They exist only for a battle or a replay.
constexpr int MaxIslandHuts = 2;
BuildingInst& BuildIslandHut(const TribeInst& village, int grade, int index);
// Adds huts to the buildings of an island's holder. The caller writes these buildings into a reply, and then removes
// the huts.
std::vector<BuildingInst*> BuildIslandHuts(const TribeInst& holder);
