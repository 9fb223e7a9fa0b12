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

// Upgrades the unlocked buildings as far as the tribe's grade allows, except for the last possible upgrade of each. So
// the player still has something to upgrade. Factories are not upgraded beyond the grade `factory_limit`.
void UpgradeAllBuildings(TribeInst& tribe, int factory_limit = 4);

// Markets
void RenewOffers(BuildingInst& market);
void RenewOffersOfMarkets(TribeInst& tribe);

// Orders. Each warrior of the tribe has at most one.
void PlaceOrder(AvatarInst& warrior, const OrderData& row);
void PlaceOrdersOfWarriors(TribeInst& tribe);
std::vector<OrderInst*> PlaceOrdersOfNeighbours(TribeInst& tribe);  // returns the new ones

// Missions. Some follow others and begin when those are finished.

// What a new tribe gets of the missions of the tutorial. Ahead: the player has to play them. LeftOut: they are not
// created. Done: they are created as finished missions.
enum class Tutorial { Ahead, LeftOut, Done };
// Gives a new tribe its first missions.
void BeginMissions(TribeInst& tribe, Tutorial tutorial);
// For tribes that were saved by an older version: adds the missions that the older version did not have, if their
// conditions are met. Does not begin the tutorial.
void BeginNewMissions(TribeInst& tribe);
// For tribes that were saved by an older version, in which the missions of the first week could begin at any time of
// day: lets each of them begin at 0:00 of its day.
void BeginDaysAtMidnight(TribeInst& tribe);
// Adds the missions whose conditions are met now.
void OpenFollowingMissions(TribeInst& tribe);
// Begins a mission, or begins it again. Returns its record and those of its parts; nothing if there is no such mission.
std::vector<MissionInst*> RestartMission(TribeInst& tribe, int proto_id);
