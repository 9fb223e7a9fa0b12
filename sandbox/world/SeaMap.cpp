#include "sandbox/world/SeaMap.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/social/FriendInst.h"
#include "model/social/MailInst.h"
#include "model/social/ShareInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

constexpr int BoxesPerEvent = 3;

BoxInst& AddBox(const TaskInst& task, BoxType type, const ProductStacks& goods, int enemy_id = 0) {
  return *BoxInfo::GenerateBoxInst(task.TribeInstID, type, enemy_id, BindTargetType::TaskInstID, task.ID, goods, 0, 0);
}

// Adds pirates to a route, as a box at the given spot. Returns null if the tables have no pirates.
BoxInst* AddPirates(const TaskInst& task, int position) {
  const auto& rows = DataBank().GetTribesByType(TribeType::Pirate);
  if (rows.empty()) return nullptr;
  BoxInst& box = AddBox(task, BoxType::Pirate, {{CommonManager::WoodsProductID, 100}}, DrawFrom(rows)->ID);
  box.Position = position;
  return &box;
}

BoxInst& AddTreasure(const TaskInst& task, int position) {
  const int product_id = task.ProtoID / 100 % 2 ? CommonManager::WoodsProductID : CommonManager::MoneyProductID;
  BoxInst& box = AddBox(task, BoxType::Treature, {{product_id, 100 * position}});
  box.Position = position;
  return box;
}

// Chooses the goods that a merchant wants in each box of one kind. Their amount grows with the grade of the tribe. If
// the port belongs to a neighbour, the amount is small, so that all players can help.
ProductStack DrawGoodsForMerchant(const TaskInst& port, std::size_t kind) {
  const auto& crops = DataBank().GetProductsByType(ProductType::Crops);
  const ProductData& crop = *crops[kind % crops.size()];
  const TribeInst& tribe = *port.MyTribeInst();
  const int grade = IsComputerTribe(tribe) ? port.MyData()->Grade : tribe.Grade;
  const int worth = grade * grade * Dice().Next(80, 121) / 100;
  return {crop.ID, std::max(worth / crop.Money, 1)};
}

// Adds three opponents with one, two and three stars to a task. A victory pays the value of the task's drops in coins,
// multiplied by the stars.
void AddStarOpponents(const TaskInst& host) {
  for (int stars = 1; stars <= BoxesPerEvent; ++stars) {
    const auto rows = DataBank().GetTribesByTypeAndStar(TribeType::ThreeStar, stars);
    ProductStacks rewards = host.MyData()->ProductResources();
    for (ProductStack& each : rewards) each.Count *= stars;
    if (!rows.empty()) AddBox(host, BoxType::ThreeStar, rewards, rows.front()->ID);
  }
}

// Puts the chosen load of gold on a ship. There are more pirates on the route of a larger load.
void LoadTransport(TaskInst& port, const BoxInst& load) {
  port.Point = load.Products().front().Count;
  port.CurRootSpot = 0;
  port.ClearRootBoxList(BoxType::None);
  AddTreasure(port, 1);
  for (int pirates = 0; pirates < load.MyIndex; ++pirates) AddPirates(port, 2 + pirates);
}

// Whether a task is an explorers' island (with TaskType::Island) or a level on such an island (with TaskType::Battle).
// The tribe that wins all levels of the island gets its throne.
bool IsOfExploration(const TaskData& row, TaskType type) {
  return row.MyType() == type && row.MyEventType() == TaskEventType::Explorer;
}

// Returns the tribe's record of a task, and creates it first if necessary.
TaskInst& RecordOfTask(TribeInst& tribe, const TaskData& row) {
  if (TaskInst* existing = tribe.FindTaskInstByProtoID(row.ID)) return *existing;
  TaskInst& task = CreateRecord<TaskInst>(tribe.ID, row.ID);
  task.Type = row.Type;
  task.Grade = row.Grade;
  // In levels of the type ChildTribe, clients would show the name of the enemy's tribe instead of the level's own name.
  if (row.MyType() != TaskType::ChildTribe) task.TribeID = row.TribeID;
  if (row.MyType() == TaskType::EndLess) task.Point = 1;  // the first floor of the tower
  TaskInfo::UpdateInst(task);
  if (IsOfExploration(row, TaskType::Island)) {
    ThroneInfo::AddTaskInstToThrone(task, /*be_throne=*/false);
    task.CurEnermyTribeID = ThroneInfo::GetThroneListByGrade(row.ID).front()->ID;
  } else if (row.MyType() == TaskType::StarHost) {
    AddStarOpponents(task);
  }
  return task;
}

// Marks a chapter as won if all its levels of the lowest difficulty are won.
void FinishChapterIfWon(TribeInst& tribe, int chapter_id) {
  TaskInst* chapter = tribe.FindTaskInstByProtoID(chapter_id);
  const auto is_won = [&tribe](const TaskData* level) { return IsWon(tribe, level->ID); };
  if (chapter && std::ranges::all_of(DataBank().GetTasksByChapterAndLevel(chapter_id, 0), is_won)) {
    chapter->FinishStars = std::max(chapter->FinishStars, 1);
  }
}

// Gives a throne to the tribe that owns this record of the island. If the old holder is a player, he gets a mail with
// the rewards that he has not collected yet. Returns that mail, or null.
MailInst* PassThrone(ThroneInst& throne, TaskInst& island) {
  TribeInst* old_holder = throne.MyTribeInst();
  const ProductStacks uncollected = throne.GetRewardsByRounds(throne.GetCurGatherRound()).value_or(ProductStacks());
  throne.ChangeBindTask(island);
  const TaskInst* island_of_old_holder = old_holder ? old_holder->FindTaskInstByProtoID(island.ProtoID) : nullptr;
  if (!island_of_old_holder || IsComputerTribe(*old_holder) || island_of_old_holder == &island) return nullptr;
  MailInst& mail =
      SendMail(*old_holder, "王座易主",
               island.MyTribeInst()->Name + "登上了" + island.MyData()->Name + "的王座，去夺回来吧。", uncollected);
  mail.ObjTypeValue = MailObjType::Task;
  mail.ObjID = island_of_old_holder->ID;
  return &mail;
}

// If the tribe has won all levels of an explorers' island, it gets the throne.
void FinishExplorationIfWon(TaskInst& island) {
  const bool is_open = island.MyState() == TaskState::Waiting || island.MyState() == TaskState::Running;
  const auto battles = DataBank().GetChildTaskByEventType(island.ProtoID, TaskEventType::Explorer);
  if (!is_open || island.GetPortEventFinishCount() < static_cast<int>(battles.size())) return;
  island.State = TaskState::Achieved;
  island.AddFinishCountOfLastDay();
  ThroneInfo::AddTaskInstToThrone(island, /*be_throne=*/false);
  PassThrone(*ThroneInfo::GetThroneListByGrade(island.ProtoID).front(), island);
}

// Called after the victory in a level of an explorers' island. Players can win levels before they have started the
// island's event, so it is started now if necessary. After the last level, the tribe gets the throne.
void ContinueExploration(const TaskInst& battle) {
  TaskInst* island = battle.FindParentInst(TaskType::Island);
  if (!island) return;
  StartPortEvent(*island, 0, PayWith::GoodsAndDiamonds);
  FinishExplorationIfWon(*island);
}

// Returns the first level of the hardest series of elite levels that the tribe's grade allows.
const TaskData* FirstEliteLevelFor(const TribeInst& tribe, const TaskData& host) {
  const TaskData* best = nullptr;
  for (const TaskData* level : DataBank().GetTasksByParent(host.ID, TaskType::Elite)) {
    if (level->HomeGrade <= tribe.Grade && (!best || level->HomeGrade > best->HomeGrade)) best = level;
  }
  return best;
}

}  // namespace

bool IsWon(const TribeInst& tribe, int task_id) {
  const TaskInst* task = tribe.FindTaskInstByProtoID(task_id);
  return task && task->FinishStars > 0;
}

// Creates the records of the tasks that the tribe can reach now. The first battle gets its record when it is won. Elite
// levels and bosses need none: players get to them through their host or an activity.
void OpenTasks(TribeInst& tribe) {
  for (const auto& [id, row] : DataBank().TaskDB) {
    const bool is_fought_elsewhere = row.MyType() == TaskType::Elite || row.MyType() == TaskType::Boss;
    if (id == CommonManager::FirstTaskProtoID || is_fought_elsewhere) continue;
    if (row.ParentID <= 0 || IsWon(tribe, row.ParentID)) RecordOfTask(tribe, row);
  }
  // The sea map also shows the tasks that follow an open task.
  for (const TaskData* row : DataBank().MainTaskList()) {
    const TaskData* parent = DataBank().TaskDB.Find(row->ParentID);
    if (parent && IsWon(tribe, parent->ParentID)) RecordOfTask(tribe, *row);
  }
  for (const TaskData* island : DataBank().GetTasksByType(TaskType::Island, /*only_top=*/false)) {
    const TaskInst* port = tribe.FindTaskInstByProtoID(island->ParentID);
    if (port && port->MyData()->MyType() == TaskType::Port) RecordOfTask(tribe, *island);
  }
  RenewEliteLevels(tribe);
}

// Chooses a new series of elite levels if the time of the old one is over. The host of the elite levels saves the first
// level of the series as its enemy.
std::vector<TaskInst*> RenewEliteLevels(const TribeInst& tribe) {
  std::vector<TaskInst*> changed;
  for (const TaskData* row : DataBank().GetTasksByType(TaskType::EliteHost, /*only_top=*/false)) {
    TaskInst* host = tribe.FindTaskInstByProtoID(row->ID);
    const TaskData* first_level = FirstEliteLevelFor(tribe, *row);
    if (!host || host->RemainTime() > 0 || !first_level) continue;
    host->SetEnermyID(first_level->ID, /*update_time=*/true);
    changed.push_back(host);
  }
  return changed;
}

// If the tribe has not won any level of its current elite series yet, chooses the series again for its current grade.
void UpdateUnusedEliteLevels(const TribeInst& tribe) {
  for (const TaskData* row : DataBank().GetTasksByType(TaskType::EliteHost, /*only_top=*/false)) {
    TaskInst* host = tribe.FindTaskInstByProtoID(row->ID);
    const TaskData* level = host ? DataBank().TaskDB.Find(host->CurEnermyTribeID) : nullptr;
    const bool is_first_of_series = level && level->ParentID == row->ID;
    if (is_first_of_series) host->SetEnermyID(FirstEliteLevelFor(tribe, *row)->ID, /*update_time=*/false);
  }
}

// Saves the victory in a task and opens what follows from it. Ports and islands do not count victories; their first
// victory prepares an event instead.
TaskInst& WinTask(TribeInst& tribe, const TaskData& row, int stars) {
  TaskInst& task = RecordOfTask(tribe, row);
  const int old_stars = std::max(task.FinishStars, 0);
  // Levels of chapters have a bit for each star.
  task.FinishStars = row.IsChapterChild() ? old_stars | stars : std::max(old_stars, stars);
  task.FinishTimeOA = CommonManager::CurDateTimeOA();
  if (row.MyType() != TaskType::Port && row.MyType() != TaskType::Island) {
    task.AddFinishCount();
  } else if (task.MyState() == TaskState::None) {
    BeginPortEvent(task);
  }
  if (row.IsChapterChild()) FinishChapterIfWon(tribe, row.Chapter);
  if (row.MyType() == TaskType::EndLess) {  // the next floor of the tower
    ++task.Point;
    ++task.Grade;
  }
  if (IsOfExploration(row, TaskType::Battle)) ContinueExploration(task);
  OpenTasks(tribe);
  return task;
}

TaskInst& WinWithParents(TribeInst& tribe, const TaskData& row, int stars) {
  const TaskData* parent = DataBank().TaskDB.Find(row.ParentID);
  if (parent && !IsWon(tribe, parent->ID)) WinWithParents(tribe, *parent, stars);
  return IsWon(tribe, row.ID) ? RecordOfTask(tribe, row) : WinTask(tribe, row, stars);
}

void WinWholeSeaMap(TribeInst& tribe) {
  for (const auto& [id, row] : DataBank().TaskDB) {
    const bool is_level = row.IsChapterChild() && row.Levels == 0;
    if (is_level || row.MyType() == TaskType::Port || row.MyType() == TaskType::Island) WinWithParents(tribe, row);
  }
}

namespace {

Persistent<Random> drop_dice("DropDice", Random(1));  // random numbers for drops

// Draws whether the player gets a reward. Only drops with a rate depend on chance; all other rewards are certain.
bool IsDropped(const TaskData& row, const ProductStack& reward) {
  const auto drop = std::ranges::find(row.ProductResources(), reward.ProtoID, &ProductStack::ProtoID);
  return drop == row.ProductResources().end() || drop->Rate == 0 || drop_dice->Next(0, 100) < drop->Rate;
}

}  // namespace

// Returns the rewards for the next victory in a task. Those that are only for the first victory are left out if the
// tribe has won before.
ProductStacks RewardsOfTask(const TribeInst& tribe, const TaskData& row) {
  const TaskInst* task = tribe.FindTaskInstByProtoID(row.ID);
  const int victories = task ? task->TotalFinishCount : 0;
  const int grade = task && row.MyType() == TaskType::EndLess ? task->Grade : row.Grade;
  ProductStacks rewards = row.GetBaseRewards(grade, victories, CommonManager::MyCommonData().TaskGradeRewardRate);
  std::erase_if(rewards, [&](const ProductStack& reward) {
    return (victories > 0 && reward.FirstDrop) || !IsDropped(row, reward);
  });
  return rewards;
}

void TakeWonThrones(const TribeInst& tribe) {
  for (const TaskData* island : DataBank().GetTasksByType(TaskType::Island, /*only_top=*/false)) {
    TaskInst* task = IsOfExploration(*island, TaskType::Island) ? tribe.FindTaskInstByProtoID(island->ID) : nullptr;
    if (task) FinishExplorationIfWon(*task);
  }
}

// --- events ---

// Prepares the next event. The events of ports need boxes: places to discover, crates of a merchant, offers of a
// market, or loads of gold.
void BeginPortEvent(TaskInst& task) {
  if (task.GeneratePortEvent()) return;  // true for explorations, which the model has prepared completely
  const TaskData& row = *task.MyData();
  switch (row.MyEventType()) {
    case TaskEventType::Discover:
      for (int size = 1; size <= BoxesPerEvent; ++size) {
        AddBox(task, BoxType::PortDiscover,
               {{CommonManager::WoodsProductID, 300 * size}, {CommonManager::ObsidianProductID, size}});
      }
      break;
    case TaskEventType::Carrier:
      for (std::size_t kind = 0; kind < BoxesPerEvent; ++kind) {
        const ProductStack goods = DrawGoodsForMerchant(task, kind);
        for (int box = 0; box < BoxesPerEvent; ++box) AddBox(task, BoxType::PortCarrier, {goods});
      }
      break;
    case TaskEventType::Market:
      BoxInfo::GenerateBoxesByStoreData(task.TribeInstID, StoreTypeEnum::PortMarket, BoxType::PortMarket,
                                        BindTargetType::TaskInstID, task.ID, BoxesPerEvent, Dice().Next(0, 1'000'000));
      break;
    case TaskEventType::Transport:
      task.ClearRootBoxList(BoxType::Treature);  // removes all boxes except treasures, which the player can still take
      for (int size = 1; size <= BoxesPerEvent; ++size) {
        const int gold = row.Money * CommonManager::MyCommonData().TransportGoldRate * size;
        AddBox(task, BoxType::PortTransport, {{CommonManager::MoneyProductID, gold}}).MyIndex = size - 1;
      }
      break;
    default:
      return;
  }
  task.State = TaskState::Waiting;
  task.LastUpdateTimeOA = CommonManager::CurDateTimeOA();
}

// Starts the event that BeginPortEvent has prepared. In ports, the player has chosen one of the boxes; explorers'
// islands have none.
bool StartPortEvent(TaskInst& task, int box_id, PayWith pay_with) {
  if (task.MyState() != TaskState::Waiting) return false;
  if (task.MyData()->MyEventType() == TaskEventType::Discover) {
    BoxInst* box = task.FindBoxInst(box_id);
    if (!box || !task.MyTribeInst()->Pay(*box->Prices(), pay_with, DiamondEventType::PortDiscoverGo)) return false;
    task.CurEnermyTribeID = box_id;  // saves which place the player has chosen
  } else if (task.MyData()->MyEventType() == TaskEventType::Transport) {
    const BoxInst* load = task.FindBoxInst(box_id);
    if (!load || load->MyType() != BoxType::PortTransport) return false;
    LoadTransport(task, *load);
  } else {
    // BeginPortEvent has set the stars to a negative number, which hides the levels on the map.
    for (TaskInst* battle : task.GetChilds(task.ProtoID, TaskEventType::Explorer))
      battle->FinishStars = std::max(battle->FinishStars, 0);
  }
  task.State = TaskState::Running;
  task.LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  if (task.MyData()->MyEventType() == TaskEventType::Explorer) task.SetRemainTime(0);  // no time limit
  task.UpdateStartTime();
  return true;
}

// --- routes ---

// Creates what the boat finds at its current spot. The spots of a route have a treasure, an island and pirates in turn.
Discovery ArriveAtNextSpot(TaskInst& route) {
  const int spot = route.CurRootSpot;
  const TribeInst& tribe = *route.MyTribeInst();
  if (route.FinishStars > 0) return {};
  if (spot % 3 == 0) return {.Box = AddPirates(route, spot)};
  if (spot % 3 == 1) return {.Box = &AddTreasure(route, spot)};
  for (IslandInst* existing : tribe.GetIslandsByTaskID(route.ProtoID)) {
    if (existing->Position == spot) return {.Island = existing};
  }
  const bool is_held = tribe.GetFreeIslandCount() > 0;  // a tribe without an island gets one without a fight
  return {.Island = &AddIsland(tribe, route.ProtoID, spot, is_held ? DrawRival(tribe).ID : 0)};
}

IslandInst& AddIsland(const TribeInst& tribe, int task_id, int position, int holder_id) {
  IslandInst& island = *IslandInfo::GenerateIslandInst(tribe.ID, task_id, position, IslandType::Tribe);
  island.SetTargetID(holder_id, /*can_upgrade=*/false);
  return island;
}

void ChooseTribute(IslandInst& island) {
  if ((island.ProtoID / 100 + island.Position) % 2) island.ProductID = CommonManager::WoodsProductID;
}

// Gives one of the tribe's islands to a rival. The tribe keeps the record of the island, with the rival as its holder.
// Returns the mail that tells the player about it.
MailInst& LoseIsland(IslandInst& island, const TribeInst& rival) {
  const ProductStack uncollected{island.ProductID, island.GetCurrentTribute()};
  island.SetTargetID(rival.ID, /*can_upgrade=*/false);
  MailInst& mail = SendMail(*island.MyTribeInst(), "岛上来了外人", rival.Name + "占了你的一座岛屿，快去看看吧。",
                            uncollected.Count > 0 ? ProductStacks{uncollected} : ProductStacks());
  mail.ObjTypeValue = MailObjType::Island;
  mail.ObjID = island.ID;
  return mail;
}

// A neighbour takes one of the tribe's islands. Also adds a report, as if the neighbour had won a battle.
MailInst* LoseIslandDaily(TribeInst& tribe) {
  const std::vector<IslandInst*> islands = tribe.IslandInstList();
  const bool is_one_held = std::ranges::any_of(islands, [](const IslandInst* each) { return each->TargetID > 0; });
  if (islands.empty() || is_one_held) return nullptr;
  const TribeInst& rival = DrawRival(tribe);
  CombatInst& report = ReportAttack(tribe, rival, /*hours_ago=*/0, /*seconds=*/0, /*is_lost=*/true);
  IslandInst& island = *DrawFrom(islands);
  report.BindID = island.ID;
  return &LoseIsland(island, rival);
}

// If the tribe has held a throne for at least a day, the first neighbour takes it.
MailInst* LoseOldThrone(TribeInst& tribe) {
  constexpr float Day = 86400;
  const TribeInst& rival = *Neighbours().front();
  for (ThroneInst* throne : ThroneInfo::All()) {
    const float seconds_held = CommonManager::CompareDateTime(throne->LastUpdateTime());
    const TaskInst* island = tribe.FindTaskInstByProtoID(throne->ProtoID);
    TaskInst* island_of_rival = rival.FindTaskInstByProtoID(throne->ProtoID);
    if (throne->TribeInstID != tribe.ID || seconds_held < Day || !island || !island_of_rival) continue;
    return PassThrone(*throne, *island_of_rival);
  }
  return nullptr;
}

// --- calls for help ---

// Creates a call for help with the products that a merchant wants in this box. The call ends when the merchant leaves.
ShareInst* CallForHelp(BoxInst& box, bool to_world, bool use_diamond) {
  if (!box.DoHelpMe(to_world, use_diamond)) return nullptr;
  const TaskInst& port = *box.MyTaskInst();
  ShareInst* share = ShareInfo::GenerateShareInst(to_world, box.ID, port.Grade, box.TribeInstID, ShareType::PortCarrier,
                                                  port.ID, port.RemainTime(), box.Products());
  share->TribeName = box.MyTribeInst()->Name;
  box.BindTargetID = share->ID;
  return share;
}

// Creates a call for help with the battle in a level of an explorers' island.
ShareInst* CallForHelp(TaskInst& task, bool to_world, bool use_diamond) {
  if (!task.DoHelpMe(to_world, use_diamond)) return nullptr;
  const auto life_time = static_cast<float>(CommonManager::MyCommonData().ExplorerTotalTime);
  ShareInst* share =
      ShareInfo::GenerateShareInst(to_world, task.TribeID, task.Grade, task.TribeInstID, ShareType::IslandExplorer,
                                   task.ID, life_time, task.MyData()->ProductResources());
  share->TribeName = task.MyTribeInst()->Name;
  task.BindTribeInstID = share->ID;
  return share;
}

bool CanHelp(const TribeInst& helper, const ShareInst* call) {
  return call && call->TribeInstID != helper.ID && call->MyState() == ShareState::Running && call->RemainTime() > 0;
}

// Returns the calls for help that the tribe can see and answer: public ones and those of its friends.
std::vector<ShareInst*> CallsVisibleTo(const TribeInst& tribe, ShareType type) {
  std::vector<ShareInst*> shares = ShareInfo::GetWorldShares(type);
  for (const FriendInst* each : tribe.FriendInstList()) {
    const std::vector<ShareInst*> to_fans = each->LikeTribeInst()->GetShareList(type, ShareAudience::Friends);
    shares.insert(shares.end(), to_fans.begin(), to_fans.end());
  }
  std::erase_if(shares, [&](const ShareInst* share) { return share->MyType() != type || !CanHelp(tribe, share); });
  return shares;
}

ProductStacks RewardsForHelping(const ShareInst& call) {
  constexpr int FriendshipPoints = 5;
  ProductStacks rewards = *call.Rewards();
  rewards.push_back({CommonManager::FriendshipProductID, FriendshipPoints});
  return rewards;
}
