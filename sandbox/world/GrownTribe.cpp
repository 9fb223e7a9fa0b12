#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/MissionRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/FightSimulation.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

constexpr double Hour = 3600;
constexpr int GradeOfAvatars = 10;
constexpr int AllStars = 0b111;  // a bit for each star of a level

bool IsMadeOfFish(const ProductData& product) {
  const auto is_fish = [](const ProductStack& input) { return input.MyData()->MyType() == ProductType::Fish; };
  return std::ranges::any_of(product.StorageInstList(), is_fish);
}

// How much of a product a test tribe gets.
int AmountOf(const ProductData& product) {
  switch (product.MyType()) {
    case ProductType::Diamond:
      return 30'000;
    case ProductType::Money:
    case ProductType::Woods:
      return 200'000;
    case ProductType::Elite:
      return 20'000;
    case ProductType::Crops:
      return 9'000;
    case ProductType::Soul:
    case ProductType::Spirit:
    case ProductType::Obsidian:
    case ProductType::Star:
      return 400;
    case ProductType::Friendship:
    case ProductType::Ticket:
    case ProductType::Hammer:
      return 70;
    case ProductType::Fish:
      return 1;  // lets tests see what happens if a tribe has too little of a product
    case ProductType::Bread:
      if (IsMadeOfFish(product)) return 0;  // lets tests see orders for food that is missing
      break;
    default:
      break;
  }
  return product.IsWarehouseProduct() || product.MyType() == ProductType::Item ? 100 : 0;
}

// Gives a test tribe goods, some experience, a VIP level and a diamond card.
void FillStorage(TribeInst& tribe) {
  constexpr int VipLevel = 3, DaysOfTheCard = 30, DiamondsToReturn = 120;
  for (const auto& [id, product] : DataBank().ProductDB)
    tribe.AddStorage(id, AmountOf(product), DiamondEventType::GMAdd);
  const int exp_for_next_grade = tribe.NextGradeExpData()->NeedExp;
  tribe.DoAddExp(exp_for_next_grade / 4);
  tribe.VIP = VipLevel;
  tribe.TotalPuchaseDiamond = tribe.MyVIPData()->MinDiamonds;  // players reach VIP levels by buying diamonds
  tribe.AddDiamondCard(DaysOfTheCard);
  tribe.ReturnDiamonds = DiamondsToReturn;  // the player can claim these back
}

// Adds all avatars of a type except the last one, so that the player can still recruit somebody.
std::vector<AvatarInst*> EnlistAllButOne(TribeInst& tribe, AvatarType type, int grade) {
  std::vector<const AvatarData*> rows = PlayableAvatarsOf(type);
  std::vector<AvatarInst*> avatars;
  for (std::size_t i = 0; i + 1 < rows.size(); ++i) avatars.push_back(Enlist(tribe, rows[i]->ID, grade));
  return avatars;
}

// Adds warriors in different states to a test tribe: one is ready to evolve, another has all stars, and so on.
void AddWarriors(TribeInst& tribe) {
  constexpr int TopLevel = 12;
  const std::vector<AvatarInst*> warriors = EnlistAllButOne(tribe, AvatarType::Warrior, GradeOfAvatars);
  for (const AvatarInst* each : warriors) {
    for (EquipInst* piece : each->EquipInstList()) piece->Grade = 1;  // as if the piece had been upgraded once
  }
  AvatarInst &ready_to_evolve = *warriors.at(1), &with_all_stars = *warriors.at(2), &evolved = *warriors.at(3);
  // Fills all slots of this warrior with the items that he needs to evolve.
  ready_to_evolve.UseProductInSlot(AvatarInst::AllSlots, /*product_id=*/0);
  while (with_all_stars.Stars < AvatarInst::MaxStars) {
    const bool has_new_star = with_all_stars.PlusStars(/*skip=*/true);  // skip: the tribe does not pay for the star
    if (!has_new_star) break;
  }
  while (evolved.Level < TopLevel) {
    if (!evolved.Evolution()) break;
  }
  // Takes away the goods for the last warrior's next star, so that tests find a warrior who lacks them.
  if (const RoleStarGrowthData* next_star = warriors.back()->NextStarData()) {
    const int product_id = next_star->ResourceID1;
    // Despite its name, GMAdd also stands for products that the server takes away.
    tribe.UseStorage(product_id, tribe.GetRemainProductStorage(product_id), DiamondEventType::GMAdd);
  }
}

// Adds bosses to a test tribe. The first one gets full power, which new bosses do not have.
void AddBosses(TribeInst& tribe) {
  const std::vector<AvatarInst*> bosses = EnlistAllButOne(tribe, AvatarType::Boss, GradeOfAvatars);
  for (AvatarInst* boss : bosses) boss->CreateTimeOA -= 1;  // makes Boss::HasFought true
  if (!bosses.empty()) bosses.front()->DoAddPower();
}

// Adds all heroes, and all horses except one, which the player can still buy.
void AddHeroes(TribeInst& tribe) {
  for (const AvatarData* hero : PlayableAvatarsOf(AvatarType::Hero)) Enlist(tribe, hero->ID, tribe.Grade);
  const auto& horses = DataBank().GetProductsByType(ProductType::Horse);
  for (std::size_t i = 0; i + 1 < horses.size(); ++i) tribe.AddHorse(horses[i]->ID);
  AvatarInst& chief = *tribe.MasterAvatarInst();
  if (!tribe.HorseIDs.empty()) chief.ChangeHorse(tribe.HorseIDs.front());
  constexpr int GradeForEvolution = 10;
  if (!chief.EquipInstList().empty()) chief.EquipInstList().back()->Grade = GradeForEvolution;
}

// Returns an order of this warrior that the tribe can fill or, if `can_fill` is false, one that it cannot fill.
const OrderData* FindOrder(const TribeInst& tribe, const AvatarInst& warrior, bool can_fill) {
  const std::vector<OrderData>* orders = DataBank().OrderDB.Find(warrior.ProtoID);
  if (!orders) return nullptr;
  for (const OrderData& each : *orders) {
    if (tribe.ValidStorage(each.StorageInstList()) == can_fill) return &each;
  }
  return nullptr;
}

// Lets two warriors order goods from a test tribe. The tribe has the goods for the first order, but not for the second.
void PlaceFirstOrders(TribeInst& tribe) {
  bool wants_fillable = true;
  for (AvatarInst* warrior : tribe.AvatarInstList()) {
    const OrderData* order = FindOrder(tribe, *warrior, wants_fillable);
    if (!order) continue;
    PlaceOrder(*warrior, *order);
    if (!wants_fillable) return;  // both orders are placed
    wants_fillable = false;
  }
}

// Wins all easy levels of a chapter, and the first difficult one. `stars` contains the stars for each easy level, and
// is repeated if it is too short.
void WinChapter(TribeInst& tribe, int chapter_id, const std::vector<int>& stars) {
  constexpr int Easy = 0, Difficult = 1;
  std::size_t index = 0;
  for (const TaskData* level : DataBank().GetTasksByChapterAndLevel(chapter_id, Easy)) {
    WinTask(tribe, *level, stars[index % stars.size()]);
    ++index;
  }
  const auto difficult_levels = DataBank().GetTasksByChapterAndLevel(chapter_id, Difficult);
  if (!difficult_levels.empty()) WinTask(tribe, *difficult_levels.front(), AllStars);
}

// Wins the first chapter with all stars, and the second with some.
void WinFirstChapters(TribeInst& tribe) {
  const auto& chapters = DataBank().GetTasksByType(TaskType::ChildHost, /*only_top=*/false);
  if (!chapters.empty()) WinChapter(tribe, chapters[0]->ID, {AllStars});
  if (chapters.size() > 1) WinChapter(tribe, chapters[1]->ID, {AllStars, 0b011, 0b001, 0b101});
}

// Lets a test tribe win all ports before the first one that transports gold.
void WinFirstPorts(TribeInst& tribe) {
  for (const TaskData* port : DataBank().GetTasksByType(TaskType::Port, /*only_top=*/false)) {
    if (port->MyEventType() == TaskEventType::Transport) break;
    const TaskData& task_after_port = *DataBank().GetTasksByParent(port->ID).front();
    WinWithParents(tribe, task_after_port);  // also wins the port
    // The client shows no button to call for help until the player has finished an event of the port. So one event
    // counts as finished.
    constexpr int FinishedEvents = 1;
    tribe.FindTaskInstByProtoID(port->ID)->TotalFinishCount = FinishedEvents;
  }
}

// Adds two islands on the first route: one with goods to collect, and one that a neighbour has taken.
void AddIslands(TribeInst& tribe) {
  const auto& routes = DataBank().GetTasksByType(TaskType::Island, /*only_top=*/false);
  if (routes.empty()) return;
  IslandInst& own = AddIsland(tribe, routes.front()->ID, 1, 0);
  own.CreateTime0A = CommonManager::SecondsFromNow(-5 * Hour);
  own.SetWaitToGatherTime(5 * Hour);
  LoseIsland(AddIsland(tribe, routes.front()->ID, 2, 0), *Neighbours()[2]);
}

// Adds reports of earlier attacks on a test tribe, which has won three of these fights and lost one.
void AddReportsOfAttacks(TribeInst& tribe) {
  const std::vector<TribeInst*>& others = Neighbours();
  ReportAttack(tribe, *others[3], /*hours_ago=*/30, /*seconds=*/10, /*is_lost=*/false);  // too short for a replay
  CombatInst& rewarded = ReportAttack(tribe, *others[2], /*hours_ago=*/20, /*seconds=*/75, /*is_lost=*/false);
  rewarded.DefenceDiamonds = 5;
  CombatInst& lost = ReportAttack(tribe, *others[0], /*hours_ago=*/8, /*seconds=*/60, /*is_lost=*/true);
  const ProductStacks loot{{CommonManager::MoneyProductID, 800}, {CommonManager::WoodsProductID, 500}};
  lost.SaveRewards(/*is_attacker=*/true, loot);
  lost.SaveRewards(/*is_attacker=*/false, loot);  // for the defender, this is what he has lost
  for (CombatInst* report : tribe.IslandCombatInstList) report->DoCheckInfo();  // the player has seen these
  CombatInst& unseen = ReportAttack(tribe, *others[1], /*hours_ago=*/1, /*seconds=*/45, /*is_lost=*/false);
  for (CombatInst* fight : {&rewarded, &lost, &unseen}) SimulateKnownFight(*fight);
  for (const CombatInst* fight : tribe.IslandCombatInstList) CountDefence(*fight);

  // "Island lost": "... has taken your island."
  MailInst& mail = SendMail(tribe, "岛屿失守", others[0]->Name + "攻下了你的岛屿。", {});
  mail.ObjTypeValue = MailObjType::Combat;
  mail.ObjID = lost.ID;
}

// The player follows one neighbour, and is followed by another one, who has sent a gift.
void AddFriendAndFan(TribeInst& tribe) {
  TribeInst &liked = *Neighbours()[0], &fan = *Neighbours()[1];
  Befriend(tribe, liked);
  const bool is_fan = Befriend(fan, tribe);
  if (is_fan) tribe.GetFansInst(fan.ID)->SendGift();
}

// Finishes a daily mission, so that the player can claim its reward.
void AchieveDailyMission(TribeInst& tribe) {
  const auto is_daily = [](const MissionInst& mission) { return mission.Type == MissionType::Daily; };
  if (MissionInst* daily = tribe.FindChild<MissionInst>(is_daily)) daily->AddFinishCount(daily->TotalCount());
}

}  // namespace

// Turns a new tribe into one that has played for a long time, for tests. The order matters: later steps need the
// buildings, goods and warriors of earlier ones.
void GrowTribe(TribeInst& tribe) {
  UpgradeAllBuildings(tribe);
  FillStorage(tribe);
  AddHeroes(tribe);
  AddWarriors(tribe);
  AddBosses(tribe);
  // The steps above have changed the equipment of avatars, so their attack, hit points and so on are computed again.
  for (AvatarInst* each : tribe.AvatarInstList()) each->Convert1stTo2ndAttribs();
  PlaceFirstOrders(tribe);
  WinFirstChapters(tribe);
  WinFirstPorts(tribe);
  AddIslands(tribe);
  AddReportsOfAttacks(tribe);
  AddFriendAndFan(tribe);
  AchieveDailyMission(tribe);
}
