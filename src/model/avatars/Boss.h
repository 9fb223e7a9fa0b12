#pragma once

class AvatarInst;
struct ProductData;

// Rules for a boss who has joined the tribe. Each battle costs him power, which recovers with time.
namespace Boss {

int PowerForBattle(const AvatarInst& boss);
bool IsTired(const AvatarInst& boss);  // the boss has too little power for a battle
bool HasFought(const AvatarInst& boss);
void Fight(AvatarInst& boss);
void AddRecoveredPower(AvatarInst& boss);  // adds the power that has recovered with time
bool Likes(const AvatarInst& boss, const ProductData& food);

}  // namespace Boss
