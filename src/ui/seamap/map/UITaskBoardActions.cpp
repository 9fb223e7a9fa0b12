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

// What taps on the sea map open: warnings, stories, panels, battles and the villages of other tribes.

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

// Returns the warning that a tap on an open task shows instead of its panel, or an empty text if the panel opens.
std::string WhyUnavailable(TaskInst& task) {
  const TaskData& row = *task.MyData();
  if (row.Type == TaskType::EliteHost && task.CurEnermyTribeID <= 0) {
    const int seconds = SeaMap::ToWholeSeconds(task.RemainTime());
    return FormatText(Texts::Get(seconds > 0 ? "EliteReturns" : "EliteNotOpen"),
                      Common::GetTimeStringBySeconds(seconds));
  }
  if (row.Type == TaskType::Battle && row.EventTypeValue == TaskEventType::Explorer && task.FinishStars > 0)
    return Texts::Get("Map.Explored");  // the level is won, until the next exploration
  const bool is_transport = row.Type == TaskType::Port && row.EventTypeValue == TaskEventType::Transport;
  // The trial of stars can be won once a day. A gold transport needs an event of its port.
  const bool is_done_for_today =
      row.Type == TaskType::StarHost ? task.GetFinishCountToday() > 0 : is_transport && SeaMap::AwaitsNextEvent(task);
  return is_done_for_today ? Texts::Get("TransportCantStart") : "";
}

}  // namespace

// --- taps ---

// Opens the panel of the task, or shows why that is impossible. If the player has won nothing there yet, an
// introduction comes first, but only once until the program ends. If the task is a chapter, its panel opens at the
// level child_id.
void UITaskBoard::OnClickChildIcon(UITaskIconBase& icon, int child_id) {
  const TaskData& row = *icon.MyData;
  if (!icon.IsEnable()) return WarnLocked(row);
  const RecordPtr<TaskInst> task = icon.MyInst;
  if (!task) return;
  if (!row.IsChapterChild()) MoveCameraToTask(CameraMove::Glide, icon.MyTaskItem());
  if (const std::string warning = WhyUnavailable(*task); !warning.empty()) {
    CommonNetwork::BeginWarning(warning);
    return;
  }
  const int introduction = MapGuide::TakeOpeningDialog(row);  // also marks the introduction as shown
  const bool was_played = task->FinishStars > 0 || task->GetChildTaskCurStars(0) > 0;
  MapGuide::PlayStory(*this, was_played ? 0 : introduction, [this, task, child_id] { OpenPanel(*task, child_id); });
}

// --- panels ---

// Opens the panel for the task's type. If the task is a chapter, its panel opens at the level child_id.
void UITaskBoard::OpenPanel(TaskInst& task, int child_id) {
  const TaskData& row = *task.MyData();
  if (!row.IsChapterChild()) ClearAllInfo();
  if (row.Type == TaskType::Act) {
    ShowActivityInfo(task);
  } else if (row.Type == TaskType::StarHost) {
    UIManager::Replace<UIStarTaskInfo>(task);
  } else if (row.EventTypeValue == TaskEventType::PKRank) {
    UIManager::ShowUIChallengeBoard(nullptr);
  } else if (row.Type == TaskType::Port && task.FinishStars <= 0) {
    UIManager::Replace<UIPortInfo>(row);
  } else if (row.Type == TaskType::Port || row.Type == TaskType::Island) {
    ShowPortEvent(task);
  } else if (row.Type == TaskType::ChildHost) {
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

// Opens the panel for the event of a port or an island. Islands without an event use the template for merchants, which
// then only shows the island.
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

// If a new hunt for a boss has begun since the last call, opens a panel that introduces the boss, and hides
// `current_panel` until the new panel is closed. Hunts may begin when the player has won a hard level.
UIAvatarActivityBossTask* UITaskBoard::CheckActivityBossTask(UIGameBehavier& current_panel) {
  // Clears the id, so that each boss is introduced only once.
  const int roused_boss_id = std::exchange(CommonNetwork::Instance->ActivityBossTaskID, 0);
  ActivityInst* activity = ActivityInfo::GetInst(roused_boss_id);
  const bool is_hunt = activity && activity->Type == ActivityType::BossTask;
  if (!is_hunt || !SeaMap::IsBossThere(*activity)) return nullptr;  // the boss may have left meanwhile

  auto* panel = UIManager::Replace<UIAvatarActivityBossTask>(*activity);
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

// Closes the map and shows the village of the tribe. If another tribe holds one of the player's islands, `island` is
// that island, and the player can attack the tribe from the village.
void UITaskBoard::OnClickVisitTribe(int tribe_inst_id, IslandInst* island) {
  UIManager::ClearUIs();
  HomeManager& home = *HomeManager::Instance;
  if (tribe_inst_id == home.TribeInstID()) return CloseUI();
  Common::Instance->SetCurMapType(MapType::Island, island ? island->ID : 0, /*auto_open=*/false);
  ListenOnce(HomeManager::OnHomeLoadTribeFinish, &UITaskBoard::CloseUI);
  home.ReloadTribe(tribe_inst_id, island);
}

void UITaskBoard::OnClickBackToHome() { OnClickVisitTribe(AccountInfo::TribeInstID, nullptr); }
