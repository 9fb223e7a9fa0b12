#include "ui/home/missions/UIMissionItem.h"

#include "app/Common.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UINums.h"
#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TaskRows.h"
#include "missions/MissionBase.h"
#include "missions/MissionManager.h"
#include "model/tribe/TribeInst.h"
#include "scene/avatars/Avatar.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/home/boards/UIOrderItem.h"
#include "ui/home/missions/RewardChips.h"
#include "ui/home/missions/UIMissionBoard.h"

COMPONENT(UIMissionItem)
COMPONENT(UIMissionItemSevenDay)

namespace {

constexpr std::string_view ClaimedText = "已领取";

// Returns the row of the task or product that the goal names, or null.
const ObjectData* TargetOf(const MissionInst& inst) {
  const TaskData* task = DataBank().TaskDB.Find(inst.TargetID);
  switch (inst.MyData()->MyType()) {
    case MissionType::PortEvent:
    case MissionType::ChildTask:
    case MissionType::LevelTask:
    case MissionType::Task:
    case MissionType::Explorer:
      return task;
    case MissionType::Boat:  // the target is a trade route, and the text names the port where it starts
      return task && task->ParentID > 0 ? DataBank().TaskDB.Find(task->ParentID) : nullptr;
    default:
      return DataBank().GetProductData(inst.TargetID);
  }
}

std::string GoalText(const MissionInst& inst) {
  const MissionData& row = *inst.MyData();
  if (!row.IsDynamicTargetNewbie()) return FormatText(row.Info, inst.TotalCount());
  const ObjectData* target = TargetOf(inst);
  return target ? FormatText(row.Info, inst.TotalCount(), target->Name) : row.Info;
}

}  // namespace

void UIManager::ShowUIAceMissionContent(MissionBase& mission) { Replace<UIMissionItem>(nullptr, mission); }

// Updates the row when its mission is achieved or finished, or when progress is counted for it or one of its tasks.
void UIMissionItem::Created() {
  m_icon.SetSprite(UISpriteIcon);
  if (TweenPositionAvatar) TweenPositionAvatar->Stop();  // ShowGuide starts it
  Listen(MissionBase::OnMissionAchieved, [this](MissionBase& mission) {
    if (Shows(mission)) UpdateMissionStatus();
  });
  Listen(MissionBase::OnMissionFinished, &UIMissionItem::OnMissionFinished);
  Listen(MissionBase::OnMissionAction, [this](MissionBase& mission, int) {
    if (MyMission && (Shows(mission) || mission.MyInst->ParentInstID == MyInst->ID)) UpdateProgress();
  });
}

void UIMissionItem::Start() {
  if (!m_is_panel) return;
  UIManager::ClearUIs();
  Common::ShowMask(Object());
  Opened::Add(*this, [this] { OnClickClose(); });
}

void UIMissionItem::Destroyed() {
  if (m_is_panel) Common::CloseMask(Object());
}

// --- filling ---

// Shows the mission as a row of the board, or as a panel of its own if owner_board is null.
void UIMissionItem::Create(UIMissionBoard* owner_board, MissionBase& mission) {
  MyMission = &mission;
  MyInst = mission.MyInst;
  OwnerUIMissionBoard = owner_board;
  m_is_panel = !owner_board;
  Object().SetName("Mission" + std::to_string(MyInst->ProtoID));
  SetText(UILabelRewardTitle, Texts::Get("GetReward"));
  SetText(UILabelName, MyInst->MyName());
  if (MyAvatarItem && mission.MyData()->IsNewbieAce()) ShowGuide();
  UpdateMissionStatus();
}

// Shows a mission that can only be done in a certain period. For a mission of the first seven days
// (is_sevendays_mission), also shows up to three of its tasks.
void UIMissionItem::Create(UIMissionBoard* owner_board, MissionBase& mission, bool is_sevendays_mission) {
  constexpr std::size_t MostTasks = 3;
  Create(owner_board, mission);
  UpdateSevenDayMissionButtonStatus();
  if (!is_sevendays_mission || !MissionManager::Instance) return;

  MissionManager::Missions tasks = MissionManager::Instance->GetMissionsByParent(MyInst->ID);
  tasks.resize(std::min(tasks.size(), MostTasks));
  RowList<UIMissionItemSevenDay>().Rebuild(PrefabSubItem, TaskRoot_SevenDays, tasks,
                                           [owner_board](UIMissionItem& row, const Ref<MissionBase>& task) {
                                             row.Create(owner_board, *task, /*is_sevendays_mission=*/false);
                                           });
  ShowDayAsClaimed();
}

// Shows the figure of the guide, a girl who presents tutorial and story missions, in place of the mission's icon. If
// the template has a tween for it, she walks in.
void UIMissionItem::ShowGuide() {
  constexpr int GuideID = 911;
  m_guide = TemporaryAvatar(AvatarInfo::GenerateTemporary(GuideID));
  MyAvatarItem->Create(nullptr, nullptr, m_guide);
  SetShown(UISpriteIcon, false);
  const auto play = [this](std::string_view clip) {
    if (Avatar* figure = MyAvatarItem->MyAvatar()) figure->PlayAnimation(clip);
  };
  if (!TweenPositionAvatar) return play("Idle");
  if (MyAvatarItem->MyAvatar()) TweenPositionAvatar->Object().Scale = {-1, 1, 1};
  play("Walk");
  TweenPositionAvatar->Restart();
  ListenOnce(TweenPositionAvatar->OnEnd, [play] { play("Idle"); });
}

bool UIMissionItem::Shows(const MissionBase& mission) const {
  return MyInst && MyInst->ProtoID == mission.MyInst->ProtoID;
}

void UIMissionItem::OnMissionFinished(MissionBase& mission) {
  if (!Shows(mission)) return;
  UpdateMissionStatus();
  if (mission.MyType() == MissionType::SevenDays) ShowDayAsClaimed();
}

// --- the state of the mission ---

// Shows the progress, rewards, stars and buttons that fit the present state of the mission.
void UIMissionItem::UpdateMissionStatus() {
  if (!MyMission) return;
  UpdateProgress();  // first, because this call also resets a daily mission if a new day has begun
  const MissionStep step = MyInst->MyStep();
  UpdateRewardList();
  if (UINumsIcon) UINumsIcon->UpdateNums(step == MissionStep::Achieve);
  SetShown(UISpriteAchieved, step == MissionStep::Achieve);
  SetShown(UISpriteFinished, step == MissionStep::Finished);
  SetText(UILabelInfo, GoalText(*MyInst));
  ShowStars(StarList, MyInst->CurStar);
  UpdateButtons();
  if (step == MissionStep::Finished) ShowAsInactive();
  UpdateFinishedLabel();
  m_icon.Show(*MyMission);
}

// A mission is also finished if its period has ended before the goal was reached. This function tells the two cases
// apart.
bool UIMissionItem::IsGoalReached() const { return MyInst->GetFinishCount() >= MyInst->TotalCount(); }

// Shows the progress as "3/10". For the tasks of the first seven days, it is in brackets, and red until the goal is
// reached.
void UIMissionItem::UpdateProgress() {
  const int count = MyInst->GetFinishCount(), total = MyInst->TotalCount();
  SetValue(UISliderProgress, Fraction(count, total));
  SetText(UILabelCount, "{0}/{1}", count, total);
  SetText(UILabelTotalCount, total);
  SetText(UILabelTarget, total);
  if (!UILabelCount || MyMission->MyType() != MissionType::ChildMission) return;
  UILabelCount->SetText("[{0}/{1}]", count, total);
  if (count < total) UILabelCount->SetColor(Palette::Coral);
}

// Shows the rewards for the next star, or for the last one until they are claimed. A finished main mission has none
// left.
void UIMissionItem::UpdateRewardList() {
  const bool is_shown = MyInst->CurStepValue <= MissionStep::Achieve || MyMission->MyType() != MissionType::Main;
  SetShown(RewardRoot, is_shown);
  if (!is_shown) return;
  const int star = MyMission->IsOpen() ? MyInst->CurStar + 1 : MyInst->CurStar;
  ShowRewardChips(m_reward_chips, PrefabRewardItem, RewardRoot, MyInst->GetCurRewards(star).value_or(ProductStacks()));
}

// Shows the buttons that fit the state of the mission. For a tutorial mission, the guide hand points at the button that
// the player should tap next.
void UIMissionItem::UpdateButtons() {
  constexpr float PointerDelay = 0.4f;
  const bool is_open = MyMission->IsOpen(), is_achieved = MyInst->MyStep() == MissionStep::Achieve;
  SetShown(UIBtnGo, is_open && MyMission->ShowsWay());
  SetShown(UIBtnConfirm, is_achieved);
  SetShown(IconCanNotGetReward, is_open);
  // Templates with this icon also show the claim button, disabled, when the mission is finished.
  if (IconCanNotGetReward && MyInst->MyStep() == MissionStep::Finished) UpdateConfirmBtnStatus();

  const std::optional<ProductStack> skip_price = MyInst->GetSkipPrice();
  SetShown(UIBtnSkip, is_open && skip_price);
  SetShown(UIPriceItemSkip, skip_price.has_value());
  if (UIPriceItemSkip && skip_price) UIPriceItemSkip->Create(*skip_price);

  Button* next_button = nullptr;
  if (is_open) next_button = UIBtnGo.Get();
  if (is_achieved) next_button = UIBtnConfirm.Get();
  if (next_button && MyMission->MyType() == MissionType::Newbie && !MyMission->NoIndicator) {
    Common::ShowUIPointerDelay(next_button, PointerDelay, {.Mask = MyMission->FullMask});
  }
}

// Most missions only show the label "finished" when they are finished. Daily meals (DailyPower) also show it while they
// are not available yet, or no longer, with another text.
void UIMissionItem::UpdateFinishedLabel() {
  if (!UILabelFinished) return;
  const MissionStep step = MyInst->MyStep();
  if (MyMission->MyType() != MissionType::DailyPower) return SetShown(UILabelFinished, step == MissionStep::Finished);

  SetShown(UILabelFinished, step != MissionStep::Achieve);
  const SceneObject& label = UILabelFinished->Object();
  const Ref<Sprite> seal = label.ChildCount() > 0 ? label.Child(0)->Get<Sprite>() : nullptr;
  if (step == MissionStep::None) {
    UILabelFinished->SetText(Texts::Get("AlreadyExpired"));
  } else if (step == MissionStep::WaitToAchieve) {
    UILabelFinished->SetText(Texts::Get("WaitToAchieve"));
    SetSprite(seal, "dengdaikaiqi");
  } else if (step == MissionStep::Finished) {
    UILabelFinished->SetText(ClaimedText);  // the label may still show one of the other texts
    SetSprite(seal, "yiwancheng");
  }
}

// For a finished mission, shows the claim button disabled, with the text "claimed" or "expired".
void UIMissionItem::UpdateConfirmBtnStatus() {
  if (!UIBtnConfirm) return;
  SetShown(UIBtnConfirm, true);
  UIBtnConfirm->SetEnabled(false);
  SetText(UILabelConfirm, IsGoalReached() ? std::string(ClaimedText) : Texts::Get("AlreadyExpired"));
  SetShown(UISpriteFinished, true);
  if (UISpriteFinished) SetShown(UISpriteFinished->Object().Child("icon_dark"), true);
}

// Greys out the row of a mission that is finished, or that cannot be done now.
void UIMissionItem::ShowAsInactive() {
  constexpr Color LightGrey{0.8f, 0.78f, 0.76f};  // dark text stays readable on it
  SetColor(UISpriteBG, LightGrey);
  if (m_current_effect) m_current_effect->Destroy();
  m_current_effect = nullptr;
}

// --- missions with a period ---

// For missions that can only be done in a certain period: shows an effect while the period is running, and greys out
// the row before and after it.
void UIMissionItem::UpdateSevenDayMissionButtonStatus() {
  if (!MyMission) return;
  const bool is_running = MyInst->CheckMissionValid();
  const bool has_begun = MyInst->MyStep() != MissionStep::None;
  if (is_running) {
    if (!m_current_effect) m_current_effect = CurrentEffect.Create(&Object());
    // A day is achieved through its tasks, which have such buttons themselves.
    if (MyMission->MyType() == MissionType::SevenDays) SetShown(UIBtnGo, false);
  } else if (!has_begun) {
    ShowNotOpenYet();
  } else {
    if (MyInst->ParentInstID > 0) UpdateConfirmBtnStatus();  // only for a task that belongs to a day
    SetShown(UIBtnGo, false);
    SetShown(ComingSoon, false);
    ShowAsInactive();
  }
}

// Greys out a mission whose period has not begun, and hides its buttons. A task shows the text "coming soon" if the day
// to which it belongs has begun.
void UIMissionItem::ShowNotOpenYet() {
  ShowAsInactive();
  SetShown(UIBtnGo, false);
  SetShown(UIBtnConfirm, false);
  SetShown(UINumsIcon, false);
  if (MyMission->MyType() == MissionType::SevenDays) {
    SetShown(UISpriteAchieved, true);
    SetSprite(UISpriteAchieved, "dengdaikaiqi");
  }
  if (MissionInst* day = MissionInfo::GetInst(MyInst->ParentInstID)) SetShown(ComingSoon, day->CheckMissionValid());
}

// Marks a mission of the first seven days if the player has claimed its rewards.
void UIMissionItem::ShowDayAsClaimed() {
  const bool is_claimed = MyInst->MyStep() == MissionStep::Finished && IsGoalReached();
  if (is_claimed) UpdateConfirmBtnStatus();
}

// --- buttons ---

void UIMissionItem::OnClick() {
  if (OrderItemTween* wobble = GetBelow<OrderItemTween>()) wobble->PlayTween();
  if (MyInst) OnClickMission(*MyInst);
}

// Lets the guide hand show the way to the goal, and closes the panel that would cover it.
void UIMissionItem::OnClickGo() {
  if (!MyMission || m_is_closing) return;
  MyMission->StartIndicator(/*show_warning=*/false, /*force_indicator=*/true);
  if (OwnerUIMissionBoard) OwnerUIMissionBoard->CloseUI();
  if (UIBtnClose) OnClickClose();
}

void UIMissionItem::OnClickGetReward() {
  if (!MyMission || m_is_closing) return;
  MyMission->GetReward(/*skip=*/false);
  if (UIBtnClose) OnClickClose();
}

// Pays for the goal instead of reaching it.
void UIMissionItem::OnClickSkip() {
  if (!MyMission || m_is_closing) return;
  const std::optional<ProductStack> price = MyInst->GetSkipPrice();
  if (price && !MyMission->MyTribe->ValidStorage(*price)) return UIManager::ShowDiamondNotEnoughDialog();
  MyMission->ChangeMissionStep(MissionStep::Achieve, /*skip=*/true);
}

void UIMissionItem::OnClickGotoPay() { UIManager::ShowStore(ShopType::Treasure, ProductType::Diamond); }

// Lets the panel slide out to the left, if the template has a tween for that.
void UIMissionItem::OnClickClose() {
  if (m_is_closing) return;
  m_is_closing = true;
  if (!TweenPositionSlide) return Object().Destroy();
  TweenPositionSlide->From = {-1000, 0, 0};
  TweenPositionSlide->PlayReverse();
  ListenOnce(TweenPositionSlide->OnEnd, [this] { Object().Destroy(); });
}

// --- UIMissionItemSevenDay ---

void UIMissionItemSevenDay::OnMissionFinished(MissionBase& mission) {
  UIMissionItem::OnMissionFinished(mission);
  UpdateSevenDayMissionButtonStatus();
}

void UIMissionItemSevenDay::OnClickGo() {
  UIMissionItem::OnClickGo();
  UIManager::ClearUIs();
}
