#include "tests/sandbox/DailyPlayer.h"

#include <algorithm>
#include <functional>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/buildings/BuildingPlan.h"
#include "model/buildings/QueueInst.h"
#include "model/buildings/StorageInst.h"
#include "model/missions/MissionInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "platform/base/Text.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Saved.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

DailyPlayer::DailyPlayer(Habits habits) : SandboxWorldTest(DateTime(2026, 3, 9)), m_habits(std::move(habits)) {
  m_tribe = FoundTribe(1, "anna");
}

// Plays one day: a session at each hour of the player's habits. Returns what the tribe has gained.
DailyPlayer::Day DailyPlayer::PlayDay() {
  constexpr double Hour = 3600;
  const DateTime morning = Clock::LocalNow().Midnight();
  m_day = {};
  const int grade = m_tribe->Grade;
  for (const int hour : m_habits.Hours) {
    AdvanceClock(morning.AddSeconds(hour * Hour).SecondsSince(Clock::LocalNow()));
    PlaySession();
  }
  for (auto& [product, count] : m_ordered) count /= 2;  // recent orders matter more
  AdvanceClock(morning.AddDays(1).SecondsSince(Clock::LocalNow()));
  m_day.Grades = m_tribe->Grade - grade;
  m_day.Coins.Saved = m_tribe->Money();
  m_day.Woods.Saved = m_tribe->Woods();
  AddToDiary(FormatText("grade {0}", m_tribe->Grade));
  return m_day;
}

// Gives the tribe some more buildings, plays the next days, and returns the coins that the tribe has earned in them.
// `gifts` contains the ids of the buildings' table rows. At the end, loads the world as it was before.
int DailyPlayer::SimulateCoins(int days, int seed, const std::vector<int>& gifts) {
  QoNetwork::QoBuffer world;
  WriteWorld(world);
  const DateTime beginning = Clock::LocalNow();
  const std::map<int, int> ordered = m_ordered;  // PlayDay changes these numbers, so they are restored at the end
  const int tribe_id = m_tribe->ID;
  Dice() = Random(seed);
  for (const int building_id : gifts) {
    Grant(*m_tribe, BuildingPlan(*m_tribe, building_id).Price);  // gives the tribe what the building costs
    SendRequest(Id::EVENT_MGS_CREATE_BUILDINGINST, tribe_id, building_id, /*with_goods=*/true);
  }
  int coins = 0;
  for (int day = 0; day < days; ++day) coins += PlayDay().Coins.Earned;
  AdvanceClock(beginning.SecondsSince(Clock::LocalNow()));  // a negative number: sets the clock back
  ClearWorld();
  ReadWorld(world);
  m_tribe = TribeInfo::GetInst(tribe_id);
  m_ordered = ordered;
  return coins;
}

bool DailyPlayer::HasWonAllLevels() const {
  return std::ranges::all_of(DataBank().TaskDB, [this](const auto& entry) {
    return !entry.second.IsChapterChild() || IsWon(*m_tribe, entry.first);
  });
}

void DailyPlayer::AdvanceClock(double seconds) {
  Clock::Advance(seconds);
  CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
}

// Plays one session: some battles, with the work in the village before each of them.
void DailyPlayer::PlaySession() {
  constexpr double TimeOfABattle = 120;
  // When a player logs in, the server gives his tribe new orders. Those of the neighbours come only if BeginDay
  // returns true: on the first login of a day, but not on the tribe's first day. The simulated player does not log in,
  // so the orders are placed here.
  if (BeginDay(*m_tribe)) PlaceOrdersOfNeighbours(*m_tribe);
  PlaceOrdersOfWarriors(*m_tribe);
  SendRequest(Id::EVENT_MGS_REFRESH_TRIBE_POWER, m_tribe->ID);
  SendRequest(Id::EVENT_MGS_DO_CHECK_IN);
  CountForMissions("MissionCheckIn", /*target=*/0, /*count=*/1);
  for (int battle = 0; battle < m_habits.Battles; ++battle) {
    Gather();
    FillOrders();
    BreakEggs();
    RecruitAndAddStars();
    TrainWarriors();
    Build();
    CountAndFinishMissions();
    const TaskData* level = ChooseLevel(m_habits.Battles - battle);
    EXPECT_TRUE(level || battle > 0) << "there is no level to play at grade " << m_tribe->Grade;
    if (!level) break;
    WinBattle(*level);
    AdvanceClock(TimeOfABattle);
  }
  FillWorkshops();
}

// Lets the sandbox handle a request. If the tribe has more coins or more wood afterwards, counts the difference as
// income of the day.
template <class... Values>
void DailyPlayer::SendRequest(NetProtocol id, const Values&... values) {
  QoNwkPacket packet = Message(id, values...);
  packet.SetReadOffset(packet.GetDataPos());
  Call call{0, packet};  // 0 instead of the id of a client
  TribeRequest request(m_server, call, *m_tribe);
  const int coins = m_tribe->Money(), woods = m_tribe->Woods();
  // Calls the sandbox's handler for this kind of request directly, without a connection.
  std::ranges::find(m_answers, id, &Answer::Request)->Handle(request);
  m_day.Coins.Earned += std::max(m_tribe->Money() - coins, 0);
  m_day.Woods.Earned += std::max(m_tribe->Woods() - woods, 0);
  OpenFollowingMissions(*m_tribe);
}

// --- the village ---

namespace {
bool CanProduceNow(const BuildingInst& workshop, const ProductData& product) {
  return workshop.MyType() == BuildingType::Factory && workshop.MyState() == BuildingInstState::Idle &&
         workshop.MyData()->ProductType == product.Type && workshop.Grade >= product.BuildingGrade &&
         workshop.IsProduceQueueValible();
}
}  // namespace

// Collects the products of the idle buildings, and counts them for missions.
void DailyPlayer::Gather() {
  for (const BuildingInst* building : m_tribe->BuildingInstList()) {
    if (building->MyState() != BuildingInstState::Idle || building == m_tribe->MyStoreBuilding()) continue;
    const bool is_factory = building->MyType() == BuildingType::Factory;
    if (is_factory) {
      SendRequest(Id::EVENT_MGS_FINISH_BUILDINGINST_PRODUCE, building->ID, /*use_diamond=*/false, /*only_top=*/false);
    } else if (building->ProductID > 0) {
      SendRequest(Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, building->ID);
    }
    for (const StorageInst* stack : building->Products()) {
      const int product = stack->ProtoID, count = stack->Count;
      if (count == 0) continue;
      // The count 0 means all pieces that the building has.
      SendRequest(Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, building->ID, /*list_size=*/1, product, /*count=*/0);
      if (is_factory) {
        CountForMissions("MissionFactory", building->ProtoID, count);
        CountForMissions("MissionProductType", stack->MyData()->Type, count);
        CountForMissions("MissionProduct", product, count);
      } else {
        for (const char* kind : {"MissionGatherToTribe", "MissionGatherStorage", "MissionGatherTribute"})
          CountForMissions(kind, product, count);
      }
    }
  }
}

// Delivers the orders for which the tribe has the products, up to the daily limit. Then starts to make what the other
// orders need.
void DailyPlayer::FillOrders() {
  const auto has_all = [this](const OrderInst& order) { return m_tribe->ValidStorage(order.Products()); };
  while (const OrderInst* order =
             m_tribe->GetRemainOrderCount() > 0 ? m_tribe->FindChild<OrderInst>(has_all) : nullptr) {
    CountOrdered(order->Products());
    SendRequest(Id::EVENT_MGS_FINISH_ORDERINST_ORDER, order->ID, /*with_goods=*/true);
    CountForMissions("MissionOrder", /*target=*/0, /*count=*/1);
    ++m_day.Orders;
  }
  for (const ProductStack& each : MissingForOrders()) {
    for (int missing = each.Count; missing > 0 && Produce(*each.MyData());) --missing;
  }
}

// Remembers which products were ordered, including all their ingredients. FillWorkshops makes these in advance.
void DailyPlayer::CountOrdered(const ProductStacks& ordered, int times) {
  for (const ProductStack& each : ordered) {
    m_ordered[each.ProtoID] += times * each.Count;
    CountOrdered(each.MyData()->StorageInstList(), times * each.Count);
  }
}

// Returns the products that the open orders still need. Begins with the order that needs the fewest, and lists
// ingredients before the products that are made of them.
ProductStacks DailyPlayer::MissingForOrders() const {
  std::vector<OrderInst*> orders = m_tribe->OrderInstList();
  std::ranges::stable_sort(orders, {}, [this](const OrderInst* order) {
    int missing = 0;
    for (const ProductStack& each : order->Products()) missing += m_tribe->ShortOfStorage(each.ProtoID, each.Count);
    return missing;
  });
  std::map<int, int> left;  // the stock that is left after the orders so far
  ProductStacks missing;
  const std::function<void(const ProductStacks&, int)> take_from_stock = [&](const ProductStacks& goods, int times) {
    for (const ProductStack& each : goods) {
      int& available = left.try_emplace(each.ProtoID, StockOf(each.ProtoID)).first->second;
      const int wanted = times * each.Count, taken = std::min(available, wanted);
      available -= taken;
      if (taken == wanted) continue;
      // The rest has to be made, so its ingredients are needed, too.
      take_from_stock(each.MyData()->StorageInstList(), wanted - taken);
      missing.push_back({each.ProtoID, wanted - taken});
    }
  };
  for (const OrderInst* order : orders) take_from_stock(order->Products(), 1);
  return missing;
}

int DailyPlayer::StockOf(int product_id) const {
  int stock = m_tribe->GetRemainProductStorage(product_id);
  for (const BuildingInst* workshop : m_tribe->FindBuildingInstsByType(BuildingType::Factory))
    stock += static_cast<int>(std::ranges::count(workshop->ProduceQueueList(), product_id, &QueueInst::ProtoID));
  return stock;
}

bool DailyPlayer::Produce(const ProductData& product) {
  const BuildingInst* workshop =
      m_tribe->FindChild<BuildingInst>([&product](const BuildingInst& each) { return CanProduceNow(each, product); });
  if (!workshop || !m_tribe->ValidStorage(product.StorageInstList())) return false;
  SendRequest(Id::EVENT_MGS_ADD_BUILDINGINST_PRODUCTSLOT, workshop->ID, product.ID, /*with_goods=*/true);
  return true;
}

// Fills the queues of the workshops before the player leaves, as far as the ingredients last. Prefers products that
// were ordered often and are scarce.
void DailyPlayer::FillWorkshops() {
  const auto need = [this](const ProductData* each) { return m_ordered[each->ID] / (1.0 + StockOf(each->ID)); };
  for (const BuildingInst* workshop : m_tribe->FindBuildingInstsByType(BuildingType::Factory)) {
    auto goods = DataBank().GetProductsByType(ProductType(workshop->MyData()->ProductType));
    do {
      std::ranges::stable_sort(goods, std::greater(), need);
    } while (std::ranges::any_of(goods, [this](const ProductData* each) { return Produce(*each); }));
  }
}

// Upgrades the buildings for which the tribe has the grade and the goods, and then buys new ones.
void DailyPlayer::Build() {
  for (const BuildingInst* building : m_tribe->BuildingInstList()) {
    const BuildingGradeGrowthData* next = building->CanUpgradeByHomeGrade() ? building->NextGradeGrowthData() : nullptr;
    if (!next || building->MyState() != BuildingInstState::Idle || !m_tribe->ValidStorage(next->NeedResources()))
      continue;
    SendRequest(Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, building->ID);
    ++m_day.Buildings;
    AddToDiary(FormatText("{0} {1}", building->MyData()->Name, building->Grade));
  }
  BuyBuildings();
}

// Buys further buildings with the goods that are left after the upgrades, and lets their construction begin and end.
void DailyPlayer::BuyBuildings() {
  for (const ProductData* each : DataBank().GetProductsByType(ProductType::Building)) {
    const BuildingPlan plan(*m_tribe, each->ID);
    const bool is_workshop = DataBank().BuildingDB.Find(each->ID)->MyType() == BuildingType::Factory;
    if (is_workshop && !m_habits.BuysWorkshops) continue;
    if (!plan.IsAllowed() || !m_tribe->ValidStorage(plan.Price)) continue;
    SendRequest(Id::EVENT_MGS_CREATE_BUILDINGINST, m_tribe->ID, each->ID, /*with_goods=*/true);
    ++m_day.Bought;
    AddToDiary(FormatText("one more {0}", each->Name));
  }
  for (const BuildingInst* site : m_tribe->BuildingInstList()) {
    if (site->MyState() == BuildingInstState::PreBuild) ChangeState(*site, BuildingInstState::InBuild);
    if (site->IsSite() && site->RemainTime() <= 0) ChangeState(*site, BuildingInstState::Idle);
  }
}

void DailyPlayer::ChangeState(const BuildingInst& building, BuildingInstState next) {
  SendRequest(Id::EVENT_MGS_CHANGE_BUILDINGINSTSTATE, building.ID, static_cast<int>(next));
}

// --- the warriors ---

// Upgrades the warriors in the formation with souls, beginning with the lowest grade.
void DailyPlayer::TrainWarriors() {
  const std::vector<const ProductData*> souls{DataBank().GetProductData(CommonManager::ExpWaterProductID)};
  for (int grade = 1; grade < m_tribe->MaxWarriorGrade(); ++grade) {
    for (const PositionInst* seat : m_tribe->GetGroupPositions(m_tribe->CurFormationID, AvatarType::Warrior)) {
      const AvatarInst* warrior = seat->MyAvatarInst();
      if (!warrior || warrior->Grade != grade) continue;
      const auto costs = warrior->TryGetTargetLevelAndCostDic(souls);
      if (!costs.contains(grade + 1)) continue;
      const ProductStack& cost = costs.at(grade + 1).front();
      SendRequest(Id::EVENT_MGS_AVATARINST_USE_EXPWATER, warrior->ID, /*list_size=*/1, cost.ProtoID, cost.Count);
    }
  }
}

// Recruits each warrior for whom the tribe has enough spirits. Further spirits give warriors stars.
void DailyPlayer::RecruitAndAddStars() {
  for (const AvatarData* each : PlayableAvatarsOf(AvatarType::Warrior)) {
    if (!m_tribe->FindAvatarInstByProtoID(each->ID) && m_tribe->CheckCanRecruitAvatar(each->ID))
      SendRequest(Id::EVENT_MGS_RECRUIT_AVATARINST, each->ID, /*with_goods=*/true);
  }
  for (const AvatarInst* each : m_tribe->AvatarInstList()) {
    if (each->Type != AvatarType::Warrior || !each->CanPlusStar()) continue;
    SendRequest(Id::EVENT_MGS_PLUS_STAR, each->ID);
    CountForMissions("MissionWarriorUpStar", each->ProtoID, 1);
  }
}

// Breaks one egg, if the tribe's grade allows that, and if it is free now or the tribe has a hammer.
void DailyPlayer::BreakEggs() {
  constexpr int Hammer = CommonManager::SmallBombProtoID;
  const bool is_free = m_tribe->GetRemainFreeBombTime(Hammer) <= 0 && m_tribe->GetRemainFreeSmallBombCountToday() > 0;
  const bool has_hall = m_tribe->Grade >= DataBank().BuildingDB.Find(CommonManager::GodHallProtoID)->HomeGrade;
  if (!has_hall || !(is_free || m_tribe->ValidStorage(Hammer, 1))) return;
  SendRequest(Id::EVENT_MGS_DO_BREAK_EGG, Hammer, /*use_bomb=*/true, /*group=*/false);
  CountForMissions("MissionBombEgg", 0, 1);
}

// --- missions ---

namespace {
int CountOf(const auto& records) { return static_cast<int>(records.size()); }

int BestGrade(const auto& records, int proto_id) {
  int best = 0;
  for (const auto* each : records) {
    if (proto_id == 0 || each->ProtoID == proto_id) best = std::max(best, each->Grade);
  }
  return best;
}
}  // namespace

// Some missions depend on what the tribe has, such as its grade. Updates the progress of these missions. Then takes the
// reward of each mission whose goal is reached.
void DailyPlayer::CountAndFinishMissions() {
  for (MissionInst* mission : m_tribe->MissionInstList()) {
    if (mission->MyStep() == MissionStep::Finished) continue;  // the mission is over and brings no more rewards
    MoveBoat(*mission);  // does nothing unless the goal of the mission is a journey of the boat
    const int missing = CurrentCountOf(*mission) - mission->GetFinishCount();
    if (missing > 0) SendRequest(Id::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT, mission->ID, missing);
    const bool is_goal_reached = mission->MyStep() == MissionStep::Achieve;
    if (!is_goal_reached) continue;
    SendRequest(Id::EVENT_MGS_GET_MISSIONINSTREWARD, mission->ID, /*skip=*/false);
    if (mission->IsDaily()) continue;
    ++m_day.Goals;
    AddToDiary("\"" + mission->MyName() + "\"");
  }
}

// Returns the progress of a mission that depends on what the tribe has, much as the classes in src/missions/kinds/
// compute it. Returns 0 for missions that count actions (see CountForMissions), and for those that this player never
// does.
int DailyPlayer::CurrentCountOf(const MissionInst& mission) const {
  const MissionData& row = *mission.MyData();
  const std::string& kind = row.PrefabName;
  const auto is_one_of = [&kind](std::initializer_list<const char*> kinds) {
    return std::ranges::count(kinds, kind) > 0;
  };
  if (kind == "MissionTaskPlays") return PlaysToday(0);   // in levels of the lowest difficulty
  if (kind == "MissionTaskLevels") return PlaysToday(1);  // of the next difficulty
  if (is_one_of({"MissionTask", "MissionTaskElite", "MissionBoatForward"})) return IsWon(*m_tribe, row.TargetID);
  // The simulated player does not play the other missions of the story and the tutorial. They count as done at once.
  if (row.IsNewbieAce()) return mission.TotalCount();
  // These missions need only a few taps. They count as done, too.
  if (is_one_of({"MissionDailyPower", "MissionDailyMission", "MissionIntroBuilding", "MissionIntroOperation"}))
    return 1;
  if (kind == "MissionTribeGrade") return m_tribe->Grade;
  if (kind == "MissionDailyLogin") return m_tribe->TotalLoginDaysCount;
  if (kind == "MissionBoat") return m_tribe->FindTaskInstByProtoID(row.TargetID)->CurRootSpot > 0;
  if (kind == "MissionFans") return CountOf(m_tribe->FansInstList());
  if (kind == "MissionAvatarRecruit") return CountOf(m_tribe->RecruitedAvatars(AvatarType::Warrior));
  if (kind == "MissionWarriorUpgrade") return BestGrade(m_tribe->AvatarInstList(), row.TargetID);
  if (kind == "MissionBuildingUpgrade") return BestGrade(FinishedBuildings(), row.TargetID);
  if (kind == "MissionBuild")
    return static_cast<int>(std::ranges::count(FinishedBuildings(), row.TargetID, &BuildingInst::ProtoID));
  return 0;
}

std::vector<BuildingInst*> DailyPlayer::FinishedBuildings() const {
  std::vector<BuildingInst*> finished = m_tribe->BuildingInstList();
  std::erase_if(finished, [](const BuildingInst* each) {
    return each->MyState() == BuildingInstState::Locked || each->IsSite();
  });
  return finished;
}

// Returns how many battles the player has won today in levels of this difficulty.
int DailyPlayer::PlaysToday(int difficulty) const {
  int plays = 0;
  for (TaskInst* each : m_tribe->TaskInstList()) {
    if (each->MyData()->IsChapterChild() && each->MyData()->Levels == difficulty) plays += each->GetFinishCountToday();
  }
  return plays;
}

// Counts an action of the player for the open missions of this kind, as the client would.
void DailyPlayer::CountForMissions(std::string_view kind, int target, int count) {
  for (MissionInst* mission : m_tribe->MissionInstList()) {
    const MissionData& row = *mission->MyData();
    const bool is_concerned = row.PrefabName == kind && (row.TargetID == 0 || row.TargetID == target);
    if (is_concerned && mission->CheckMissionValid() && mission->MyStep() < MissionStep::Achieve)
      SendRequest(Id::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT, mission->ID, count);
  }
}

// Moves the boat one step along the route of the mission, if the tribe can pay for it.
void DailyPlayer::MoveBoat(const MissionInst& mission) {
  const TaskInst* route = mission.MyData()->PrefabName.starts_with("MissionBoat")
                              ? m_tribe->FindTaskInstByProtoID(mission.TargetID)
                              : nullptr;
  const bool is_open = route && route->FinishStars == 0 && route->MyData()->HomeGrade <= m_tribe->Grade;
  if (is_open && m_tribe->ValidStorage({route->GetForwardResources()}))
    SendRequest(Id::EVENT_MGS_GO_TASKINST_FOWARDBOAT, route->ID, /*with_goods=*/true);
}

// --- battles ---

// A tribe can upgrade its warriors up to the grade MaxWarriorGrade, which rises with the grade of the tribe. Returns
// the highest tribe grade for which the warriors in the formation have reached MaxWarriorGrade on average. If they have
// not reached it for any grade, returns 1.
int DailyPlayer::GradeOfWarriors() const {
  int sum_of_grades = 0, count = 0;  // there are always warriors: a new tribe begins with two in its formation
  for (const PositionInst* seat : m_tribe->GetGroupPositions(m_tribe->CurFormationID, AvatarType::Warrior)) {
    if (const AvatarInst* warrior = seat->MyAvatarInst()) sum_of_grades += warrior->Grade, ++count;
  }
  // Goes on to the next tribe grade as long as the warriors' average grade is at least MaxWarriorGrade of that grade.
  int grade = 1;
  for (const auto* next = DataBank().TribeGradeExpDB.Find(2); next && next->MaxWarriorGrade * count <= sum_of_grades;
       next = DataBank().TribeGradeExpDB.Find(grade + 1)) {
    ++grade;
  }
  return grade;
}

// Assumes that only the grade of the warriors decides who wins. tests/battle/LevelTableTest.cpp measures real battles.
bool DailyPlayer::CanWin(const TaskData& row) const { return row.Grade <= GradeOfWarriors() + m_habits.GradesAhead; }

// Returns the level to play next, or null if the tribe cannot play any. Takes the first level that the tribe has not
// won yet. If it has won all levels that it can play, takes one that brings much experience.
const TaskData* DailyPlayer::ChooseLevel(int battles_left) const {
  const TaskData* best = nullptr;
  for (const auto& [id, row] : DataBank().TaskDB) {
    // The tutorial battle comes first. The tribe has no record of it until it is won, so it would fail the checks
    // below.
    if (id == CommonManager::FirstTaskProtoID && !IsWon(*m_tribe, id)) return &row;
    TaskInst* task = row.IsChapterChild() ? m_tribe->FindTaskInstByProtoID(id) : nullptr;
    const bool is_open =
        task && TaskInfo::IsOpen(m_tribe->ID, id) && TaskInfo::ValidTaskByMasterGrade(m_tribe->ID, row.Chapter);
    if (!is_open || !CanWin(row) || !task->HasPlaysToday() || m_tribe->Power < row.Power()) continue;
    if (!IsWon(*m_tribe, id)) return &row;
    // Battles cost power, which should last for the remaining battles of the session. If it would not last at the price
    // of this level, this level does not replace a cheaper one.
    const bool is_too_expensive = best && row.Power() > best->Power() && row.Power() * battles_left > m_tribe->Power;
    if (!best || (row.Exp > best->Exp && !is_too_expensive)) best = &row;
  }
  return best;
}

// Reports a victory with all stars to the sandbox. The battle itself is not simulated.
void DailyPlayer::WinBattle(const TaskData& level) {
  constexpr int NoTribe = 0, AllStars = 0b111;
  constexpr int Souls = 30;  // the souls that the player has collected on the battlefield
  if (!IsWon(*m_tribe, level.ID)) {
    ++m_day.Levels;
    AddToDiary(level.Name);
  }
  SendRequest(Id::EVENT_MGS_CREATE_COMBATINST, m_tribe->ID, /*target_id=*/NoTribe, /*time=*/0.0,
              static_cast<int>(CombatType::Task), level.ID);
  SendRequest(Id::EVENT_MGS_FINISH_COMBATINST, m_tribe->CombatInstList().back()->ID, /*seconds=*/60.f, /*is_win=*/true,
              AllStars, Souls);
}
