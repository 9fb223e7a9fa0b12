#pragma once

class AvatarInst;
struct ProductData;

// Rules for a boss who has joined the tribe. Each battle in which the boss fights costs him power. The power recovers
// with time, and the player can restore it with food or diamonds.
namespace Boss {

int PowerForBattle(const AvatarInst& boss);
bool IsTired(const AvatarInst& boss);  // the boss has too little power for a battle
bool HasFought(const AvatarInst& boss);
void Fight(AvatarInst& boss);
void AddRecoveredPower(AvatarInst& boss);  // adds the power that has recovered with time
bool Likes(const AvatarInst& boss, const ProductData& food);

}  // namespace Boss
