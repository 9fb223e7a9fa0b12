#pragma once

#include <vector>

class AvatarInst;
class BuildingInst;
class MissionInst;
class OrderInst;
class TribeInst;
struct AvatarData;
struct AvatarType;
struct OrderData;

// What the server does for the village of a tribe: upgrades buildings, and creates market offers, orders and missions.

// All avatars of this type that players can have, in the order of the table.
std::vector<const AvatarData*> PlayableAvatarsOf(AvatarType type);

// Upgrades each unlocked building to one grade below the highest that it can have now, and factories at most to the
// grade `factory_limit`.
void UpgradeAllBuildings(TribeInst& tribe, int factory_limit = 4);

// Markets
void RenewOffers(BuildingInst& market);
void RenewOffersOfMarkets(TribeInst& tribe);

// Orders. Each warrior of the tribe has at most one.
void PlaceOrder(AvatarInst& warrior, const OrderData& row);
void PlaceOrdersOfWarriors(TribeInst& tribe);
std::vector<OrderInst*> PlaceOrdersOfNeighbours(TribeInst& tribe);  // returns the new ones

// Missions. Some follow others and begin when those are finished.

// What a new tribe gets of the tutorial: missions that the player still has to play, no missions, or finished ones.
enum class Tutorial { Ahead, LeftOut, Done };
// Gives a new tribe its first missions.
void BeginMissions(TribeInst& tribe, Tutorial tutorial);
// Gives a tribe the missions that were added to the game after its world was saved, but does not begin the tutorial.
void BeginNewMissions(TribeInst& tribe);
// Lets the missions of a tribe's first seven days begin at midnight. In old saved worlds, they begin at other times.
void BeginDaysAtMidnight(TribeInst& tribe);
// Adds the missions whose conditions are met now.
void OpenFollowingMissions(TribeInst& tribe);
// Begins a mission and its sub-missions from the start, even if they have begun before. Returns their records, or an
// empty list if there is no such mission.
std::vector<MissionInst*> RestartMission(TribeInst& tribe, int proto_id);
