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
#include "sandbox/world/Home.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/SeaMap.h"
#include "sandbox/world/Skirmish.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

constexpr double Hour = 3600;

int PlentyOf(const ProductData& product) {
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
      return 1;  // what it is short of, and so of what is made of it
    default:
      break;
  }
  const auto is_fish = [](const ProductStack& input) { return input.MyData()->MyType() == ProductType::Fish; };
  const bool is_short =
      product.MyType() == ProductType::Bread && std::ranges::any_of(product.StorageInstList(), is_fish);
  return (product.IsWarehouseProduct() || product.MyType() == ProductType::Item) && !is_short ? 100 : 0;
}

void FillPurse(TribeInst& tribe) {
  constexpr int Vip = 3, DaysOfTheCard = 30;
  for (const auto& [id, product] : DataBank().ProductDB)
    tribe.AddStorage(id, PlentyOf(product), DiamondEventType::GMAdd, 0, 0);
  tribe.DoAddExp(tribe.NextGradeExpData()->NeedExp / 4);
  tribe.VIP = Vip;
  tribe.TotalPuchaseDiamond = tribe.MyVIPData()->MinDiamonds;
  tribe.AddDiamondCard(DaysOfTheCard);
  tribe.ReturnDiamonds = 120;
}

// All of that type but the last, who is left to recruit.
std::vector<AvatarInst*> EnlistMost(TribeInst& tribe, AvatarType type, int grade) {
  std::vector<const AvatarData*> rows = OfferedAvatars(type);
  std::vector<AvatarInst*> avatars;
  for (std::size_t i = 0; i + 1 < rows.size(); ++i) avatars.push_back(Enlist(tribe, rows[i]->ID, grade));
  return avatars;
}

void RaiseWarriors(TribeInst& tribe) {
  constexpr int Grade = 10, TopLevel = 12;
  const std::vector<AvatarInst*> warriors = EnlistMost(tribe, AvatarType::Warrior, Grade);
  for (const AvatarInst* each : warriors) {
    for (EquipInst* piece : each->EquipInstList()) piece->Grade = 1;
  }
  warriors.at(1)->UseProductInSlot(AvatarInst::AllSlots, 0);  // ready to evolve
  while (warriors.at(2)->Stars < AvatarInst::MaxStars && warriors[2]->PlusStars(true)) continue;
  while (warriors.at(3)->Level < TopLevel && warriors[3]->Evolution()) continue;
  // The last has nothing for a star.
  if (const RoleStarGrowthData* star = warriors.back()->NextStarData()) {
    tribe.UseStorage(star->ResourceID1, tribe.GetRemainProductStorage(star->ResourceID1), DiamondEventType::GMAdd, 0,
                     0);
  }
  // Bosses come hungry, and the first has eaten. They joined yesterday, and have fought since.
  const std::vector<AvatarInst*> bosses = EnlistMost(tribe, AvatarType::Boss, Grade);
  for (AvatarInst* boss : bosses) boss->CreateTimeOA -= 1;
  if (!bosses.empty()) bosses.front()->DoAddPower();
}

void RaiseHeroes(TribeInst& tribe) {
  for (const AvatarData* hero : OfferedAvatars(AvatarType::Hero)) Enlist(tribe, hero->ID, tribe.Grade);
  const auto& horses = DataBank().GetProductsByType(ProductType::Horse);
  for (std::size_t i = 0; i + 1 < horses.size(); ++i) tribe.AddHorse(horses[i]->ID);
  AvatarInst& chief = *tribe.MasterAvatarInst();
  if (!tribe.HorseIDs.empty()) chief.ChangeHorse(tribe.HorseIDs.front());
  constexpr int ReadyToEvolve = 10;
  if (!chief.EquipInstList().empty()) chief.EquipInstList().back()->Grade = ReadyToEvolve;
}

// One that it can fill, and then one that it cannot.
void PlaceFirstOrders(TribeInst& tribe) {
  bool can_fill = true;
  for (AvatarInst* warrior : tribe.AvatarInstList()) {
    const std::vector<OrderData>* rows = DataBank().OrderDB.Find(warrior->ProtoID);
    if (!rows) continue;
    const auto row = std::ranges::find(
        *rows, can_fill, [&](const OrderData& each) { return tribe.ValidStorage(each.StorageInstList()); });
    if (row == rows->end()) continue;
    PlaceOrder(*warrior, *row);
    if (!std::exchange(can_fill, false)) return;
  }
}

// The first chapter with all stars and the second with some; of each the first hard level, and the first ports.
void WinFirstChapters(TribeInst& tribe) {
  constexpr int AllStars = 0b111, SomeStars[] = {AllStars, 0b011, 0b001, 0b101};
  const auto& chapters = DataBank().GetTasksByType(TaskType::ChildHost, false);
  for (std::size_t chapter = 0; chapter < std::min<std::size_t>(chapters.size(), 2); ++chapter) {
    std::size_t won = 0;
    for (const TaskData* level : DataBank().GetTasksByChapterAndLevel(chapters[chapter]->ID, 0)) {
      WinTask(tribe, *level, chapter == 0 ? AllStars : SomeStars[won++ % std::size(SomeStars)]);
    }
    const auto hard_levels = DataBank().GetTasksByChapterAndLevel(chapters[chapter]->ID, 1);
    if (!hard_levels.empty()) WinTask(tribe, *hard_levels.front(), AllStars);
  }
  for (const TaskData* port : DataBank().GetTasksByType(TaskType::Port, false)) {
    if (port->MyEventType() == TaskEventType::Transport) break;
    WinWithAllBefore(tribe, *DataBank().GetTasksByParent(port->ID).front());
    tribe.FindTaskInstByProtoID(port->ID)->TotalFinishCount = 1;  // from its second round on, it may call for help
  }
}

// On the first route: one with tribute waiting, and one that a neighbour holds.
void FindIslands(TribeInst& tribe) {
  const auto& routes = DataBank().GetTasksByType(TaskType::Island, false);
  if (routes.empty()) return;
  IslandInst& own = AddIsland(tribe, routes.front()->ID, 1, 0);
  own.CreateTime0A = CommonManager::SecondsFromNow(-5 * Hour);
  own.SetWaitToGatherTime(5 * Hour);
  LoseIsland(AddIsland(tribe, routes.front()->ID, 2, 0), *Neighbours()[2]);
}

void RememberDefences(TribeInst& tribe) {
  const std::vector<TribeInst*>& others = Neighbours();
  ReportAttack(tribe, *others[3], 30, 10, false);
  CombatInst& held = ReportAttack(tribe, *others[2], 20, 75, false);
  held.DefenceDiamonds = 5;
  CombatInst& lost = ReportAttack(tribe, *others[0], 8, 60, true);
  const ProductStacks loot{{CommonManager::MoneyProductID, 800}, {CommonManager::WoodsProductID, 500}};
  lost.SaveRewards(true, loot);
  lost.SaveRewards(false, loot);
  for (CombatInst* seen : tribe.IslandCombatInstList) seen->DoCheckInfo();
  CombatInst& last = ReportAttack(tribe, *others[1], 1, 45, false);
  for (CombatInst* fight : {&held, &lost, &last}) ImagineFightAgain(*fight);  // which tells how long it took
  for (const CombatInst* fight : tribe.IslandCombatInstList) CountDefence(*fight);

  MailInst& report = SendMail(tribe, "岛屿失守", others[0]->Name + "攻下了你的岛屿。", {});
  report.ObjTypeValue = MailObjType::Combat;
  report.ObjID = lost.ID;
}

}  // namespace

void GrowUp(TribeInst& tribe) {
  RaiseBuildings(tribe);
  FillPurse(tribe);
  RaiseHeroes(tribe);
  RaiseWarriors(tribe);
  for (AvatarInst* each : tribe.AvatarInstList()) each->Convert1stTo2ndAttribs();  // with the equipment as it is now
  PlaceFirstOrders(tribe);
  WinFirstChapters(tribe);
  FindIslands(tribe);
  RememberDefences(tribe);

  Befriend(tribe, *Neighbours()[0]);
  if (Befriend(*Neighbours()[1], tribe)) tribe.GetFansInst(Neighbours()[1]->ID)->SendGift();
  const auto is_daily = [](const MissionInst& mission) { return mission.Type == MissionType::Daily; };
  if (MissionInst* daily = tribe.FindChild<MissionInst>(is_daily)) daily->AddFinishCount(daily->TotalCount());
}
