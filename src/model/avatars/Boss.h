#pragma once

class AvatarInst;
struct ProductData;

// What is special about a boss who has joined the tribe: a battle tires him, and then he wants to rest or to eat.
namespace Boss {

int PowerForBattle(const AvatarInst& boss);
bool IsTired(const AvatarInst& boss);  // he has not enough for a battle
bool HasFought(const AvatarInst& boss);
void Fight(AvatarInst& boss);
void Rest(AvatarInst& boss);  // gives him what has come back by itself meanwhile
bool Likes(const AvatarInst& boss, const ProductData& food);

}  // namespace Boss
