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

// The village: markets, orders and missions.

// All avatars of this type that players can have, in the order of the table.
std::vector<const AvatarData*> PlayableAvatarsOf(AvatarType type);

// Upgrades the unlocked buildings, but leaves the last possible upgrade of each to the player. Factories are not
// upgraded beyond the grade `factory_limit`.
void UpgradeAllBuildings(TribeInst& tribe, int factory_limit = 4);

// Markets
void RenewOffers(BuildingInst& market);
void RenewOffersOfMarkets(TribeInst& tribe);

// Orders. Each warrior of the tribe has at most one.
void PlaceOrder(AvatarInst& warrior, const OrderData& row);
void PlaceOrdersOfWarriors(TribeInst& tribe);
std::vector<OrderInst*> PlaceOrdersOfNeighbours(TribeInst& tribe);  // returns the new ones

// Missions. Some follow others and begin when those are finished.

// Whether the tutorial is still ahead of a new tribe, is left out, or counts as done.
enum class Tutorial { Ahead, LeftOut, Done };
void BeginMissions(TribeInst& tribe, Tutorial tutorial);
void BeginNewMissions(TribeInst& tribe);       // missions that are new in the tables since the last version
void BeginDaysAtMidnight(TribeInst& tribe);    // for old worlds: missions of the first week begin at midnight
void OpenFollowingMissions(TribeInst& tribe);  // missions whose conditions are met now
// Begins a mission, or begins it again. Returns its record and those of its parts; nothing if there is no such mission.
std::vector<MissionInst*> RestartMission(TribeInst& tribe, int proto_id);
