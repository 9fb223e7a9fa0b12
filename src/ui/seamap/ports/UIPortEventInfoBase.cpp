#include "ui/seamap/ports/UIPortEventInfoBase.h"

#include "app/openers/DialogOpeners.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/ports/PortEventItems.h"

COMPONENT(UIPortEventInfoBase)

void UIPortEventInfoBase::Create(TaskInst& task) {
  MyInst = &task;
  ListenToReplies();
  UpdateStatus();
}

// Each step of the player, such as starting the event, is a request to the server. The panel reacts when the server has
// confirmed the step.
void UIPortEventInfoBase::ListenToReplies() {
  Listen(TaskMessages::OnStartPortEventData, [this](int task_inst_id, int, bool ok) {
    if (ok && task_inst_id == MyInst->ID) OnEventStarted();
  });
  Listen(TaskMessages::OnGoPortEventData, [this](int task_inst_id, int, bool ok) {
    if (ok && task_inst_id == MyInst->ID) UpdateStatus();
  });
  Listen(TaskMessages::OnAchievePortEventData, [this](int task_inst_id, bool ok) {
    if (ok && task_inst_id == MyInst->ID) OnEventAchieved();
  });
  Listen(TaskMessages::OnFinishPortEventData, [this](int task_inst_id, bool ok) {
    if (ok && task_inst_id == MyInst->ID) CloseUI();
  });
  Listen(RecordEvents::OnGetBoxInstData, [this](const BoxInst& box) {
    // The server's message may contain more boxes. After(0, ...) waits until all of them have been read.
    if (box.BindInstID == MyInst->ID) After(0, &UIPortEventInfoBase::UpdateIfStateChanged);
  });
}

// Updates the panel if the event has reached its next state. Another tribe may have delivered the last box, for
// example.
void UIPortEventInfoBase::UpdateIfStateChanged() {
  if (SeaMap::AdvancePortEvent(*MyInst) != m_last_task_state) UpdateStatus();
}

// Shows the event's present state. First hides the buttons and the remaining time, because not every state needs them.
void UIPortEventInfoBase::UpdateStatus() {
  const TaskState state = SeaMap::AdvancePortEvent(*MyInst);  // begins the event's next state if it is due
  m_has_new_state = m_last_task_state != state;               // for ShowState
  m_last_task_state = state;
  m_countdown.Stop();
  SetText(UILabelTitle, MyInst->MyData()->Name);
  SetText(UILabelInfo, MyInst->MyData()->Info);
  SetText(UILabelTimeTitle, "");
  for (const Ref<Component>& each : std::initializer_list<Ref<Component>>{
           MyEventInfo, UIBtnStart, UIBtnAchieve, UIBtnFinish, UILabelRemainTime, UISliderRemain}) {
    SetShown(each, false);
  }
  ShowState(state);
}

// Shows the remaining time of the event's present state, and updates the panel when it is over.
void UIPortEventInfoBase::ShowRemainTime(std::string_view title_key) {
  if (!title_key.empty()) SetText(UILabelTimeTitle, Texts::Get(title_key));
  SetShown(UILabelRemainTime, true);
  SetShown(UISliderRemain, true);
  const auto show = [this](int seconds) {
    // The bar and the price need the exact time. `seconds` is rounded.
    const float remaining = MyInst->RemainTime(), total = MyInst->TotalTime();
    ShowTime(UILabelRemainTime, seconds);
    SetValue(UISliderRemain, Fraction(total - remaining, total));
    const ProductStack price{CommonManager::DiamondProductID, CommonManager::ConvertTimeToDiamond(remaining)};
    if (UIPriceItemSkip) UIPriceItemSkip->CreateCost(price);  // for players who do not want to wait
  };
  const auto time_left = [this] {
    const bool is_shown_state_over = MyInst->State != m_last_task_state;
    return is_shown_state_over ? 0 : MyInst->RemainTime();  // 0 ends the countdown, which then calls UpdateStatus
  };
  m_countdown.Start(*this, time_left, show, [this] { UpdateStatus(); });
}

// Fills the list of boxes. A tap on a box calls OnClickBoxItem.
void UIPortEventInfoBase::CreateBoxItemList(const std::vector<BoxInst*>& boxes) {
  int index = 0;
  m_obj_list.Rebuild(PrefabBoxItem, ItemRoot, boxes, [this, &index](UIPortEventItemBase& item, BoxInst* box) {
    item.Create(*MyInst, *box, index++);
    if (item.UIBtnIcon) Listen(item.UIBtnIcon->OnClick, [this, &item] { OnClickBoxItem(item); });
  });
}

void UIPortEventInfoBase::CreateRewardList(const ProductStacks& rewards) {
  ShowChips(m_reward_obj_list, PrefabRewardItem, RewardRoot, rewards);
}

void UIPortEventInfoBase::ShowDetails(BoxInst* box) {
  SetShown(MyEventInfo, box != nullptr);
  if (box && MyEventInfo) MyEventInfo->Create(*MyInst, *box, UIPortEventItemBase::KeepPicture);
}

// --- buttons ---

bool UIPortEventInfoBase::CanPayForRemainTime() const {
  if (SeaMap::MyTribe().Diamond >= CommonManager::ConvertTimeToDiamond(MyInst->RemainTime())) return true;
  UIManager::ShowDiamondNotEnoughDialog();
  return false;
}

void UIPortEventInfoBase::OnClickStartUseResource() {
  if (CanPayForRemainTime()) TaskMessages::SubmitStartPortEvent(MyInst->ID, IfTooEarly::PayDiamonds);
}

void UIPortEventInfoBase::OnClickStartWithoutResource() {
  TaskMessages::SubmitStartPortEvent(MyInst->ID, IfTooEarly::Fail);
}

void UIPortEventInfoBase::OnClickAchieveUseDiamond() {
  if (MyInst->MyData()->EventTypeValue == TaskEventType::Discover && !CanPayForRemainTime()) return;
  TaskMessages::SubmitTryAchievePortEvent(MyInst->ID, /*use_diamond=*/true);
}

void UIPortEventInfoBase::OnClickAchieveWithoutDiamond() {
  TaskMessages::SubmitTryAchievePortEvent(MyInst->ID, /*use_diamond=*/false);
}

void UIPortEventInfoBase::OnClickFinishWithoutDiamond() { TaskMessages::SubmitTryFinishPortEvent(MyInst->ID); }
