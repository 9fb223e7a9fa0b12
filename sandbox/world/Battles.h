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

// Begins a battle and returns its record, which usually contains the rewards for a victory already. If the battle may
// not begin, returns null and the reason in `error`. The reason is CombatErrorEnum::None if the tribe cannot answer a
// call for help, or if the pirates have left.
CombatInst* BeginBattle(CombatType type, TribeInst& attacker, int target_tribe_id, int subject_id,
                        CombatErrorEnum& error);
// Frees both tribes for other battles, if the player has left a battle without finishing it.
void LeaveBattles(const TribeInst& attacker);
// Gives the attacker the rewards and returns them.
ProductStacks FinishBattle(CombatInst& combat, float seconds, int stars, int souls);
// Gives the player back the price of a battle that he has left before it began.
void RefundEntry(const CombatInst& combat);
void MarkAsUnseen(CombatInst& combat);        // the defender has not seen the report yet
void CountDefence(const CombatInst& combat);  // counts the battle as a victory or defeat of the defender

std::vector<AvatarInst*> FightersOf(const TribeInst& tribe);       // the avatars in its current formation
std::vector<AvatarInst*> DefendersOf(const TribeInst& tribe);      // the formation and the bosses on pedestals
std::vector<BuildingInst*> WatchtowersOf(const TribeInst& tribe);  // leaves out locked and unfinished ones

// Huts from which warriors come to defend an island. They are created only for the reply that begins a battle, and for
// replays.
constexpr int MaxIslandHuts = 2;
BuildingInst& BuildIslandHut(const TribeInst& village, int grade, int index);
std::vector<BuildingInst*> BuildIslandHuts(const TribeInst& holder);  // the caller has to remove them
