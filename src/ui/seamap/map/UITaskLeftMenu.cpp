#include "ui/seamap/map/UITaskLeftMenu.h"

#include "app/network/CommonNetwork.h"
#include "app/panels/Opened.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/TribeRows.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/Portraits.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"

COMPONENT(UITaskButton)
COMPONENT(UITaskLeftMenu)
COMPONENT(UIBtnTaskEvent)
COMPONENT(UITaskLeftBtn)

namespace {

bool HasEvents(const TaskData& row) { return row.Type == TaskType::Port || row.Type == TaskType::Island; }

bool IsBattle(const TaskData& row) { return row.Type == TaskType::Battle || row.Type == TaskType::ChildTribe; }

bool IsEventOn(const TaskInst& task) {
  return HasEvents(*task.MyData()) && task.FinishStars > 0 && task.State != TaskState::None;
}

// Whether the task has an event in which the player may have something to do now, such as collecting a reward.
bool NeedsPlayer(const TaskInst& task) {
  if (!IsEventOn(task)) return false;
  const TaskData& row = *task.MyData();
  if (row.Type == TaskType::Island) return true;
  const bool is_waiting = task.State == TaskState::Waiting, is_running = task.State == TaskState::Running;
  const bool has_reward = task.State == TaskState::Achieved;
  switch (row.MyEventType()) {
    case TaskEventType::Discover:  // the event waits until the player sends out a ship
      return is_waiting || has_reward;
    case TaskEventType::Carrier:    // the player can deliver goods to a merchant while the event runs
    case TaskEventType::Transport:  // the player can let the boat with the gold sail on while the event runs
      return is_running || has_reward;
    case TaskEventType::Market:  // the player can buy goods while the event runs, but there is no reward
      return is_running;
    default:
      return false;
  }
}

// Whether the menu for `type` lists the task.
bool BelongsInMenu(const TaskInst& task, TaskType type) {
  const TaskData& row = *task.MyData();
  if (type == TaskType::ChildTribe) {  // the menu of battles
    const bool is_battle_to_win = IsBattle(row) && row.EventTypeValue == TaskEventType::None && task.FinishStars <= 0;
    // If a boss has taken the place of the usual enemy (row.TribeID), the task is only listed until his time is over.
    return is_battle_to_win && (task.TribeID == row.TribeID || task.RemainTime() > 0);
  }
  // A port is listed once it is won, even if it has no event now. An island is listed while it has an event.
  return row.Type == type && (type == TaskType::Port ? task.FinishStars > 0 : IsEventOn(task));
}

}  // namespace

// --- a task ---

void UITaskButton::Created() {
  Listen(TaskInst::OnTaskEventGo, &UITaskButton::UpdateTime);
  Listen(TaskInst::OnTaskEventFinish, &UITaskButton::UpdateTime);
  Every(1, &UITaskButton::UpdateTime);
}

// Shows a task in the menu. For a battle, shows the enemy's name and picture, if there are any.
void UITaskButton::Create(TaskInst& task) {
  m_task_inst = &task;
  const TaskData& row = *task.MyData();
  const bool has_event = row.EventTypeValue != TaskEventType::None;
  SetText(UILabelName, row.Name);
  SetText(UILabelInfo, has_event ? row.Info : Texts::Get("BossTaskInfo"));
  SetSprite(UISpriteIcon, row.Icon);
  if (IsBattle(row)) {
    // task.TribeID can differ from row.TribeID: a boss may have taken the place of the usual enemy.
    if (const TribeData* enemy = DataBank().GetTribeData(task.TribeID)) SetText(UILabelName, enemy->Name);
    // For the type ChildTribe, BindID is the tribe whose chief is shown, or 0 to keep the task's own picture.
    const int tribe_of_chief = row.Type == TaskType::Battle ? task.TribeID : row.BindID;
    ShowChief(UISpriteIcon, tribe_of_chief);
  }
  UpdateTime();
}

// Shows the remaining time of the task's event, and a badge when its reward can be collected.
void UITaskButton::UpdateTime() {
  if (!m_task_inst || !HasEvents(*m_task_inst->MyData())) return;
  const TaskState state = m_task_inst->MyState();
  const int seconds = SeaMap::ToWholeSeconds(m_task_inst->RemainTime());
  SetShown(UILabelTime, seconds > 0 && (state == TaskState::Waiting || state == TaskState::Running));
  ShowTime(UILabelTime, seconds);
  if (UINumsIcon) UINumsIcon->UpdateNums(state == TaskState::Achieved);
}

void UITaskButton::OnClickItem() {
  const UITaskItem* item = TaskBoard().FindTaskItem(m_task_inst->ProtoID);
  if (item && item->MyIcon) item->MyIcon->OnClickIcon();
}

// --- the menu ---

// Adds a button for each task that belongs in the menu. The buttons slide out to the left.
void UITaskLeftMenu::Create(SceneObject& owner, TaskType task_type) {
  constexpr float SpringStrength = 9, Margins = 20;
  Opened::AddMenu(*this, [this] { CloseUI(); });  // for the Back key
  Owner = owner;
  for (TaskInst* task : SeaMap::MyTribe().TaskInstList()) {
    if (!BelongsInMenu(*task, task_type)) continue;
    const float distance = BtnWidth * static_cast<float>(m_battle_btn_list.size());
    UITaskButton* button = m_battle_btn_list.Add(PrefabUIBattleBtn, BattleRoot);
    if (!button) continue;
    button->Create(*task);
    Spring::Begin(button->Object(), {-distance, 0, 0}, SpringStrength);
  }
  UISpriteBG->SetWidth(BtnWidth * static_cast<float>(m_battle_btn_list.size()) + Margins);
  SetShown(UISpriteBG, !m_battle_btn_list.empty());
  if (m_battle_btn_list.empty() && task_type == TaskType::Port) Warn("Map.NoPorts");
  OnTaskLeftMemuOpen(&owner, true);
}

// Lets the buttons slide back, and then destroys the menu.
void UITaskLeftMenu::CloseUI() {
  constexpr float SpringStrength = 19;
  if (!TweenBG || m_battle_btn_list.empty()) return Object().Destroy();
  TweenBG->PlayReverse();
  ListenOnce(TweenBG->OnEnd, [this] { Object().Destroy(); });
  for (const Ref<UITaskButton>& each : m_battle_btn_list) Spring::Begin(each->Object(), {}, SpringStrength);
}

// --- the buttons that open menus ---

void UIBtnTaskEvent::Subscribe() {
  RecountOn(TaskInst::OnTaskEventGo, TaskInst::OnTaskEventAchieved, TaskInst::OnTaskEventFinish,
            RecordEvents::OnGetTaskInstData);
  Listen(TaskInfo::OnDataInstUpdate, [this] { UpdateTotalNums(); });
  Listen(UITaskLeftMenu::OnTaskLeftMemuOpen, [this](SceneObject* owner, bool opened) {
    if (opened && owner != &Object()) CloseLeftMenu();
  });
}

// Returns 1, which shows a badge, if the menu is closed and the player may have something to do in one of the events.
int UIBtnTaskEvent::Count() {
  return !m_left_menu && std::ranges::any_of(MyTribe()->TaskInstList(), [this](const TaskInst* task) {
    return task->MyData()->Type == MyTaskType && NeedsPlayer(*task);
  });
}

// Opens the menu, or closes it if it is open.
void UIBtnTaskEvent::OnClickIcon() {
  TaskBoard().ClearAllInfo();
  if (m_left_menu) return CloseLeftMenu();
  m_left_menu = PrefabUITaskLeftMenu.Create(&Object());
  if (m_left_menu) m_left_menu->Create(Object(), MyTaskType);
  UpdateTotalNums();
  OnTaskLeftBtnClick(MyTaskType);
}

void UIBtnTaskEvent::CloseLeftMenu() {
  if (const Ref<UITaskLeftMenu> menu = std::exchange(m_left_menu, {})) menu->CloseUI();
  UpdateTotalNums();
}

void UITaskLeftBtn::Create(TaskType task_type) {
  MyTaskType = task_type;
  SetText(UILabelName, Texts::Get(task_type.Name()));
  UpdateTotalNums();
}

// Returns the number that the button's badge shows.
int UITaskLeftBtn::Count() {
  return static_cast<int>(std::ranges::count_if(MyTribe()->TaskInstList(), [this](TaskInst* task) {
    const TaskType type = task->MyData()->MyType();
    if (MyTaskType != TaskType::Act) return type == MyTaskType && IsEventOn(*task);
    return type != TaskType::PKRank && task->CheckTaskEventAvalibleNow();
  }));
}
