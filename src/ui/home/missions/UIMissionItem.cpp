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
constexpr std::string_view SealNotOpenYet = "dengdaikaiqi", SealFinished = "yiwancheng";  // names of pictures

// The description of some missions contains the name of a task or a product. Returns the table row of this task or
// product, or null.
const ObjectData* TargetNamedInText(const MissionInst& inst) {
  const TaskData* task = DataBank().TaskDB.Find(inst.TargetID);
  switch (inst.MyData()->MyType()) {
    case MissionType::PortEvent:
    case MissionType::ChildTask:
    case MissionType::LevelTask:
    case MissionType::Task:
    case MissionType::Explorer:
      return task;
    case MissionType::Boat:  // the text names the place from which the boat sails
      return task && task->ParentID > 0 ? DataBank().TaskDB.Find(task->ParentID) : nullptr;
    default:  // null if the target is no product
      return DataBank().GetProductData(inst.TargetID);
  }
}

std::string GoalText(const MissionInst& inst) {
  const MissionData& row = *inst.MyData();
  if (!row.IsDynamicTargetNewbie()) return FormatText(row.Info, inst.TotalCount());
  const ObjectData* target = TargetNamedInText(inst);
  return target ? FormatText(row.Info, inst.TotalCount(), target->Name) : row.Info;
}

}  // namespace

void UIManager::ShowUIAceMissionContent(MissionBase& mission) { Replace<UIMissionItem>(nullptr, mission); }

// Updates the item when its mission makes progress. Progress in a sub-mission counts, too.
void UIMissionItem::Created() {
  m_icon.SetSprite(UISpriteIcon);
  if (TweenPositionAvatar) TweenPositionAvatar->Stop();  // ShowGuide starts it
  Listen(MissionBase::OnMissionAchieved, [this](MissionBase& mission) {
    if (Shows(mission)) UpdateMissionStatus();
  });
  Listen(MissionBase::OnMissionFinished, &UIMissionItem::OnMissionFinished);
  Listen(MissionBase::OnMissionAction, [this](MissionBase& mission, int) {
    const bool is_sub_mission = MyInst && mission.MyInst->ParentInstID == MyInst->ID;
    // MissionManager may have removed the mission while this item was shown. Then MyMission is null.
    if (MyMission && (Shows(mission) || is_sub_mission)) UpdateProgress();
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

// Shows the mission as a part of the board, or as a panel of its own if owner_board is null.
void UIMissionItem::Create(UIMissionBoard* owner_board, MissionBase& mission) {
  MyMission = &mission;
  MyInst = mission.MyInst;
  OwnerUIMissionBoard = owner_board;
  m_is_panel = !owner_board;
  Object().SetName("Mission" + std::to_string(MyInst->ProtoID));
  SetText(UILabelRewardTitle, Texts::Get("GetReward"));
  SetText(UILabelName, MyInst->MyName());
  const bool has_guide = mission.MyData()->IsNewbieAce();
  if (MyAvatarItem && has_guide) ShowGuide();
  UpdateMissionStatus();
}

void UIMissionItem::Create(UIMissionBoard* owner_board, MissionBase& mission, bool is_sevendays_mission) {
  Create(owner_board, mission);
  UpdateSevenDayMissionButtonStatus();
  if (!is_sevendays_mission || !MissionManager::Instance) return;
  ShowTasksOfDay();
  ShowDayAsClaimed();
}

// Lists up to three tasks of this mission. Each task is a mission itself.
void UIMissionItem::ShowTasksOfDay() {
  constexpr std::size_t MostTasks = 3;
  MissionManager::Missions tasks = MissionManager::Instance->GetMissionsByParent(MyInst->ID);
  tasks.resize(std::min(tasks.size(), MostTasks));
  const auto fill_row = [this](UIMissionItem& row, const Ref<MissionBase>& task) {
    row.Create(OwnerUIMissionBoard.Get(), *task, /*is_sevendays_mission=*/false);
  };
  RowList<UIMissionItemSevenDay> rows;  // the rows outlive this list, as children of TaskRoot_SevenDays
  rows.Rebuild(PrefabSubItem, TaskRoot_SevenDays, tasks, fill_row);
}

// Shows the figure of the guide, a girl, in place of the mission's icon. If the template has a TweenPositionAvatar, she
// walks in, and then stands still.
void UIMissionItem::ShowGuide() {
  constexpr int GuideID = 911;
  m_guide = TemporaryAvatar(AvatarInfo::GenerateTemporary(GuideID));
  MyAvatarItem->Create(/*owner=*/nullptr, /*owner_ui=*/nullptr, m_guide);
  SetShown(UISpriteIcon, false);
  const auto play = [this](std::string_view clip) {
    if (Avatar* figure = MyAvatarItem->MyAvatar()) figure->PlayAnimation(clip);
  };
  if (!TweenPositionAvatar) return play("Idle");
  if (MyAvatarItem->MyAvatar()) TweenPositionAvatar->Object().Scale = {-1, 1, 1};  // looks where she walks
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
  // Achieve: the reward can be claimed. Finished: it was claimed, or the time for the mission is over.
  if (UINumsIcon) UINumsIcon->UpdateNums(step == MissionStep::Achieve);  // shows or hides the badge
  SetShown(UISpriteAchieved, step == MissionStep::Achieve);
  SetShown(UISpriteFinished, step == MissionStep::Finished);
  SetText(UILabelInfo, GoalText(*MyInst));
  ShowStars(StarList, MyInst->CurStar);
  UpdateButtons();
  if (step == MissionStep::Finished) ShowAsInactive();
  UpdateFinishedLabel();
  m_icon.Show(*MyMission);
}

// A finished mission may have missed its goal: missions also finish when their period ends.
bool UIMissionItem::IsGoalReached() const { return MyInst->GetFinishCount() >= MyInst->TotalCount(); }

// Shows the progress as "3/10". For the tasks of the first seven days, it is in brackets, and red if the goal is not
// reached yet.
void UIMissionItem::UpdateProgress() {
  const int count = MyInst->GetFinishCount(), total = MyInst->TotalCount();
  SetValue(UISliderProgress, Fraction(count, total));
  SetText(UILabelCount, "{0}/{1}", count, total);
  SetText(UILabelTotalCount, total);
  SetText(UILabelTarget, total);
  if (!UILabelCount) return;
  const bool is_task_of_first_seven_days = MyMission->MyType() == MissionType::ChildMission;
  if (!is_task_of_first_seven_days) return;
  UILabelCount->SetText("[{0}/{1}]", count, total);
  if (count < total) UILabelCount->SetColor(Palette::Coral);
}

// While the mission is open, shows the rewards for the next star. Otherwise shows those for the star that was won last.
// A finished main mission shows no rewards.
void UIMissionItem::UpdateRewardList() {
  const bool is_shown = MyInst->CurStepValue <= MissionStep::Achieve || MyMission->MyType() != MissionType::Main;
  SetShown(RewardRoot, is_shown);
  if (!is_shown) return;
  const int star = MyMission->IsOpen() ? MyInst->CurStar + 1 : MyInst->CurStar;
  ShowRewardChips(m_reward_chips, PrefabRewardItem, RewardRoot, MyInst->GetCurRewards(star).value_or(ProductStacks()));
}

// Shows the buttons that fit the state of the mission: one that shows the way to the goal, or later one that claims the
// reward.
void UIMissionItem::UpdateButtons() {
  const MissionStep step = MyInst->MyStep();
  SetShown(UIBtnGo, MyMission->IsOpen() && MyMission->ShowsWay());
  SetShown(UIBtnConfirm, step == MissionStep::Achieve);
  SetShown(IconCanNotGetReward, MyMission->IsOpen());
  if (IconCanNotGetReward && step == MissionStep::Finished) UpdateConfirmBtnStatus();
  UpdateSkipButton();
  const bool is_guided_tutorial = MyMission->MyType() == MissionType::Newbie && !MyMission->NoIndicator;
  if (is_guided_tutorial) PointAtNextButton();
}

// Some missions can be skipped for a price.
void UIMissionItem::UpdateSkipButton() {
  const std::optional<ProductStack> price = MyInst->GetSkipPrice();
  SetShown(UIBtnSkip, MyMission->IsOpen() && price);
  SetShown(UIPriceItemSkip, price.has_value());
  if (UIPriceItemSkip && price) UIPriceItemSkip->Create(*price);
}

// Lets the guide hand point at the button that the player of a tutorial mission should tap next.
void UIMissionItem::PointAtNextButton() {
  constexpr float Delay = 0.4f;
  Button* next_button = nullptr;
  if (MyMission->IsOpen()) next_button = UIBtnGo.Get();
  if (MyInst->MyStep() == MissionStep::Achieve) next_button = UIBtnConfirm.Get();
  if (next_button) Common::ShowUIPointerDelay(next_button, Delay, {.Mask = MyMission->FullMask});
}

void UIMissionItem::UpdateFinishedLabel() {
  if (!UILabelFinished) return;
  if (MyMission->MyType() == MissionType::DailyPower) return ShowStateOfMeal();
  SetShown(UILabelFinished, MyInst->MyStep() == MissionStep::Finished);
}

// Missions of type DailyPower are daily meals. If the player cannot have the meal now, a label says why.
void UIMissionItem::ShowStateOfMeal() {
  const MissionStep step = MyInst->MyStep();
  const SceneObject& label = UILabelFinished->Object();
  const Ref<Sprite> seal = label.ChildCount() > 0 ? label.Child(0)->Get<Sprite>() : nullptr;
  const bool is_too_late = step == MissionStep::None, is_too_early = step == MissionStep::WaitToAchieve;
  const bool is_ready = step == MissionStep::Achieve, is_claimed = step == MissionStep::Finished;
  SetShown(UILabelFinished, !is_ready);
  if (is_too_late) {
    UILabelFinished->SetText(Texts::Get("AlreadyExpired"));
  } else if (is_too_early) {
    UILabelFinished->SetText(Texts::Get("WaitToAchieve"));
    SetSprite(seal, SealNotOpenYet);
  } else if (is_claimed) {
    UILabelFinished->SetText(ClaimedText);
    SetSprite(seal, SealFinished);
  }
}

// Disables the claim button of a finished mission, and labels it "claimed" or, if the goal was not reached, "expired".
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

// Greys out the mission if the player can neither work on it now nor claim its reward.
void UIMissionItem::UpdateSevenDayMissionButtonStatus() {
  if (!MyMission) return;
  const bool has_tasks = MyMission->MyType() == MissionType::SevenDays;
  const bool is_task = MyInst->ParentInstID > 0;
  const bool is_available = MyInst->CheckMissionValid();
  const bool is_untouched = MyInst->MyStep() == MissionStep::None;
  if (is_available) {
    if (!m_current_effect) m_current_effect = CurrentEffect.Create(&Object());
    if (has_tasks) SetShown(UIBtnGo, false);  // each of the tasks has such a button instead
  } else if (is_untouched) {
    ShowNotOpenYet();
  } else {
    // The mission is over: the player has claimed its reward, or its period has ended.
    if (is_task) UpdateConfirmBtnStatus();  // the disabled claim button now says "claimed" or "expired"
    SetShown(UIBtnGo, false);
    SetShown(ComingSoon, false);
    ShowAsInactive();
  }
}

// Greys out a mission that the player cannot begin now, and hides its buttons.
void UIMissionItem::ShowNotOpenYet() {
  ShowAsInactive();
  SetShown(UIBtnGo, false);
  SetShown(UIBtnConfirm, false);
  SetShown(UINumsIcon, false);
  if (MyMission->MyType() == MissionType::SevenDays) {
    // This sprite otherwise marks a mission whose goal is reached. Here, its picture means "not open yet".
    SetShown(UISpriteAchieved, true);
    SetSprite(UISpriteAchieved, SealNotOpenYet);
  }
  MissionInst* parent = MissionInfo::GetInst(MyInst->ParentInstID);
  if (parent) SetShown(ComingSoon, parent->CheckMissionValid());
}

// After the player has claimed the rewards for a day, the claim button stays visible, but is disabled.
void UIMissionItem::ShowDayAsClaimed() {
  const bool is_claimed = MyInst->MyStep() == MissionStep::Finished && IsGoalReached();
  if (is_claimed) UpdateConfirmBtnStatus();
}

// --- buttons ---

void UIMissionItem::OnClick() {
  if (OrderItemTween* wobble = GetBelow<OrderItemTween>()) wobble->PlayTween();
  if (MyInst) OnClickMission(*MyInst);
}

// Lets the guide hand show the way to the mission's goal, and closes the panel that shows the mission.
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

// Pays to skip the mission, which then counts as achieved.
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
