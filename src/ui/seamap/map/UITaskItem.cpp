#include "ui/seamap/map/UITaskItem.h"

#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/seamap/map/UITaskBoard.h"

COMPONENT(UITaskIconBase)
COMPONENT(UITaskItem)

// Listens to taps on the icon or its title, and to events that can change the icon.
void UITaskIconBase::Created() {
  if (UIBtnClick) Listen(UIBtnClick->OnClick, &UITaskIconBase::OnClickIcon);
  Button* title = UISpriteTitleBG ? UISpriteTitleBG->Get<Button>() : nullptr;
  if (title && UIBtnClick) Listen(title->OnClick, [this] { UIBtnClick->Click(); });
  if (TweenAlphaStart) TweenAlphaStart->Stop();  // Create starts this fade if the icon has to fade in
  Listen(RecordEvents::OnGetTaskInstData, &UITaskIconBase::OnGetTaskInstData);
  Listen(TaskMessages::OnFinshTaskInstData, &UITaskIconBase::OnGetTaskInstData);
  Listen(TribeInst::OnTribeInstUpgrade, &UITaskIconBase::UnlockIfOpen);
  Listen(CommonManager::OnNewDay, [this] {
    if (MyData) UpdateStatus();  // some tasks can be played again each day
  });
}

void UITaskIconBase::Create(UITaskItem& item, bool first_open) {
  m_task_item = item;
  MyData = item.MyData;
  MyInst = item.MyInst;
  SetText(UILabelTitle, MyData->Name);
  if (!MyData->Icon.empty()) SetSprite(UISpriteIcon, MyData->Icon);
  if (TweenAlphaStart && !first_open) TweenAlphaStart->Restart();
}

void UITaskIconBase::OnClickIcon() { TaskBoard().OnClickChildIcon(*this, 0); }

bool UITaskIconBase::ValidParent() const {
  if (!m_valid_parent && MyData) m_valid_parent = TaskInfo::IsReached(AccountInfo::TribeInstID, MyData->ID);
  return m_valid_parent;
}

bool UITaskIconBase::IsEnable() const {
  if (!m_is_enable && MyData) {
    m_is_enable = ValidParent() && TaskInfo::ValidTaskByMasterGrade(AccountInfo::TribeInstID, MyData->ID);
  }
  return m_is_enable;
}

// Fits the title's background to its text, shows or hides the lock, and hides the countdown. Derived classes update the
// other parts of their icons.
void UITaskIconBase::UpdateStatus() {
  constexpr float Margins = 44;  // space left and right of the title, added up
  m_countdown.Stop();
  SetShown(UISpriteTimeBG, false);
  SetSprite(UISpriteTitleBG, "TitleBGEnemy");  // some derived classes choose another background
  if (UISpriteTitleBG && UILabelTitle) {
    UISpriteTitleBG->SetWidth(static_cast<float>(UILabelTitle->Width()) + Margins);
  }
  m_shows_lock = !IsEnable();
  SetShown(UISpriteLock, m_shows_lock);
}

// Shows the remaining time, with a bar or a round sprite that fills up, and calls UpdateStatus when the time is over.
void UITaskIconBase::ShowCountdown(std::function<float()> seconds_left, float total_seconds) {
  SetShown(UISpriteTimeBG, true);
  const auto show = [this, total_seconds](int seconds) {
    const float passed = Fraction(total_seconds - static_cast<float>(seconds), total_seconds);
    SetValue(UISliderTime, passed);
    if (UISpriteTime) UISpriteTime->SetFill(passed);
    ShowTime(UILabelTime, seconds);
  };
  m_countdown.Start(*this, std::move(seconds_left), show, [this] { UpdateStatus(); });
}

// Shows the remaining time of the task's present state. If the state changes before the time is over, the countdown
// ends, too.
void UITaskIconBase::ShowTaskCountdown() {
  ShowCountdown([this, state = MyInst->State] { return MyInst->State == state ? MyInst->RemainTime() : 0; },
                MyInst->TotalTime());
}

void UITaskIconBase::ShowBadge(bool shown) {
  if (UINumsIcon) UINumsIcon->UpdateNums(shown);
}

// Updates the icon after a change of its task, or of a neighbouring task that affects it.
void UITaskIconBase::OnGetTaskInstData(TaskInst& task) {
  const TaskData* row = task.MyData();
  if (!MyData || !row || !task.IsMine()) return;
  const bool comes_after_this_island = MyData->Type == TaskType::Island && row->ParentID == MyData->ID;
  if (row == MyData || comes_after_this_island) UpdateStatus();
  // The player, or a tribe that helps him, may just have won `task`, which can open the task after it.
  if (row->ID == MyData->ParentID) UnlockIfOpen();
}

// Updates the icon if it still shows a lock, but the task is no longer locked.
void UITaskIconBase::UnlockIfOpen() {
  if (m_shows_lock && IsEnable()) m_task_item->UpdateStatus();
}

// --- the item ---

void UITaskItem::Create(const TaskData& row, TaskInst* task, bool first_open) {
  MyData = &row;
  MyInst = task;
  m_first_open = first_open;
  UpdateStatus();
}

// Updates the task's icon, and creates it if necessary.
void UITaskItem::UpdateStatus() {
  if (!MyIcon) MyIcon = TaskBoard().CreateTaskIcon(*this);
  if (!MyIcon) return;
  MyIcon->Create(*this, m_first_open);
  ShowEffectPoint(IsEnable());
  MyIcon->UpdateStatus();
}

void UITaskItem::ShowEffectPoint(bool shown) {
  if (shown && !m_point_effect) m_point_effect = PrefabEffectPoint.Create(&Object());
  SetShown(m_point_effect, shown);
}
