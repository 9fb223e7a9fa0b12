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

// Adds pirates to the route of a boat or ship.
BoxInst* AddPirates(const TaskInst& task, int position) {
  const auto& rows = DataBank().GetTribesByType(TribeType::Pirate);
  if (rows.empty()) return nullptr;
  constexpr int Ransom = 100;
  BoxInst& box = AddBox(task, BoxType::Pirate, {{CommonManager::WoodsProductID, Ransom}}, DrawFrom(rows)->ID);
  box.Position = position;
  return &box;
}

BoxInst& AddTreasure(const TaskInst& task, int position) {
  const int product_id = task.ProtoID / 100 % 2 ? CommonManager::WoodsProductID : CommonManager::MoneyProductID;
  BoxInst& box = AddBox(task, BoxType::Treature, {{product_id, 100 * position}});
  box.Position = position;
  return box;
}

// Chooses what a merchant wants in his boxes, and how much of it.
ProductStack DrawGoodsForMerchant(const TaskInst& port, std::size_t kind) {
  const auto& crops = DataBank().GetProductsByType(ProductType::Crops);
  const ProductData& crop = *crops[kind % crops.size()];
  const TribeInst& tribe = *port.MyTribeInst();
  // A merchant who visits a computer tribe wants less, so that players with a small village can help the tribe, too.
  const int grade = IsComputerTribe(tribe) ? port.MyData()->Grade : tribe.Grade;
  const int worth = grade * grade * Dice().Next(80, 121) / 100;
  return {crop.ID, std::max(worth / crop.Money, 1)};
}

// Adds opponents with one, two and three stars to a task. More stars bring a larger reward.
void AddStarOpponents(const TaskInst& host) {
  for (int stars = 1; stars <= BoxesPerEvent; ++stars) {
    const auto rows = DataBank().GetTribesByTypeAndStar(TribeType::ThreeStar, stars);
    ProductStacks goods = host.MyData()->ProductResources();
    for (ProductStack& each : goods) each.Count *= stars;
    if (!rows.empty()) AddBox(host, BoxType::ThreeStar, goods, rows.front()->ID);
  }
}

// Puts the chosen load of gold on a ship, and adds a treasure and pirates to the ship's route. Larger loads attract
// more pirates.
bool LoadTransport(TaskInst& port, int box_id) {
  const BoxInst* load = port.FindBoxInst(box_id);
  if (!load || load->MyType() != BoxType::PortTransport) return false;
  const int pirates = load->MyIndex;            // none for the smallest load, one for the next, and so on
  port.Point = load->Products().front().Count;  // the gold on board, which is the load's only product
  port.CurRootSpot = 0;                         // the ship has not left yet
  port.ClearRootBoxList(BoxType::None);         // removes all boxes: the loads, and treasures of the last transport
  AddTreasure(port, /*position=*/1);
  for (int i = 0; i < pirates; ++i) AddPirates(port, /*position=*/2 + i);
  return true;
}

// Whether a task has the type `type` and belongs to the exploration of an island.
bool IsOfExploration(const TaskData& row, TaskType type) {
  return row.MyType() == type && row.MyEventType() == TaskEventType::Explorer;
}

// Lets a tribe compete for an island's throne, which brings its holder rewards. `island` is the tribe's record of the
// island.
ThroneInst& CompeteForThrone(TaskInst& island) {
  ThroneInfo::AddTaskInstToThrone(island, /*be_throne=*/false);
  return *ThroneInfo::GetThroneListByGrade(island.ProtoID).front();
}

// Creates the tribe's record of a task.
TaskInst& CreateTask(const TribeInst& tribe, const TaskData& row) {
  TaskInst& task = CreateRecord<TaskInst>(tribe.ID, row.ID);
  task.Type = row.Type;
  task.Grade = row.Grade;
  // If TribeID is set, clients name a battle after this tribe. Levels of the type ChildTribe keep their own names.
  if (row.MyType() != TaskType::ChildTribe) task.TribeID = row.TribeID;
  if (row.MyType() == TaskType::EndLess) task.Point = 1;  // the first floor of the tower
  TaskInfo::UpdateInst(task);
  const bool is_explorers_island = IsOfExploration(row, TaskType::Island);
  if (is_explorers_island) {
    task.CurEnermyTribeID = CompeteForThrone(task).ID;  // despite its name, here the id of the throne
  } else if (row.MyType() == TaskType::StarHost) {
    AddStarOpponents(task);
  }
  return task;
}

// Returns the tribe's record of a task, and creates it first if necessary.
TaskInst& RecordOfTask(const TribeInst& tribe, const TaskData& row) {
  TaskInst* existing = tribe.FindTaskInstByProtoID(row.ID);
  return existing ? *existing : CreateTask(tribe, row);
}

// Marks a chapter as won if all its levels of the lowest difficulty are won.
void FinishChapterIfWon(TribeInst& tribe, int chapter_id) {
  TaskInst* chapter = tribe.FindTaskInstByProtoID(chapter_id);
  const auto is_won = [&tribe](const TaskData* level) { return IsWon(tribe, level->ID); };
  if (chapter && std::ranges::all_of(DataBank().GetTasksByChapterAndLevel(chapter_id, 0), is_won)) {
    chapter->FinishStars = std::max(chapter->FinishStars, 1);
  }
}

// Gives the throne to the tribe of `island`. If a player loses it, returns the mail with his uncollected rewards.
MailInst* PassThrone(ThroneInst& throne, TaskInst& island) {
  const TribeInst& new_holder = *island.MyTribeInst();
  TribeInst* old_holder = throne.MyTribeInst();
  const ProductStacks uncollected = throne.GetRewardsByRounds(throne.GetCurGatherRound()).value_or(ProductStacks());
  throne.ChangeBindTask(island);  // makes new_holder the holder of the throne

  // Each tribe has its own record of the island. The mail contains the id of the old holder's record.
  const bool has_player_lost_it = old_holder && old_holder != &new_holder && !IsComputerTribe(*old_holder);
  const TaskInst* his_island = has_player_lost_it ? old_holder->FindTaskInstByProtoID(island.ProtoID) : nullptr;
  if (!his_island) return nullptr;  // no player has lost the throne
  // "The throne has a new holder", "(tribe) has taken the throne of (island). Win it back!"
  MailInst& mail = SendMail(*old_holder, "王座易主",
                            new_holder.Name + "登上了" + island.MyData()->Name + "的王座，去夺回来吧。", uncollected);
  mail.ObjTypeValue = MailObjType::Task;
  mail.ObjID = his_island->ID;
  return &mail;
}

// Gives the tribe the throne of an explorers' island if it has won all levels of the island.
void FinishExplorationIfWon(TaskInst& island) {
  const bool is_open = island.MyState() == TaskState::Waiting || island.MyState() == TaskState::Running;
  const auto battles = DataBank().GetChildTaskByEventType(island.ProtoID, TaskEventType::Explorer);
  if (!is_open || island.GetPortEventFinishCount() < static_cast<int>(battles.size())) return;
  island.State = TaskState::Achieved;
  island.AddFinishCountWithoutReset();
  PassThrone(CompeteForThrone(island), island);
}

// After a victory in a level of an explorers' island, gives the tribe the throne if all levels are won.
void ContinueExploration(const TaskInst& battle) {
  TaskInst* island = battle.FindParentInst(TaskType::Island);
  if (!island) return;
  // Starts the exploration if the player has not started it yet.
  StartPortEvent(*island, /*box_id=*/0, PayWith::GoodsAndDiamonds);
  FinishExplorationIfWon(*island);
}

// Of the elite levels whose parent is `host`, returns the one with the highest HomeGrade that the tribe has reached, or
// null.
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

// Creates records of the tasks that the tribe can reach now, or can already see on the sea map.
void OpenTasks(TribeInst& tribe) {
  for (const auto& [id, row] : DataBank().TaskDB) {
    if (id == CommonManager::FirstTaskProtoID) continue;  // the tutorial battle gets its record when it is won
    // Elite and boss levels need no records of their own.
    if (row.MyType() == TaskType::Elite || row.MyType() == TaskType::Boss) continue;
    const bool has_parent = row.ParentID > 0;
    if (!has_parent || IsWon(tribe, row.ParentID)) RecordOfTask(tribe, row);
  }
  // The sea map also shows tasks that open after the next victory.
  for (const TaskData* row : DataBank().MainTaskList()) {
    const TaskData* parent = DataBank().TaskDB.Find(row->ParentID);
    const bool opens_after_next_victory = parent && IsWon(tribe, parent->ParentID);
    if (opens_after_next_victory) RecordOfTask(tribe, *row);
  }
  // The parent task of some islands is a port. Such an island gets its record as soon as the port has one, even if the
  // port is not won yet.
  for (const TaskData* island : DataBank().GetTasksByType(TaskType::Island)) {
    const TaskInst* parent = tribe.FindTaskInstByProtoID(island->ParentID);
    if (parent && parent->MyData()->MyType() == TaskType::Port) RecordOfTask(tribe, *island);
  }
  RenewEliteLevels(tribe);
}

// Opens the first elite level in each task of the type EliteHost whose time is over. Returns these tasks.
std::vector<TaskInst*> RenewEliteLevels(const TribeInst& tribe) {
  std::vector<TaskInst*> changed_hosts;
  for (const TaskData* row : DataBank().GetTasksByType(TaskType::EliteHost)) {
    TaskInst* host = tribe.FindTaskInstByProtoID(row->ID);
    if (!host || host->RemainTime() > 0) continue;
    const TaskData* first_level = FirstEliteLevelFor(tribe, *row);
    if (!first_level) continue;  // the tribe's grade is too low for even the easiest elite level
    // Despite its name, SetEnermyID stores which elite level the player can play next. With update_time, the time limit
    // for the levels begins now.
    host->SetEnermyID(first_level->ID, /*update_time=*/true);
    changed_hosts.push_back(host);
  }
  return changed_hosts;
}

void UpdateUnusedEliteLevels(const TribeInst& tribe) {
  for (const TaskData* row : DataBank().GetTasksByType(TaskType::EliteHost)) {
    TaskInst* host = tribe.FindTaskInstByProtoID(row->ID);
    const TaskData* level = host ? DataBank().TaskDB.Find(host->CurEnermyTribeID) : nullptr;
    const bool is_first_of_series = level && level->ParentID == row->ID;
    if (is_first_of_series) host->SetEnermyID(FirstEliteLevelFor(tribe, *row)->ID, /*update_time=*/false);
  }
}

// Marks a task as won, and opens the next tasks.
TaskInst& WinTask(TribeInst& tribe, const TaskData& row, int stars) {
  TaskInst& task = RecordOfTask(tribe, row);
  const int old_stars = std::max(task.FinishStars, 0);  // hidden levels have -1
  if (row.IsChapterChild()) {
    // A level of a chapter has several objectives, each with its own star. Each star is one bit of FinishStars, so the
    // stars of several victories can be combined.
    task.FinishStars = old_stars | stars;
  } else {
    task.FinishStars = std::max(old_stars, stars);
  }
  task.FinishTimeOA = CommonManager::CurDateTimeOA();
  const bool has_events = row.MyType() == TaskType::Port || row.MyType() == TaskType::Island;
  const bool has_event_now = task.MyState() != TaskState::None;
  if (!has_events) task.AddFinishCount();  // ports and islands count events instead of victories
  if (has_events && !has_event_now) BeginPortEvent(task);
  if (row.IsChapterChild()) FinishChapterIfWon(tribe, row.Chapter);
  if (row.MyType() == TaskType::EndLess) {  // the player has won a floor of the endless tower
    ++task.Point;                           // the number of the next floor
    ++task.Grade;                           // the grade of the enemies there
  }
  const bool is_level_of_explorers = IsOfExploration(row, TaskType::Battle);
  if (is_level_of_explorers) ContinueExploration(task);  // after the last level, the tribe gets the island's throne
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

// Decides whether the player gets a reward. Its Rate is the chance in percent, but 0 means that the reward is certain.
bool DrawWhetherDropped(const TaskData& row, const ProductStack& reward) {
  const auto drop = std::ranges::find(row.ProductResources(), reward.ProtoID, &ProductStack::ProtoID);
  return drop == row.ProductResources().end() || drop->Rate == 0 || drop_dice->Next(0, 100) < drop->Rate;
}

}  // namespace

// Returns the rewards for the next victory in a task. Some rewards are only for the first victory, and some depend on
// chance.
ProductStacks RewardsOfTask(const TribeInst& tribe, const TaskData& row) {
  const TaskInst* task = tribe.FindTaskInstByProtoID(row.ID);
  const int victories = task ? task->TotalFinishCount : 0;
  // The enemies in the endless tower become stronger with each victory, and the rewards grow with them.
  const int enemy_grade = task && row.MyType() == TaskType::EndLess ? task->Grade : row.Grade;
  ProductStacks rewards;
  for (const ProductStack& reward :
       row.GetBaseRewards(enemy_grade, victories, CommonManager::MyCommonData().TaskGradeRewardRate)) {
    if (reward.FirstDrop && victories > 0) continue;
    if (DrawWhetherDropped(row, reward)) rewards.push_back(reward);
  }
  return rewards;
}

void TakeWonThrones(const TribeInst& tribe) {
  for (const TaskData* island : DataBank().GetTasksByType(TaskType::Island)) {
    TaskInst* task = IsOfExploration(*island, TaskType::Island) ? tribe.FindTaskInstByProtoID(island->ID) : nullptr;
    if (task) FinishExplorationIfWon(*task);
  }
}

// --- events ---

namespace {

// Adds several boxes. The player chooses one of them, and his ship searches for it. A larger box costs more, and the
// search takes longer.
void AddBoxesToDiscover(const TaskInst& port) {
  for (int size = 1; size <= BoxesPerEvent; ++size) {
    AddBox(port, BoxType::PortDiscover,
           {{CommonManager::WoodsProductID, 300 * size}, {CommonManager::ObsidianProductID, size}});
  }
}

// Adds the boxes that a merchant wants to be filled: three groups of three boxes. Each group needs one kind of goods.
void AddBoxesOfMerchant(const TaskInst& port) {
  for (std::size_t kind = 0; kind < BoxesPerEvent; ++kind) {
    const ProductStack wanted_goods = DrawGoodsForMerchant(port, kind);
    for (int i = 0; i < BoxesPerEvent; ++i) AddBox(port, BoxType::PortCarrier, {wanted_goods});
  }
}

void AddOffersOfMarket(const TaskInst& port) {
  const int seed = Dice().Next(0, 1'000'000);
  BoxInfo::GenerateBoxesByStoreData(port.TribeInstID, StoreTypeEnum::PortMarket, BoxType::PortMarket,
                                    BindTargetType::TaskInstID, port.ID, BoxesPerEvent, seed);
}

// Adds the loads of gold from which the player chooses one for his ship.
void AddLoadsOfGold(const TaskInst& port) {
  for (int size = 1; size <= BoxesPerEvent; ++size) {
    const int gold = port.MyData()->Money * CommonManager::MyCommonData().TransportGoldRate * size;
    BoxInst& load = AddBox(port, BoxType::PortTransport, {{CommonManager::MoneyProductID, gold}});
    load.MyIndex = size - 1;
  }
}

}  // namespace

// Prepares the next event of a port or an island, for example by adding the offers of a market.
void BeginPortEvent(TaskInst& task) {
  const bool is_exploration = task.GeneratePortEvent();  // prepares no other events
  if (is_exploration) return;
  switch (task.MyData()->MyEventType()) {
    case TaskEventType::Discover:  // a ship searches for goods
      AddBoxesToDiscover(task);
      break;
    case TaskEventType::Carrier:
      AddBoxesOfMerchant(task);
      break;
    case TaskEventType::Market:
      AddOffersOfMarket(task);
      break;
    case TaskEventType::Transport:
      task.ClearRootBoxList(BoxType::Treature);  // removes all boxes except treasures, which the player can still take
      AddLoadsOfGold(task);
      break;
    default:
      return;
  }
  task.State = TaskState::Waiting;
  task.LastUpdateTimeOA = CommonManager::CurDateTimeOA();
}

namespace {

// Sends out a ship to search for the chosen box. Returns false if there is no such box or the tribe cannot pay for it.
bool BeginDiscovery(TaskInst& port, int box_id, PayWith pay_with) {
  BoxInst* box = port.FindBoxInst(box_id);
  if (!box) return false;
  if (!port.MyTribeInst()->Pay(*box->Prices(), pay_with, DiamondEventType::PortDiscoverGo)) return false;
  port.CurEnermyTribeID = box_id;  // despite its name, the id of the chosen box
  return true;
}

// Shows the levels of an explorers' island on the sea map. Hidden levels have a negative number of stars.
void ShowLevelsOf(const TaskInst& island) {
  for (TaskInst* level : island.GetChilds(island.ProtoID, TaskEventType::Explorer))
    level->FinishStars = std::max(level->FinishStars, 0);
}

}  // namespace

// Starts the search, transport or exploration that BeginPortEvent has prepared.
bool StartPortEvent(TaskInst& task, int box_id, PayWith pay_with) {
  if (task.MyState() != TaskState::Waiting) return false;
  const TaskEventType event = task.MyData()->MyEventType();
  if (event == TaskEventType::Discover) {
    if (!BeginDiscovery(task, box_id, pay_with)) return false;
  } else if (event == TaskEventType::Transport) {
    if (!LoadTransport(task, box_id)) return false;
  } else {
    ShowLevelsOf(task);  // an exploration: the player has to win the levels of the island
  }
  task.State = TaskState::Running;
  task.LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  if (event == TaskEventType::Explorer) task.SetRemainTime(0);  // no time limit
  task.UpdateStartTime();
  return true;
}

// --- routes ---

namespace {

// Finds or creates the island at this spot. If the player's tribe holds no island, it gets the new one, otherwise a
// rival gets it.
IslandInst& IslandAt(const TaskInst& route, int spot) {
  const TribeInst& tribe = *route.MyTribeInst();
  for (IslandInst* existing : tribe.GetIslandsByTaskID(route.ProtoID)) {
    if (existing->Position == spot) return *existing;
  }
  const bool has_island = tribe.GetFreeIslandCount() > 0;
  return AddIsland(tribe, route.ProtoID, spot, /*holder_id=*/has_island ? DrawRival(tribe).ID : 0);
}

}  // namespace

// Creates what the boat finds at its current spot: a treasure, an island and pirates in turn, and nothing at the end of
// the route.
Discovery ArriveAtNextSpot(TaskInst& route) {
  const int spot = route.CurRootSpot;
  const bool is_at_end = route.FinishStars > 0;  // the route gets a star when the boat arrives at its end
  if (is_at_end) return {};
  switch (spot % 3) {
    case 0:
      return {.Box = AddPirates(route, spot)};  // pirates are stored as a box
    case 1:
      return {.Box = &AddTreasure(route, spot)};
    default:
      return {.Island = &IslandAt(route, spot)};
  }
}

IslandInst& AddIsland(const TribeInst& tribe, int task_id, int position, int holder_id) {
  IslandInst& island = *IslandInfo::GenerateIslandInst(tribe.ID, task_id, position, IslandType::Tribe);
  island.SetTargetID(holder_id, /*was_won_in_battle=*/false);
  return island;
}

void ChooseTribute(IslandInst& island) {
  if ((island.ProtoID / 100 + island.Position) % 2) island.ProductID = CommonManager::WoodsProductID;
}

// Gives one of the tribe's islands to a rival, and sends the player a mail with the tribute that he had not collected
// yet.
MailInst& LoseIsland(IslandInst& island, const TribeInst& rival) {
  const ProductStack uncollected{island.ProductID, island.GetCurrentTribute()};
  island.SetTargetID(rival.ID, /*was_won_in_battle=*/false);
  // "Strangers on your island", "(tribe) has taken one of your islands. Go and look!"
  MailInst& mail = SendMail(*island.MyTribeInst(), "岛上来了外人", rival.Name + "占了你的一座岛屿，快去看看吧。",
                            uncollected.Count > 0 ? ProductStacks{uncollected} : ProductStacks());
  mail.ObjTypeValue = MailObjType::Island;
  mail.ObjID = island.ID;
  return mail;
}

// If the tribe holds all islands on its sea map, a neighbour takes one. Returns the mail about the loss, or null.
MailInst* LoseIslandDaily(TribeInst& tribe) {
  const std::vector<IslandInst*> islands = tribe.IslandInstList();
  const auto is_held_by_other = [](const IslandInst* each) { return each->TargetID > 0; };
  if (islands.empty() || std::ranges::any_of(islands, is_held_by_other)) return nullptr;
  const TribeInst& rival = DrawRival(tribe);
  CombatInst& report = ReportAttack(tribe, rival, /*hours_ago=*/0, /*seconds=*/0, /*is_lost=*/true);
  IslandInst& island = *DrawFrom(islands);
  report.BindID = island.ID;
  return &LoseIsland(island, rival);
}

// If the tribe has held a throne for a day, a neighbour takes it. Returns the mail about the loss, or null.
MailInst* LoseOldThrone(TribeInst& tribe) {
  constexpr float Day = 86400;
  const TribeInst& rival = *Neighbours().front();
  for (ThroneInst* throne : ThroneInfo::All()) {
    const bool is_held_by_tribe = throne->TribeInstID == tribe.ID;
    const float seconds_held = CommonManager::CompareDateTime(throne->LastUpdateTime());
    if (!is_held_by_tribe || seconds_held < Day) continue;
    // Each tribe has its own record of the throne's island.
    const TaskInst* island = tribe.FindTaskInstByProtoID(throne->ProtoID);
    TaskInst* island_of_rival = rival.FindTaskInstByProtoID(throne->ProtoID);
    if (island && island_of_rival) return PassThrone(*throne, *island_of_rival);
  }
  return nullptr;
}

// --- calls for help ---

// Asks other players to help the tribe fill a merchant's box.
ShareInst* CallForHelp(BoxInst& box, bool to_world, bool use_diamond) {
  const bool may_call = box.DoHelpMe(to_world, use_diamond);  // also marks the box with the state HelpMe
  if (!may_call) return nullptr;
  const TaskInst& port = *box.MyTaskInst();
  ShareInst* share = ShareInfo::GenerateShareInst(to_world, box.ID, port.Grade, box.TribeInstID, ShareType::PortCarrier,
                                                  port.ID, port.RemainTime(), box.Products());
  share->TribeName = box.MyTribeInst()->Name;
  box.BindTargetID = share->ID;
  return share;
}

// Asks all players (`to_world`) or only the tribe's fans to win this level of an explorers' island.
ShareInst* CallForHelp(TaskInst& level, bool to_world, bool use_diamond) {
  const bool may_call = level.DoHelpMe(to_world, use_diamond);  // also marks the level with the state HelpMe
  if (!may_call) return nullptr;
  const auto life_time = static_cast<float>(CommonManager::MyCommonData().ExplorerTotalTime);
  ShareInst* call =
      ShareInfo::GenerateShareInst(to_world, level.TribeID, level.Grade, level.TribeInstID, ShareType::IslandExplorer,
                                   level.ID, life_time, level.MyData()->ProductResources());
  call->TribeName = level.MyTribeInst()->Name;
  level.BindTribeInstID = call->ID;  // despite its name, this field stores the id of the call for help
  return call;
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
