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

// How much of a product a test tribe has at the beginning.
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
      return 1;  // too little, so that tests also find a missing product
    default:
      break;
  }
  const auto is_fish = [](const ProductStack& input) { return input.MyData()->MyType() == ProductType::Fish; };
  const bool is_made_of_fish =
      product.MyType() == ProductType::Bread && std::ranges::any_of(product.StorageInstList(), is_fish);
  if (is_made_of_fish) return 0;
  return product.IsWarehouseProduct() || product.MyType() == ProductType::Item ? 100 : 0;
}

// Gives the tribe goods, some experience, a VIP level and a diamond card.
void FillStorage(TribeInst& tribe) {
  constexpr int Vip = 3, DaysOfTheCard = 30;
  for (const auto& [id, product] : DataBank().ProductDB)
    tribe.AddStorage(id, AmountOf(product), DiamondEventType::GMAdd);
  tribe.DoAddExp(tribe.NextGradeExpData()->NeedExp / 4);
  tribe.VIP = Vip;
  tribe.TotalPuchaseDiamond = tribe.MyVIPData()->MinDiamonds;
  tribe.AddDiamondCard(DaysOfTheCard);
  tribe.ReturnDiamonds = 120;
}

// Adds all avatars of a type except the last one, so that the player can still recruit somebody.
std::vector<AvatarInst*> EnlistAllButOne(TribeInst& tribe, AvatarType type, int grade) {
  std::vector<const AvatarData*> rows = PlayableAvatarsOf(type);
  std::vector<AvatarInst*> avatars;
  for (std::size_t i = 0; i + 1 < rows.size(); ++i) avatars.push_back(Enlist(tribe, rows[i]->ID, grade));
  return avatars;
}

// Adds warriors and bosses to a test tribe. The warriors have different stages of development.
void AddWarriors(TribeInst& tribe) {
  constexpr int Grade = 10, TopLevel = 12;
  const std::vector<AvatarInst*> warriors = EnlistAllButOne(tribe, AvatarType::Warrior, Grade);
  for (const AvatarInst* each : warriors) {
    for (EquipInst* piece : each->EquipInstList()) piece->Grade = 1;
  }
  // One warrior has everything for an evolution, the next one has all stars, and the third has evolved several times.
  warriors.at(1)->UseProductInSlot(AvatarInst::AllSlots, 0);
  while (warriors.at(2)->Stars < AvatarInst::MaxStars && warriors[2]->PlusStars(/*skip=*/true)) continue;
  while (warriors.at(3)->Level < TopLevel && warriors[3]->Evolution()) continue;
  // The last one cannot get a star, because the product for it is missing.
  if (const RoleStarGrowthData* star = warriors.back()->NextStarData()) {
    tribe.UseStorage(star->ResourceID1, tribe.GetRemainProductStorage(star->ResourceID1), DiamondEventType::GMAdd);
  }
  // New bosses do not have full power. The first one gets it here. All count as having fought before, because they
  // joined yesterday (see Boss::HasFought).
  const std::vector<AvatarInst*> bosses = EnlistAllButOne(tribe, AvatarType::Boss, Grade);
  for (AvatarInst* boss : bosses) boss->CreateTimeOA -= 1;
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

// Places two orders: one that the tribe can fill, and one that it cannot.
void PlaceFirstOrders(TribeInst& tribe) {
  bool can_fill = true;
  for (AvatarInst* warrior : tribe.AvatarInstList()) {
    const std::vector<OrderData>* rows = DataBank().OrderDB.Find(warrior->ProtoID);
    if (!rows) continue;
    const auto row = std::ranges::find(
        *rows, can_fill, [&](const OrderData& each) { return tribe.ValidStorage(each.StorageInstList()); });
    if (row == rows->end()) continue;
    PlaceOrder(*warrior, *row);
    if (!can_fill) return;
    can_fill = false;
  }
}

// Wins the first chapter with all stars, the second with some, the first difficult level of both, and all ports before
// the first one that transports gold.
void WinFirstChapters(TribeInst& tribe) {
  constexpr int AllStars = 0b111, SomeStars[] = {AllStars, 0b011, 0b001, 0b101};
  const auto& chapters = DataBank().GetTasksByType(TaskType::ChildHost, /*only_top=*/false);
  for (std::size_t chapter = 0; chapter < std::min<std::size_t>(chapters.size(), 2); ++chapter) {
    std::size_t index = 0;
    for (const TaskData* level : DataBank().GetTasksByChapterAndLevel(chapters[chapter]->ID, 0)) {
      WinTask(tribe, *level, chapter == 0 ? AllStars : SomeStars[index % std::size(SomeStars)]);
      ++index;
    }
    const auto difficult_levels = DataBank().GetTasksByChapterAndLevel(chapters[chapter]->ID, 1);
    if (!difficult_levels.empty()) WinTask(tribe, *difficult_levels.front(), AllStars);
  }
  for (const TaskData* port : DataBank().GetTasksByType(TaskType::Port, /*only_top=*/false)) {
    if (port->MyEventType() == TaskEventType::Transport) break;
    WinWithParents(tribe, *DataBank().GetTasksByParent(port->ID).front());
    constexpr int OneEvent = 1;  // players can call for help from the second event on
    tribe.FindTaskInstByProtoID(port->ID)->TotalFinishCount = OneEvent;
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

// Adds reports of earlier attacks on the tribe.
void AddReportsOfAttacks(TribeInst& tribe) {
  const std::vector<TribeInst*>& others = Neighbours();
  ReportAttack(tribe, *others[3], /*hours_ago=*/30, /*seconds=*/10, /*is_lost=*/false);
  CombatInst& won = ReportAttack(tribe, *others[2], /*hours_ago=*/20, /*seconds=*/75, /*is_lost=*/false);
  won.DefenceDiamonds = 5;
  CombatInst& lost = ReportAttack(tribe, *others[0], /*hours_ago=*/8, /*seconds=*/60, /*is_lost=*/true);
  const ProductStacks loot{{CommonManager::MoneyProductID, 800}, {CommonManager::WoodsProductID, 500}};
  lost.SaveRewards(/*is_attacker=*/true, loot);
  lost.SaveRewards(/*is_attacker=*/false, loot);
  for (CombatInst* report : tribe.IslandCombatInstList) report->DoCheckInfo();  // the player has seen these
  CombatInst& last = ReportAttack(tribe, *others[1], /*hours_ago=*/1, /*seconds=*/45, /*is_lost=*/false);
  for (CombatInst* fight : {&won, &lost, &last}) SimulateKnownFight(*fight);
  for (const CombatInst* fight : tribe.IslandCombatInstList) CountDefence(*fight);

  MailInst& report = SendMail(tribe, "岛屿失守", others[0]->Name + "攻下了你的岛屿。", {});
  report.ObjTypeValue = MailObjType::Combat;
  report.ObjID = lost.ID;
}

}  // namespace

// Turns a new tribe into one that has played for a long time, for tests. The order matters: later steps need the
// buildings, goods and warriors of earlier ones.
void GrowTribe(TribeInst& tribe) {
  UpgradeAllBuildings(tribe);
  FillStorage(tribe);
  AddHeroes(tribe);
  AddWarriors(tribe);
  for (AvatarInst* each : tribe.AvatarInstList()) each->Convert1stTo2ndAttribs();  // as their equipment has changed
  PlaceFirstOrders(tribe);
  WinFirstChapters(tribe);
  AddIslands(tribe);
  AddReportsOfAttacks(tribe);

  Befriend(tribe, *Neighbours()[0]);
  if (Befriend(*Neighbours()[1], tribe)) tribe.GetFansInst(Neighbours()[1]->ID)->SendGift();
  const auto is_daily = [](const MissionInst& mission) { return mission.Type == MissionType::Daily; };
  if (MissionInst* daily = tribe.FindChild<MissionInst>(is_daily)) daily->AddFinishCount(daily->TotalCount());
}
