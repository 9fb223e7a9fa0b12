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

// What awaits a tribe at home: what its markets offer, its warriors wish for and its missions ask.

// The avatars of that type that a player can have, in the order of their table.
std::vector<const AvatarData*> OfferedAvatars(AvatarType type);

// Each to one grade below the highest that the tribe's grade allows, but not beyond the limit.
void RaiseBuildings(TribeInst& tribe, int factory_limit = 4);

// Markets
void StockMarket(BuildingInst& market);  // with new offers
void StockMarkets(TribeInst& tribe);

// Orders. A warrior has one at most.
void PlaceOrder(AvatarInst& warrior, const OrderData& row);
void KeepOrdersOpen(TribeInst& tribe);
std::vector<OrderInst*> PlaceOrdersOfNeighbours(TribeInst& tribe);  // until there are two: these

// Missions. Those that follow another come when that is finished.
enum class Tutorial { Ahead, LeftOut, Done };
void BeginMissions(TribeInst& tribe, Tutorial tutorial);
void BeginNewMissions(TribeInst& tribe);       // those that the tables did not have when it was founded
void BeginDaysAtMidnight(TribeInst& tribe);    // those of old worlds began at the hour in which it was founded
void OpenFollowingMissions(TribeInst& tribe);  // those whose parent is finished and whose HomeGrade is reached
// With its parts; none without such a row.
std::vector<MissionInst*> BeginMissionAnew(TribeInst& tribe, int proto_id);
