#pragma once

#include <vector>

#include "data/ProductStack.h"

class AvatarInst;
class BuildingInst;
class CombatInst;
class TribeInst;
struct CombatErrorEnum;
struct CombatType;

// What a server adds to a battle that a client fights: who may begin it, who stands on both sides, and what its end
// pays.

// Its attack rewards are what a victory would pay. Null with the error.
CombatInst* BeginBattle(CombatType type, TribeInst& attacker, int target_tribe_id, int bind_id, CombatErrorEnum& error);
void LeaveBattles(const TribeInst& attacker);  // he has walked out of those that he has not ended
// Gives the attacker what he has won, and tells it.
ProductStacks FinishBattle(CombatInst& combat, float seconds, int stars, int souls);
// What the beginning has cost him who turns back before the first blow.
void GiveBackEntry(const CombatInst& combat);
void LeaveUnseen(CombatInst& combat);  // it is news to whom it was fought against
void CountDefence(const CombatInst& combat);

std::vector<AvatarInst*> FightersOf(const TribeInst& tribe);       // those seated in its present formation
std::vector<AvatarInst*> DefendersOf(const TribeInst& tribe);      // with the bosses on its pedestals
std::vector<BuildingInst*> WatchtowersOf(const TribeInst& tribe);  // that stand

// From which the first warriors of a tribe come out to defend its island.
constexpr int MostIslandHuts = 2;
BuildingInst& RaiseIslandHut(const TribeInst& village, int grade, int index);
std::vector<BuildingInst*> RaiseIslandHuts(const TribeInst& holder);  // the caller removes them again
