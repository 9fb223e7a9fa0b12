#include "sandbox/world/Home.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/MissionInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

std::vector<const AvatarData*> PlayableAvatarsOf(AvatarType type) {
  std::vector<const AvatarData*> rows;
  for (const auto& [id, row] : DataBank().AvatarDB) {
    if (row.CanLord && row.MyType() == type) rows.push_back(&row);
  }
  return rows;
}

// Upgrades each unlocked building to one grade below the highest that is possible now. Factories stop at the grade
// `factory_limit`.
void UpgradeAllBuildings(TribeInst& tribe, int factory_limit) {
  for (BuildingInst* building : tribe.BuildingInstList()) {
    if (building->MyState() == BuildingInstState::Locked) continue;
    for (;;) {
      const int grade_after_next = building->Grade + 2;
      const BuildingGradeGrowthData* row = building->GetGradeGrowthData(grade_after_next);
      const bool leaves_an_upgrade = row && row->HomeGrade <= tribe.Grade;
      const bool is_at_limit = building->MyType() == BuildingType::Factory && building->Grade >= factory_limit;
      if (!leaves_an_upgrade || is_at_limit) break;
      building->Upgrade(/*skip_proc=*/true);  // without the time for construction
    }
  }
}

// --- markets ---

// Replaces all offers of a market by new random ones.
void RenewOffers(BuildingInst& market) {
  constexpr int Offers = 10;
  const bool is_elite = market.ProtoID == CommonManager::EliteMarketProtoID;
  market.ClearRelateObjList<BoxInst>(true);
  market.LastUpdateMarketTimeOA = CommonManager::CurDateTimeOA();
  BoxInfo::GenerateBoxesByStoreData(market.TribeInstID, is_elite ? StoreTypeEnum::EliteMarket : StoreTypeEnum::Treasure,
                                    BoxType::Market, BindTargetType::BuildingInstID, market.ID, Offers,
                                    Dice().Next(0, 1'000'000));
}

void RenewOffersOfMarkets(TribeInst& tribe) {
  for (const int kind : {CommonManager::MarketProtoID, CommonManager::EliteMarketProtoID}) {
    for (BuildingInst* market : tribe.FindBuildingInstsByProtoID(kind)) RenewOffers(*market);
  }
}

// --- orders ---

namespace {

// Whether the tribe has a building that makes this product.
bool CanBeMade(const TribeInst& tribe, const ProductStack& goods) {
  const ProductData* product = goods.MyData();
  return product && tribe.FindChild<BuildingInst>([product](const BuildingInst& maker) {
    return maker.MyState() != BuildingInstState::Locked && maker.MyData()->ProductType == product->Type &&
           maker.Grade >= product->BuildingGrade;
  });
}

// For each warrior: the id of the last order that he has placed (OrderData).
Persistent<std::map<int, int>> last_orders("LastWishes");

// Returns the orders that this warrior can place, except those for goods that the village cannot make.
std::vector<const OrderData*> PossibleOrders(const TribeInst& tribe, const AvatarInst& warrior) {
  std::vector<const OrderData*> orders;
  const std::vector<OrderData>* rows = DataBank().OrderDB.Find(warrior.ProtoID);
  if (!rows) return orders;
  const auto can_be_made = [&tribe](const ProductStack& goods) { return CanBeMade(tribe, goods); };
  for (const OrderData& row : *rows) {
    if (std::ranges::all_of(row.StorageInstList(), can_be_made)) orders.push_back(&row);
  }
  return orders;
}

// Chooses a warrior's next order. If there is a choice, avoids the order that he placed last.
const OrderData* DrawOrder(const TribeInst& tribe, const AvatarInst& warrior) {
  std::vector<const OrderData*> orders = PossibleOrders(tribe, warrior);
  // A filled order strengthens the warrior. Keeps the last two orders, which strengthen him most.
  while (orders.size() > 2) orders.erase(orders.begin());
  if (orders.size() == 2) {
    const int last_id = (*last_orders)[warrior.ID];
    std::erase_if(orders, [last_id](const OrderData* each) { return each->ID == last_id; });
  }
  return orders.empty() ? nullptr : DrawFrom(orders);
}

// Creates an order for goods, which pays coins and experience. `row_id` is the table row of a warrior's order, or 0 for
// the order of a neighbour.
OrderInst* OrderGoods(OrderType type, int tribe_id, const AvatarInst& sender, int row_id, const ProductStacks& wanted) {
  constexpr int PriceFactor = 2;  // orders pay twice the value of the goods
  ProductStack money{CommonManager::MoneyProductID}, exp{CommonManager::TribeExpProductID};
  for (const ProductStack& goods : wanted) {
    money.Count += PriceFactor * goods.MyData()->Money * goods.Count;
    exp.Count += CommonManager::MyCommonData().TribeExpPerOrder * goods.Count;
  }
  OrderInst* order = OrderInfo::GenerateOrderInst(type, tribe_id, sender.ID, row_id, wanted, {money, exp});
  if (!order) return nullptr;
  order->OrderFromName = sender.Name;
  order->OrderFromSex = sender.MyData()->Sex;
  return order;
}

auto CountOrders(const TribeInst& tribe, OrderType type) {
  return std::ranges::count(tribe.OrderInstList(), type, &OrderInst::MyType);
}

}  // namespace

void PlaceOrder(AvatarInst& warrior, const OrderData& row) {
  OrderGoods(OrderType::Warrior, warrior.TribeInstID, warrior, row.ID, row.StorageInstList());
}

// Lets neighbours order goods that the tribe can make. At most two such orders exist at a time. Returns the new orders.
std::vector<OrderInst*> PlaceOrdersOfNeighbours(TribeInst& tribe) {
  constexpr int MaxOpenOrders = 2, MaxCount = 3;
  constexpr int NoRow = 0;
  const OrderType type = OrderType::None;  // orders that are not from one of the tribe's warriors
  auto goods = DataBank().GetValidProductsByHomeGrade(tribe.Grade);
  std::erase_if(goods, [&tribe](const ProductData* each) {
    const bool is_raw = each->StorageInstList().empty();  // the list says what the product is made from
    return is_raw || !CanBeMade(tribe, {each->ID, 1});
  });
  std::vector<OrderInst*> placed;
  while (!goods.empty() && CountOrders(tribe, type) < MaxOpenOrders) {
    const ProductStack wanted{DrawFrom(goods)->ID, Dice().Next(1, MaxCount + 1)};
    std::erase(goods, wanted.MyData());  // so that the new orders are for different products
    const AvatarInst* sender = DrawFrom(Neighbours())->MasterAvatarInst();
    if (sender) placed.push_back(OrderGoods(type, tribe.ID, *sender, NoRow, {wanted}));
  }
  return placed;
}

// Lets warriors order goods from their tribe. Each warrior has at most one order, and all together have at most six.
void PlaceOrdersOfWarriors(TribeInst& tribe) {
  constexpr int MaxOpenOrders = 6;
  std::vector<AvatarInst*> warriors = tribe.AvatarInstList();
  // The list begins with another warrior after each filled order, so that each of them gets a turn.
  if (!warriors.empty())
    std::ranges::rotate(warriors, warriors.begin() + tribe.OrderFinishCountTotal % std::ssize(warriors));
  for (AvatarInst* warrior : warriors) {
    if (CountOrders(tribe, OrderType::Warrior) >= MaxOpenOrders) break;
    const bool has_order = std::ranges::count(tribe.OrderInstList(), warrior->ID, &OrderInst::OrderFromID) > 0;
    const OrderData* order = has_order ? nullptr : DrawOrder(tribe, *warrior);
    if (order) PlaceOrder(*warrior, *order);
  }
  // Remembers what each warrior has ordered, so that DrawOrder can choose something else for his next order.
  for (const OrderInst* order : tribe.OrderInstList()) {
    if (order->MyType() == OrderType::Warrior) (*last_orders)[order->OrderFromID] = order->ProtoID;
  }
}

// --- missions ---

namespace {

// Returns the dates between which a mission can be played, or zeros if it has no limit.
std::pair<double, double> PeriodOf(const TribeInst& tribe, const MissionData& row) {
  const double created = tribe.CreateTimeOA, first_day = std::floor(created);
  if (row.MyType() == MissionType::SevenDaysGrade) return {first_day, created + 7};
  if (row.MyType() != MissionType::SevenDays) return {};
  const auto& days = *DataBank().GetMissionsByType(MissionType::SevenDays);
  const double day = first_day + static_cast<double>(std::ranges::find(days, &row) - days.begin());
  // The first day lasts at least 24 hours, even if the tribe was created in the evening.
  return {day, std::max(day, created) + 1};
}

// Whether the tribe can already play what the mission asks for. The guide hand must not point at something locked.
bool IsWithinReach(const TribeInst& tribe, const MissionData& row) {
  if (row.MyType() == MissionType::Daily && row.TaskID > 0 && !IsWon(tribe, row.TaskID)) return false;
  const bool is_level = row.MyType() == MissionType::ChildTask || row.MyType() == MissionType::LevelTask;
  const bool is_at_sea = is_level || row.MyType() == MissionType::Task;
  return tribe.Grade >= row.HomeGrade && (!is_at_sea || TaskInfo::ValidTaskByMasterGrade(tribe.ID, row.TargetID)) &&
         (!is_level || TaskInfo::ValidTaskByParent(tribe.ID, row.TargetID));
}

// Creates the record of a mission. A mission for one of the first seven days also gets its child missions.
MissionInst& AddMission(const TribeInst& tribe, const MissionData& row, int parent_inst_id = 0) {
  const auto [begin, end] = PeriodOf(tribe, row);
  // With None, 0, 0 and {}, the type, target, count and rewards come from the table row.
  MissionInst& mission =
      *MissionInfo::GenerateMissionInst(tribe.ID, row.ID, MissionType::None, 0, 0, {}, parent_inst_id, begin, end);
  // The target of a PayReturn mission is the number of diamonds that it pays. GenerateMissionInst does not set it.
  if (row.MyType() == MissionType::PayReturn) mission.TargetID = row.TargetID;
  if (row.MyType() != MissionType::SevenDays) return mission;
  for (const MissionData& part : DataBank().MissionList) {
    if (part.ParentID == row.ID && !part.Deleted) AddMission(tribe, part, mission.ID);
  }
  return mission;
}

// Whether a mission neither follows another one nor waits for a grade.
bool IsOpenFromStart(const MissionData& row) { return row.ParentID <= 0 && row.HomeGrade == 0; }

}  // namespace

// Gives a new tribe its first missions. `tutorial` says whether the tutorial begins, is finished or is left out.
void BeginMissions(TribeInst& tribe, Tutorial tutorial) {
  for (const MissionData& row : DataBank().MissionList) {
    const bool is_created_by_client = row.MyType() == MissionType::Battle;
    if (row.Deleted || is_created_by_client) continue;
    const bool is_lesson = row.IsNewbieAce();  // a mission of the tutorial
    if (!is_lesson || tutorial == Tutorial::Ahead) {
      if (IsOpenFromStart(row)) AddMission(tribe, row);
    } else if (tutorial == Tutorial::Done) {
      MissionInst& lesson = AddMission(tribe, row);
      lesson.FinishCount = lesson.TotalCount();
      lesson.ChangeMissionStep(MissionStep::Finished, /*skip=*/false);
    }
  }
  OpenFollowingMissions(tribe);
}

// Gives a tribe the missions that were added to the game after its world was saved.
void BeginNewMissions(TribeInst& tribe) {
  std::set<int> known_ids;
  for (const MissionInst* mission : tribe.MissionInstList()) known_ids.insert(mission->ProtoID);
  for (const MissionData& row : DataBank().MissionList) {
    const bool is_created_by_client = row.MyType() == MissionType::Battle;
    // Lessons are missions of the tutorial. They are left out here, because the tutorial only begins for new tribes.
    const bool is_lesson = row.IsNewbieAce();
    if (row.Deleted || is_created_by_client || is_lesson || !IsOpenFromStart(row)) continue;
    if (!known_ids.contains(row.ID)) AddMission(tribe, row);
  }
  OpenFollowingMissions(tribe);
}

// Mends saved worlds in which the missions of the first seven days do not begin at 0:00. No mission ends earlier than
// before.
void BeginDaysAtMidnight(TribeInst& tribe) {
  for (MissionInst* each : tribe.MissionInstList()) {
    const auto [begin, end] = PeriodOf(tribe, *each->MyData());
    if (each->ExpireTimeOA <= 0) continue;
    each->CreateTimeOA = begin;
    each->ExpireTimeOA = std::max(each->ExpireTimeOA, end);
  }
}

// Begins a mission and its sub-missions from the start, even if they have begun before. Returns their records.
std::vector<MissionInst*> RestartMission(TribeInst& tribe, int proto_id) {
  const MissionData* row = DataBank().GetMissionDataByID(proto_id);
  if (!row) return {};
  MissionInst* mission = tribe.FindMissionInstByProtoID(proto_id);
  if (!mission) mission = &AddMission(tribe, *row);
  std::vector<MissionInst*> begun;
  for (MissionInst* each : tribe.MissionInstList()) {
    const bool is_part = each->ParentInstID == mission->ID;
    if (each != mission && !is_part) continue;
    each->CurStepValue = MissionStep::None;
    each->FinishCount = each->CurStar = 0;
    begun.push_back(each);
  }
  return begun;
}

// Gives the tribe the missions that it can play from now on. They have waited for the end of another mission, for a
// grade or for a victory.
void OpenFollowingMissions(TribeInst& tribe) {
  for (const MissionData& row : DataBank().MissionList) {
    const MissionInst* parent = row.Deleted ? nullptr : tribe.FindMissionInstByProtoID(row.ParentID);
    const bool waits_for_grade = !row.Deleted && row.ParentID <= 0 && row.HomeGrade > 0;
    const bool is_due = waits_for_grade || (parent && parent->MyStep() == MissionStep::Finished);
    if (is_due && !tribe.FindMissionInstByProtoID(row.ID) && IsWithinReach(tribe, row)) AddMission(tribe, row);
  }
}
