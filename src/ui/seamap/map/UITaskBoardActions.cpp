#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "battle/BattleInfo.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/missions/ActivityInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/seamap/activities/UIAvatarActivityBossTask.h"
#include "ui/seamap/activities/UITaskActivityInfo.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/ports/UIPortEventInfoBase.h"
#include "ui/seamap/ports/UIPortInfo.h"
#include "ui/seamap/routes/UIIslandItem.h"
#include "ui/seamap/routes/UIIslandTribeInfo.h"
#include "ui/seamap/tasks/TrialPanels.h"
#include "ui/seamap/tasks/UIChildTaskBoard.h"
#include "ui/seamap/tasks/UIStarTaskInfo.h"
#include "ui/seamap/tasks/UITaskTribeInfo.h"
#include "world/HomeManager.h"

// Opens what a tap on the sea map asks for: warnings, stories, panels, battles and the villages of other tribes.

namespace {

// Closes those panels of the given classes that are open.
template <class... Kinds>
void ClosePanels() {
  for (UIGameBehavier* panel : {static_cast<UIGameBehavier*>(UIManager::Find<Kinds>())...}) {
    if (panel) panel->CloseUI();
  }
}

// Tells the player what is missing to open the task.
void WarnLocked(const TaskData& row) {
  if (!TaskInfo::ValidTaskByParent(AccountInfo::TribeInstID, row.ID)) return SeaMap::WarnLockedByParent(row);
  if (row.HomeGrade > SeaMap::MyTribe().Grade) {
    CommonNetwork::BeginWarning(SeaMap::LockedByGradeText(row));
    return;
  }
  if (row.Type == TaskType::EliteHost) return Warn("EliteNotOpen");
  Warn(row.Type == TaskType::Port ? "PortLocked" : "LockedPleaseWait");
}

// Says when the elite levels can be played again, if that is known.
std::string WhenEliteLevelsReturn(const TaskInst& elite_levels) {
  const int seconds = SeaMap::ToWholeSeconds(elite_levels.RemainTime());
  if (seconds <= 0) return Texts::Get("EliteNotOpen");
  return FormatText(Texts::Get("EliteReturns"), Common::GetTimeStringBySeconds(seconds));
}

// Returns why the player cannot open the panel of an unlocked task now, or an empty text if he can.
std::string WhyUnavailable(TaskInst& task) {
  const TaskData& row = *task.MyData();
  const bool is_elite = row.Type == TaskType::EliteHost;
  const int next_elite_level_id = task.CurEnermyTribeID;
  if (is_elite && next_elite_level_id <= 0) return WhenEliteLevelsReturn(task);

  const bool is_won = task.FinishStars > 0;
  const bool is_for_explorers = row.Type == TaskType::Battle && row.EventTypeValue == TaskEventType::Explorer;
  if (is_for_explorers && is_won) return Texts::Get("Map.Explored");  // can be played again in the next exploration

  // The trial of stars can be won once a day. Despite its name, the text "TransportCantStart" fits here: "You have been
  // here today already. Come back tomorrow."
  const bool is_trial_won_today = row.Type == TaskType::StarHost && task.GetFinishCountToday() > 0;
  if (is_trial_won_today) return Texts::Get("TransportCantStart");

  const bool sends_gold = row.Type == TaskType::Port && row.EventTypeValue == TaskEventType::Transport;
  // After a successful transport, the port sends no more gold until the next day.
  const bool has_no_gold_now = sends_gold && SeaMap::AwaitsNextEvent(task);
  return has_no_gold_now ? Texts::Get("TransportCantStart") : "";
}

}  // namespace

// --- taps ---

// Opens the task's panel, or shows why that is impossible. If the task is a chapter, its panel opens at the level
// child_id.
void UITaskBoard::OnClickChildIcon(UITaskIconBase& icon, int child_id) {
  const TaskData& row = *icon.MyData;
  if (!icon.IsEnable()) return WarnLocked(row);
  const RecordPtr<TaskInst> task = icon.MyInst;
  if (!task) return;
  const bool is_on_map = !row.IsChapterChild();  // the levels of a chapter are in the chapter's panel
  if (is_on_map) MoveCameraToTask(CameraMove::Glide, icon.MyTaskItem());

  const std::string warning = WhyUnavailable(*task);
  if (!warning.empty()) {
    CommonNetwork::BeginWarning(warning);
    return;
  }
  IntroduceTask(*task, [this, task, child_id] { OpenPanel(*task, child_id); });  // may tell a story first
}

// Tells the story that introduces the task, unless the player knows the task already. Then calls `then`.
void UITaskBoard::IntroduceTask(const TaskInst& task, std::function<void()> then) {
  constexpr int LowestDifficulty = 0, NoStory = 0;
  const int story = MapGuide::TakeOpeningDialog(*task.MyData());  // also marks the story as shown
  const bool has_won_level = task.GetChildTaskCurStars(LowestDifficulty) > 0;
  const bool has_won_task_or_level = task.FinishStars > 0 || has_won_level;
  MapGuide::PlayStory(*this, has_won_task_or_level ? NoStory : story, std::move(then));
}

// --- panels ---

// Opens the panel for the task's type. If the task is a chapter, its panel opens at the level child_id.
void UITaskBoard::OpenPanel(TaskInst& task, int child_id) {
  const TaskData& row = *task.MyData();
  const bool is_won = task.FinishStars > 0;
  const bool is_level_of_chapter = row.IsChapterChild();
  if (!is_level_of_chapter) ClearAllInfo();
  if (row.Type == TaskType::Act) {
    ShowActivityInfo(task);
  } else if (row.Type == TaskType::StarHost) {
    UIManager::Replace<UIStarTaskInfo>(task);
  } else if (row.EventTypeValue == TaskEventType::PKRank) {
    UIManager::ShowUIChallengeBoard(nullptr);
  } else if (row.Type == TaskType::Port && !is_won) {
    UIManager::Replace<UIPortInfo>(row);
  } else if (row.Type == TaskType::Port || row.Type == TaskType::Island) {
    ShowPortEvent(task);
  } else if (row.Type == TaskType::ChildHost) {
    // If a new hunt has begun, CheckActivityBossTask hides the chapter while it introduces the boss.
    if (auto* chapter = UIManager::Replace<UIChildTaskBoard>(task, child_id)) CheckActivityBossTask(*chapter);
  } else if (row.Type == TaskType::EliteHost) {
    UIManager::Replace<UIEliteTaskInfo>(task);
  } else if (row.Type == TaskType::Tower) {
    UIManager::Replace<UITowerTaskInfo>(task);
  } else if (row.Type == TaskType::EndLess) {
    UIManager::Replace<UIEndLessTaskInfo>(task);
  } else {
    UIManager::Replace<UITaskTribeInfo>(row, task.Grade);
  }
}

UIChildTaskBoard* UITaskBoard::CurChildboard() {
  UIChildTaskBoard* chapter = UIManager::Find<UIChildTaskBoard>();
  return chapter && !chapter->IsDying() ? chapter : nullptr;
}

// Opens the panel for the event of a port or an island.
void UITaskBoard::ShowPortEvent(TaskInst& task) {
  const TaskEventType event = task.MyData()->MyEventType();
  const bool has_template = event == TaskEventType::Discover || event == TaskEventType::Transport ||
                            event == TaskEventType::Market || event == TaskEventType::Explorer;
  const std::string name = "UIPortEventInfo" + std::string(has_template ? event.Name() : "Carrier");
  UIManager::Replace<UIPortEventInfoBase>({.Template = name}, task);
}

// Opens the panel of the world boss or of the hunts, whichever the task stands for.
void UITaskBoard::ShowActivityInfo(TaskInst& task) {
  const ActivityData* activity = DataBank().ActivityDB.Find(task.MyData()->BindID);
  if (!activity || (activity->Type != ActivityType::World && activity->Type != ActivityType::BossTask)) return;
  const bool is_world = activity->Type == ActivityType::World;
  UIManager::Replace<UITaskActivityInfo>({.Template = is_world ? "UIWorldBossInfo" : "UIGroupBossInfo"}, task,
                                         *activity);
}

// Opens the map if necessary, and does what a tap on the island does.
void UITaskBoard::LeadToIsland(int island_inst_id) {
  if (!HomeManager::Instance || !Instance) return;
  if (!HomeManager::Instance->CurShowMap()) HomeManager::Instance->ShowMap(MapType::None, 0);
  if (UIIslandItem* island = TaskBoard().FindIslandItem(island_inst_id)) island->OnClickIsland();
}

void UITaskBoard::ClearAllInfo() {
  ClosePanels<UIChildTaskBoard, UITaskTribeInfo, UIIslandTribeInfo, UIPortInfo, UIStarTaskInfo, UIEliteTaskInfo>();
  UIManager::Close<UIPopIslandInfo>();
  UIManager::ClearPopMoneyTips();
}

// If a new hunt has begun, opens a panel that introduces its boss, and hides `current_panel` meanwhile.
UIAvatarActivityBossTask* UITaskBoard::CheckActivityBossTask(UIGameBehavier& current_panel) {
  int& new_hunt_id = CommonNetwork::Instance->ActivityBossTaskID;
  ActivityInst* hunt = ActivityInfo::GetInst(new_hunt_id);
  new_hunt_id = 0;  // each boss is introduced only once
  if (!hunt || hunt->Type != ActivityType::BossTask) return nullptr;
  if (!SeaMap::IsBossThere(*hunt)) return nullptr;  // already beaten, or gone

  auto* panel = UIManager::Replace<UIAvatarActivityBossTask>(*hunt);
  if (!panel) return nullptr;
  current_panel.SetUIVisible(false);
  current_panel.ListenOnce(panel->OnActivityBossTaskClosed, [&current_panel] {
    if (!current_panel.IsDying()) current_panel.SetUIVisible(true);
  });
  return panel;
}

// --- battles ---

void UITaskBoard::LeaveForBattle() {
  MapGuide::ClosePointer();
  ClearAllInfo();
  Common::PlaySound(Common::Instance->AudioOnGoToBattle);
}

void UITaskBoard::OnBeginTaskBattle(const TaskData& row) {
  LeaveForBattle();
  BattleInfo::Instance().BeginTask(row.ID);
}

void UITaskBoard::OnBeginBoxBattle(const BoxInst& box) {
  LeaveForBattle();
  BattleInfo::Instance().BeginCombatBoxInst(&box);
}

void UITaskBoard::OnBeginIslandBattle(const IslandInst& island) {
  LeaveForBattle();
  Common::Instance->SetCurMapType(MapType::Island, island.ID, /*auto_open=*/false);
  if (island.Type == IslandType::Tribe) BattleInfo::Instance().BeginCombatIslandTribe(island.ID, /*use_diamond=*/false);
}

void UITaskBoard::OnBeginActivityBattle(const ActivityInst& activity, PlayerInst& player) {
  LeaveForBattle();
  BattleInfo::Instance().BeginCombatActivityTribe(&activity, &player);
}

void UITaskBoard::OnBeginReplay(CombatInst& combat) {
  UIManager::CloseMessageList();
  LeaveForBattle();
  BattleInfo::Instance().BeginCombatReplay(combat);
}

// --- visits ---

// Shows the village of the tribe. If `island` is given, the player can attack the tribe there to win this island.
void UITaskBoard::OnClickVisitTribe(int tribe_inst_id, IslandInst* island) {
  UIManager::ClearUIs();
  HomeManager& home = *HomeManager::Instance;
  if (tribe_inst_id == home.TribeInstID()) return CloseUI();
  Common::Instance->SetCurMapType(MapType::Island, island ? island->ID : 0, /*auto_open=*/false);
  ListenOnce(HomeManager::OnHomeLoadTribeFinish, &UITaskBoard::CloseUI);
  home.ReloadTribe(tribe_inst_id, island);
}

void UITaskBoard::OnClickBackToHome() { OnClickVisitTribe(AccountInfo::TribeInstID, nullptr); }
