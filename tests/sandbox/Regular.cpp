/*
 * Plays the game by fixed rules, as a player with given habits would, and reports what each day
 * brought. PlayDay moves the clock from visit to visit; a visit repeats a round of village work,
 * training, goals and one battle, and ends by filling the workshops. The actions go as requests
 * through Ask to the handlers in m_answers, in the same process, and Ask adds up the coins and
 * woods earned in m_day. Goods that were ordered are remembered in m_ordered, which later decides
 * what to make in advance. Missions that the handlers do not advance are reported through Count
 * and StateOf.
 */
#include "tests/sandbox/Regular.h"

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

Regular::Regular(Habits habits) : OwnWorld(DateTime(2026, 3, 9)), m_habits(std::move(habits)) {
  m_tribe = FoundTribe(1, "anna");
}

// The visits must be in ascending order, because the time to pass is the distance from now to the
// next hour. Battles take time of their own, and the last step makes up for it: a visit at 20:00
// with three battles of two minutes ends at 20:06, and 3 hours and 54 minutes are left until
// midnight.
Regular::Day Regular::PlayDay() {
  constexpr double Hour = 3600;
  const DateTime morning = Clock::LocalNow().Midnight();
  m_day = {};
  const int grade = m_tribe->Grade;
  for (const int hour : m_habits.Visits) {
    Pass(morning.AddSeconds(hour * Hour).SecondsSince(Clock::LocalNow()));
    PlayVisit();
  }
  // Older orders count less and less: 8 pieces become 4, 2, 1 and then 0 if no new order asks for
  // them.
  for (auto& [product, count] : m_ordered) count /= 2;
  Pass(morning.AddDays(1).SecondsSince(Clock::LocalNow()));
  m_day.Grades = m_tribe->Grade - grade;
  m_day.Coins.Saved = m_tribe->Money();
  m_day.Woods.Saved = m_tribe->Woods();
  Note(FormatText("grade {0}", m_tribe->Grade));
  return m_day;
}

// Plays some days ahead from the present state and then puts everything back, so that the caller
// can compare futures. The same luck gives the same dice, whatever the gifts are.
int Regular::ImagineCoins(int days, int luck, const std::vector<int>& gifts) {
  QoNetwork::QoBuffer world;
  WriteWorld(world);
  const DateTime now = Clock::LocalNow();
  const std::map<int, int> ordered = m_ordered;
  const int tribe_id = m_tribe->ID;
  Dice() = Random(luck);
  for (const int building_id : gifts) {
    // The price is given first, so the gifts cost him nothing. It does not count as income either,
    // since only Ask adds to it and PlayDay starts with an empty day.
    Grant(*m_tribe, BuildingPlan(*m_tribe, building_id).Price);
    Ask(Id::EVENT_MGS_CREATE_BUILDINGINST, tribe_id, building_id, true);
  }
  int coins = 0;
  for (int day = 0; day < days; ++day) coins += PlayDay().Coins.Earned;
  // The number of seconds is negative: the clock goes back to the moment at which the world was
  // saved, before that world is loaded.
  Pass(now.SecondsSince(Clock::LocalNow()));
  ClearWorld();
  ReadWorld(world);
  // The old pointer belonged to the world that was cleared. m_ordered is not part of the world, so
  // it has its own copy.
  m_tribe = TribeInfo::GetInst(tribe_id);
  m_ordered = ordered;
  return coins;
}

bool Regular::HasWonAllLevels() const {
  return std::ranges::all_of(DataBank().TaskDB, [this](const auto& entry) {
    return !entry.second.IsChapterChild() || IsWon(*m_tribe, entry.first);
  });
}

// Moves the clock and the game's current time together; if only one moved, times taken from the
// two would disagree.
void Regular::Pass(double seconds) {
  Clock::Advance(seconds);
  CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
}

void Regular::PlayVisit() {
  constexpr double TimeOfABattle = 120;
  if (BeginDay(*m_tribe)) PlaceOrdersOfNeighbours(*m_tribe);
  PlaceOrdersOfWarriors(*m_tribe);
  Ask(Id::EVENT_MGS_REFRESH_TRIBE_POWER, m_tribe->ID);
  Ask(Id::EVENT_MGS_DO_CHECK_IN);
  Count("MissionCheckIn", 0, 1);
  // The village work comes before each battle and not just once, because a battle brings rewards
  // and takes two minutes, in which goods and buildings may get ready.
  for (int battle = 0; battle < m_habits.Battles; ++battle) {
    Gather();
    FillOrders();
    BreakEggs();
    Welcome();
    Train();
    Build();
    PursueGoals();
    // Counts the battle to come: with three battles a visit, it passes 3, 2 and 1.
    const TaskData* level = ChooseLevel(m_habits.Battles - battle);
    // To run out of levels later in a visit is normal; to have none for the first battle is a
    // failure.
    EXPECT_TRUE(level || battle > 0) << "he has nothing to fight at grade " << m_tribe->Grade;
    if (!level) break;
    Win(*level);
    Pass(TimeOfABattle);
  }
  StockUp();
}

// Handles a request at once, without a network. There must be an entry for its ID in m_answers, as
// the result of the search is used directly.
template <class... Values>
void Regular::Ask(NetProtocol id, const Values&... values) {
  QoNwkPacket packet = Message(id, values...);
  // The packet has just been written, so reading has to start again at its data.
  packet.SetReadOffset(packet.GetDataPos());
  Call call{0, packet};
  TribeRequest request(m_server, call, *m_tribe);
  const int coins = m_tribe->Money(), woods = m_tribe->Woods();
  std::ranges::find(m_answers, id, &Answer::Request)->Handle(request);
  // Only a gain counts, and it is the net change of one request: one that takes 50 coins and gives
  // 80 adds 30, and one that only takes adds 0.
  m_day.Coins.Earned += std::max(m_tribe->Money() - coins, 0);
  m_day.Woods.Earned += std::max(m_tribe->Woods() - woods, 0);
  // A request may complete a mission, so those that follow it are opened before the next step
  // looks for goals.
  OpenFollowingMissions(*m_tribe);
}

// --- the village ---

namespace {
// A workshop can take the product if it is idle, makes this type, has the grade for it and has
// room in its queue.
bool MakesNow(const BuildingInst& workshop, const ProductData& product) {
  return workshop.MyType() == BuildingType::Factory && workshop.MyState() == BuildingInstState::Idle &&
         workshop.MyData()->ProductType == product.Type && workshop.Grade >= product.BuildingGrade &&
         workshop.IsProduceQueueValible();
}
}  // namespace

void Regular::Gather() {
  for (const BuildingInst* building : m_tribe->BuildingInstList()) {
    if (building->MyState() != BuildingInstState::Idle || building == m_tribe->MyStoreBuilding()) continue;
    const bool is_factory = building->MyType() == BuildingType::Factory;
    // Finished goods have to reach the building's storage first, as the loop below collects only
    // what is there.
    if (is_factory) {
      Ask(Id::EVENT_MGS_FINISH_BUILDINGINST_PRODUCE, building->ID, false, false);
    } else if (building->ProductID > 0) {
      Ask(Id::EVENT_MGS_TRY_BUILDINGINST_PRODUCEWITHMINE, building->ID);
    }
    for (const StorageInst* stack : building->Products()) {
      // Copied before the request, which takes the goods out of the storage, because the missions
      // need the number afterwards.
      const int product = stack->ProtoID, count = stack->Count;
      if (count == 0) continue;
      Ask(Id::EVENT_MGS_GET_GATHERSTORAGE_TO_TRIBE, building->ID, 1, product, 0);
      if (is_factory) {
        Count("MissionFactory", building->ProtoID, count);
        Count("MissionProductType", stack->MyData()->Type, count);
        Count("MissionProduct", product, count);
      } else {
        for (const char* kind : {"MissionGatherToTribe", "MissionGatherStorage", "MissionGatherTribute"})
          Count(kind, product, count);
      }
    }
  }
}

void Regular::FillOrders() {
  const auto has_all = [this](const OrderInst& order) { return m_tribe->ValidStorage(order.Products()); };
  // Searches again after each order, because the goods for one order may be gone when another is
  // filled.
  while (const OrderInst* order =
             m_tribe->GetRemainOrderCount() > 0 ? m_tribe->FindChild<OrderInst>(has_all) : nullptr) {
    // Noted before the request, which finishes the order.
    Remember(order->Products());
    Ask(Id::EVENT_MGS_FINISH_ORDERINST_ORDER, order->ID, true);
    Count("MissionOrder", 0, 1);
    ++m_day.Orders;
  }
  for (const ProductStack& each : LackingForOrders()) {
    // One piece at a time, until nothing is missing or Make refuses; then the next product gets
    // its turn.
    for (int missing = each.Count; missing > 0 && Make(*each.MyData());) --missing;
  }
}

// Also what they are made of.
void Regular::Remember(const ProductStacks& ordered, int times) {
  // Two chairs of three planks each add 2 to the chairs and 6 to the planks, and the same again
  // for what planks are made of.
  for (const ProductStack& each : ordered) {
    m_ordered[each.ProtoID] += times * each.Count;
    Remember(each.MyData()->StorageInstList(), times * each.Count);
  }
}

// First for the order that lacks the least, and before all goods what they are made of.
ProductStacks Regular::LackingForOrders() const {
  std::vector<OrderInst*> orders = m_tribe->OrderInstList();
  std::ranges::stable_sort(orders, {}, [this](const OrderInst* order) {
    int lacking = 0;
    for (const ProductStack& each : order->Products()) lacking += m_tribe->ShortOfStorage(each.ProtoID, each.Count);
    return lacking;
  });
  std::map<int, int> left;  // that no other order has taken
  ProductStacks lacking;
  // Takes goods from the stock for one order after the other and lists what is missing. With 2 in
  // stock and 3 wanted, it takes 2, looks for the parts of the missing 1, and only then lists that
  // 1. The next order finds 0 left. A product can be in the list more than once.
  const std::function<void(const ProductStacks&, int)> take = [&](const ProductStacks& goods, int times) {
    for (const ProductStack& each : goods) {
      // The stock is asked for only the first time; after that, the entry holds what the earlier
      // orders have left.
      int& there = left.try_emplace(each.ProtoID, StockOf(each.ProtoID)).first->second;
      const int wanted = times * each.Count, taken = std::min(there, wanted);
      there -= taken;
      if (taken == wanted) continue;
      take(each.MyData()->StorageInstList(), wanted - taken);
      lacking.push_back({each.ProtoID, wanted - taken});
    }
  };
  for (const OrderInst* order : orders) take(order->Products(), 1);
  return lacking;
}

// Goods still in the queues of the workshops count as well, or he would make the same piece again
// in each round.
int Regular::StockOf(int product_id) const {
  int stock = m_tribe->GetRemainProductStorage(product_id);
  for (const BuildingInst* workshop : m_tribe->FindBuildingInstsByType(BuildingType::Factory))
    stock += static_cast<int>(std::ranges::count(workshop->ProduceQueueList(), product_id, &QueueInst::ProtoID));
  return stock;
}

// Starts one piece in the first workshop that can take it. Returns false if there is none or a
// part is missing, which ends the loops of the callers.
bool Regular::Make(const ProductData& product) {
  const BuildingInst* workshop =
      m_tribe->FindChild<BuildingInst>([&product](const BuildingInst& each) { return MakesNow(each, product); });
  if (!workshop || !m_tribe->ValidStorage(product.StorageInstList())) return false;
  Ask(Id::EVENT_MGS_ADD_BUILDINGINST_PRODUCTSLOT, workshop->ID, product.ID, true);
  return true;
}

// Before he leaves, each workshop gets as much to do as it takes: what was ordered the most of late, and he has the
// least of.
void Regular::StockUp() {
  // 6 ordered with 2 in stock gives 6 / 3 = 2, while 3 ordered with none in stock gives 3 and
  // comes first. The 1 keeps an empty stock from dividing by zero.
  const auto need = [this](const ProductData* each) { return m_ordered[each->ID] / (1.0 + StockOf(each->ID)); };
  for (const BuildingInst* workshop : m_tribe->FindBuildingInstsByType(BuildingType::Factory)) {
    auto goods = DataBank().GetProductsByType(ProductType(workshop->MyData()->ProductType));
    // Each pass starts at most one piece, the most needed that can be made, and sorts again
    // because that piece now counts as stock. Goods that nobody ordered have a need of 0 and come
    // last.
    do {
      std::ranges::stable_sort(goods, std::greater(), need);
    } while (std::ranges::any_of(goods, [this](const ProductData* each) { return Make(*each); }));
  }
}

void Regular::Build() {
  for (const BuildingInst* building : m_tribe->BuildingInstList()) {
    // Without a high enough home grade there is no next grade to consider. The price is checked
    // for each building in turn, as the upgrades before it have already taken their share.
    const BuildingGradeGrowthData* next = building->CanUpgradeByHomeGrade() ? building->NextGradeGrowthData() : nullptr;
    if (!next || building->MyState() != BuildingInstState::Idle || !m_tribe->ValidStorage(next->NeedResources()))
      continue;
    Ask(Id::EVENT_MGS_FINISH_BUILDINGUPGRADING2, building->ID);
    ++m_day.Buildings;
    Note(FormatText("{0} {1}", building->MyData()->Name, building->Grade));
  }
  BuyBuildings();
}

// With what the upgrades have left.
void Regular::BuyBuildings() {
  for (const ProductData* each : DataBank().GetProductsByType(ProductType::Building)) {
    const BuildingPlan plan(*m_tribe, each->ID);
    const bool is_workshop = DataBank().BuildingDB.Find(each->ID)->MyType() == BuildingType::Factory;
    if (is_workshop && !m_habits.BuysWorkshops) continue;
    if (!plan.IsAllowed() || !m_tribe->ValidStorage(plan.Price)) continue;
    Ask(Id::EVENT_MGS_CREATE_BUILDINGINST, m_tribe->ID, each->ID, true);
    ++m_day.Bought;
    Note(FormatText("one more {0}", each->Name));
  }
  // A new site gets through both steps in one call if it needs no time. Otherwise a later round,
  // after a battle or on another visit, finds that its time is over.
  for (const BuildingInst* site : m_tribe->BuildingInstList()) {
    if (site->MyState() == BuildingInstState::PreBuild) ChangeState(*site, BuildingInstState::InBuild);
    if (site->IsSite() && site->RemainTime() <= 0) ChangeState(*site, BuildingInstState::Idle);
  }
}

void Regular::ChangeState(const BuildingInst& building, BuildingInstState next) {
  Ask(Id::EVENT_MGS_CHANGE_BUILDINGINSTSTATE, building.ID, static_cast<int>(next));
}

// --- the warriors ---

// Those of the formation, the weakest first, level by level, as far as the souls go.
void Regular::Train() {
  const std::vector<const ProductData*> souls{DataBank().GetProductData(CommonManager::ExpWaterProductID)};
  // Raises the weakest first: with warriors of grade 3 and 5, the first goes to 4 and then to 5
  // before both go to 6. The loop ends below the highest grade allowed, so nobody is trained
  // beyond it.
  for (int grade = 1; grade < m_tribe->MaxWarriorGrade(); ++grade) {
    for (const PositionInst* seat : m_tribe->GetGroupPositions(m_tribe->CurFormationID, AvatarType::Warrior)) {
      const AvatarInst* warrior = seat->MyAvatarInst();
      if (!warrior || warrior->Grade != grade) continue;
      const auto costs = warrior->TryGetTargetLevelAndCostDic(souls);
      // No entry for the next grade means that it cannot be reached with the souls he has.
      if (!costs.contains(grade + 1)) continue;
      const ProductStack& cost = costs.at(grade + 1).front();
      Ask(Id::EVENT_MGS_AVATARINST_USE_EXPWATER, warrior->ID, 1, cost.ProtoID, cost.Count);
    }
  }
}

// Whom the spirits call, and who gets a star of those that are left.
void Regular::Welcome() {
  for (const AvatarData* each : PlayableAvatarsOf(AvatarType::Warrior)) {
    if (!m_tribe->FindAvatarInstByProtoID(each->ID) && m_tribe->CheckCanRecruitAvatar(each->ID))
      Ask(Id::EVENT_MGS_RECRUIT_AVATARINST, each->ID, true);
  }
  for (const AvatarInst* each : m_tribe->AvatarInstList()) {
    if (each->Type != AvatarType::Warrior || !each->CanPlusStar()) continue;
    Ask(Id::EVENT_MGS_PLUS_STAR, each->ID);
    Count("MissionWarriorUpStar", each->ProtoID, 1);
  }
}

void Regular::BreakEggs() {
  constexpr int Hammer = CommonManager::SmallBombProtoID;
  // A free hammer needs both: the wait is over and the free ones of today are not used up.
  // Otherwise he needs a hammer of his own.
  const bool is_free = m_tribe->GetRemainFreeBombTime(Hammer) <= 0 && m_tribe->GetRemainFreeSmallBombCountToday() > 0;
  const bool has_hall = m_tribe->Grade >= DataBank().BuildingDB.Find(CommonManager::GodHallProtoID)->HomeGrade;
  if (!has_hall || !(is_free || m_tribe->ValidStorage(Hammer, 1))) return;
  Ask(Id::EVENT_MGS_DO_BREAK_EGG, Hammer, true, false);
  Count("MissionBombEgg", 0, 1);
}

// --- goals ---

namespace {
int CountOf(const auto& records) { return static_cast<int>(records.size()); }

// A proto_id of 0 stands for any kind. The result is 0 if nothing matches, which a goal takes as
// no progress.
int BestGrade(const auto& records, int proto_id) {
  int best = 0;
  for (const auto* each : records) {
    if (proto_id == 0 || each->ProtoID == proto_id) best = std::max(best, each->Grade);
  }
  return best;
}
}  // namespace

void Regular::PursueGoals() {
  for (MissionInst* goal : m_tribe->MissionInstList()) {
    if (goal->MyStep() == MissionStep::Finished) continue;
    // Sails first, because the state of a boat goal depends on how far the ship has come.
    Sail(*goal);
    // StateOf gives a total, but the request adds to the count, so only the difference is sent: 2
    // for a state of 5 and a count of 3. Goals that Count advances have a state of 0 and are left
    // alone here.
    const int lacking = StateOf(*goal) - goal->GetFinishCount();
    if (lacking > 0) Ask(Id::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT, goal->ID, lacking);
    // Asked again after the request, so a goal that was just reached brings its reward in the same
    // round.
    if (goal->MyStep() != MissionStep::Achieve) continue;
    Ask(Id::EVENT_MGS_GET_MISSIONINSTREWARD, goal->ID, false);
    // Daily goals come back each day, so they bring their reward but do not count as progress.
    if (goal->IsDaily()) continue;
    ++m_day.Goals;
    Note("\"" + goal->MyName() + "\"");
  }
}

// What counts by itself, as src/missions/kinds/ has it. The lessons of the first evening go well; what he does not do
// stays at 0.
int Regular::StateOf(const MissionInst& goal) const {
  const MissionData& row = *goal.MyData();
  const std::string& kind = row.PrefabName;
  const auto is_one_of = [&kind](std::initializer_list<const char*> kinds) {
    return std::ranges::count(kinds, kind) > 0;
  };
  if (kind == "MissionTaskPlays") return PlaysToday(0);
  if (kind == "MissionTaskLevels") return PlaysToday(1);
  if (is_one_of({"MissionTask", "MissionTaskElite", "MissionBoatForward"})) return IsWon(*m_tribe, row.TargetID);
  // After the goals to win a level, so that even among the lessons such a goal needs a real
  // victory. The other lessons are complete at once.
  if (row.IsNewbieAce()) return goal.TotalCount();
  if (is_one_of({"MissionDailyPower", "MissionDailyMission", "MissionIntroBuilding", "MissionIntroOperation"}))
    return 1;
  if (kind == "MissionTribeGrade") return m_tribe->Grade;
  if (kind == "MissionDailyLogin") return m_tribe->TotalLoginDaysCount;
  if (kind == "MissionBoat") return m_tribe->FindTaskInstByProtoID(row.TargetID)->CurRootSpot > 0;
  if (kind == "MissionFans") return CountOf(m_tribe->FansInstList());
  if (kind == "MissionAvatarRecruit") return CountOf(m_tribe->RecruitedAvatars(AvatarType::Warrior));
  if (kind == "MissionWarriorUpgrade") return BestGrade(m_tribe->AvatarInstList(), row.TargetID);
  if (kind == "MissionBuildingUpgrade") return BestGrade(StandingBuildings(), row.TargetID);
  if (kind == "MissionBuild")
    return static_cast<int>(std::ranges::count(StandingBuildings(), row.TargetID, &BuildingInst::ProtoID));
  return 0;
}

// Locked buildings and sites are left out, as a goal to build or upgrade something is about
// buildings that stand.
std::vector<BuildingInst*> Regular::StandingBuildings() const {
  std::vector<BuildingInst*> standing = m_tribe->BuildingInstList();
  std::erase_if(standing, [](const BuildingInst* each) {
    return each->MyState() == BuildingInstState::Locked || each->IsSite();
  });
  return standing;
}

int Regular::PlaysToday(int levels) const {
  int plays = 0;
  for (TaskInst* each : m_tribe->TaskInstList()) {
    if (each->MyData()->IsChapterChild() && each->MyData()->Levels == levels) plays += each->GetFinishCountToday(true);
  }
  return plays;
}

// Tells each running goal of this kind that something was done. A goal with a TargetID of 0
// accepts any target; one that is already achieved gets nothing more.
void Regular::Count(std::string_view kind, int target, int count) {
  for (MissionInst* goal : m_tribe->MissionInstList()) {
    const MissionData& row = *goal->MyData();
    const bool is_about_it = row.PrefabName == kind && (row.TargetID == 0 || row.TargetID == target);
    if (is_about_it && goal->CheckMissionValid() && goal->MyStep() < MissionStep::Achieve)
      Ask(Id::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT, goal->ID, count);
  }
}

// One leg of the route that the goal is about.
void Regular::Sail(const MissionInst& goal) {
  // The prefix covers both MissionBoat and MissionBoatForward; for other goals there is no route.
  const TaskInst* route =
      goal.MyData()->PrefabName.starts_with("MissionBoat") ? m_tribe->FindTaskInstByProtoID(goal.TargetID) : nullptr;
  const bool is_open = route && route->FinishStars == 0 && route->MyData()->HomeGrade <= m_tribe->Grade;
  if (is_open && m_tribe->ValidStorage({route->GetForwardResources()}))
    Ask(Id::EVENT_MGS_GO_TASKINST_FOWARDBOAT, route->ID, true);
}

// --- battles ---

// The grade of a tribe that has trained its warriors as far as his are.
int Regular::GradeOfWarriors() const {
  int sum = 0, count = 0;
  for (const PositionInst* seat : m_tribe->GetGroupPositions(m_tribe->CurFormationID, AvatarType::Warrior)) {
    if (const AvatarInst* warrior = seat->MyAvatarInst()) sum += warrior->Grade, ++count;
  }
  int grade = 1;
  // Compares sums instead of averages, which avoids rounding. Three warriors of grade 5, 5 and 6
  // have 16: enough for a tribe grade that allows 5 (15), but not for one that allows 6 (18). The
  // loop also ends after the last row of the table.
  for (const auto* next = DataBank().TribeGradeExpDB.Find(2); next && next->MaxWarriorGrade * count <= sum;
       next = DataBank().TribeGradeExpDB.Find(grade + 1)) {
    ++grade;
  }
  return grade;
}

// As tests/battle/LevelTableTest.cpp has it.
bool Regular::CanWin(const TaskData& row) const { return row.Grade <= GradeOfWarriors() + m_habits.Boldness; }

// One that is new, or else the one that brings the most experience while his power lasts for all battles.
const TaskData* Regular::ChooseLevel(int battles_left) const {
  const TaskData* best = nullptr;
  for (const auto& [id, row] : DataBank().TaskDB) {
    // Until it is won, the first level skips the checks for open chapters, plays and power below.
    if (id == CommonManager::FirstTaskProtoID && !IsWon(*m_tribe, id)) return &row;
    TaskInst* task = row.IsChapterChild() ? m_tribe->FindTaskInstByProtoID(id) : nullptr;
    const bool is_open =
        task && TaskInfo::IsOpen(m_tribe->ID, id) && TaskInfo::ValidTaskByMasterGrade(m_tribe->ID, row.Chapter);
    // A level that is not open may have no task, so this is asked before the task is used.
    if (!is_open || !CanWin(row) || !task->HasPlaysToday() || m_tribe->Power < row.Power()) continue;
    if (!IsWon(*m_tribe, id)) return &row;
    // With 40 power, three battles left and a best level that costs 10, one that costs 15 is too
    // dear, since 3 * 15 = 45. With two battles left it needs 30 and is taken if it brings more
    // experience. The first level found is kept in any case, so that there is something to fight.
    const bool is_too_dear = best && row.Power() > best->Power() && row.Power() * battles_left > m_tribe->Power;
    if (!best || (row.Exp > best->Exp && !is_too_dear)) best = &row;
  }
  return best;
}

void Regular::Win(const TaskData& level) {
  constexpr int NoTribe = 0, AllStars = 0b111, MostSouls = 30;
  // Asked before the battle, because afterwards the level is won and would no longer count as new.
  if (!IsWon(*m_tribe, level.ID)) {
    ++m_day.Levels;
    Note(level.Name);
  }
  Ask(Id::EVENT_MGS_CREATE_COMBATINST, m_tribe->ID, NoTribe, 0.0, static_cast<int>(CombatType::Task), level.ID);
  // Finishes the combat that the request before has just added at the end of the list, as a
  // victory with all three star bits set.
  Ask(Id::EVENT_MGS_FINISH_COMBATINST, m_tribe->CombatInstList().back()->ID, 60.f, true, AllStars, MostSouls);
}
