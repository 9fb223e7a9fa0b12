#include "missions/MissionBase.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/widgets/UIPriceItem.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/EquipRows.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "data/rows/TaskRows.h"
#include "missions/MissionManager.h"
#include "missions/guide/Hints.h"
#include "missions/guide/UIGodDialog.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/account/AccountInfo.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/TaskMessages.h"
#include "scene/GameBehaviour.h"

COMPONENT(MissionBase)

// Creates the mission whose progress is stored in `inst`.
MissionBase* MissionBase::CreateFor(MissionInst& inst, SceneObject& parent) {
  const MissionData* row = inst.MyData();
  if (!row) Log::Write(LogLevel::Error, "Mission " + std::to_string(inst.ProtoID) + " has no row");
  if (!row || row->PrefabName.empty()) return nullptr;
  const SceneObject* prefab = CommonNetwork::LoadResource(ResourceType::Mission, row->PrefabName);
  if (!prefab || !prefab->Get<MissionBase>()) {
    Log::Write(LogLevel::Error, row->PrefabName + " Not Found!!!");
    return nullptr;
  }
  SceneObject* created = CreateFrom(prefab, &parent);
  MissionBase* mission = created ? created->Get<MissionBase>() : nullptr;
  if (mission) mission->Create(inst);
  return mission;
}

void MissionBase::Created() {
  Listen(Common::OnGameStateChanged, &MissionBase::OnHomeStateChanged);
  Listen(OnMissionStartIndicator, &MissionBase::OnStartIndicator);
  Listen(BuildingInfo::OnBuildingUpgrade, &MissionBase::OnHomeUpgrade);
}

// Connects the mission with its record, and checks whether the goal is reached.
void MissionBase::Create(MissionInst& inst) {
  MyInst = &inst;
  MyTribe = AccountInfo::MyTribe();
  const MissionData& row = *MyData();
  FullMask = row.ValidIndicateType(IndicatorType::FullMask);
  NoIndicator = row.ValidIndicateType(IndicatorType::NoIndicator);
  TrySkip = TrySkip || row.ValidIndicateType(IndicatorType::TrySkip);  // the mission's template can set it, too
  if (IconName.empty()) SetIcon("Mission", row.Icon);
  m_is_announced_as_achieved = false;
  m_reward_claim.ForgetReports();
  m_was_unavailable = !inst.CheckMissionValid();  // this call also resets daily missions on a new day
  if (inst.MyStep() == MissionStep::Achieve) {
    DoMissionAchieved();
  } else {
    DoMissionAction(/*count=*/0);  // adds nothing, but achieves the mission if its goal is reached
  }
  CatchUp();  // adds progress that can be read from the tribe's state
}

// Starts the guidance of a story mission, or shows the opening dialog of a mission with the flag AutoDialog.
void MissionBase::Start() {
  if (!MyInst) return;
  CheckMissionCanAction();  // updates CanAction, which BeginGuidance reads
  const bool is_available = IsOpen() && CheckValid(/*show_warning=*/false);
  if (!is_available) return;
  const bool has_auto_dialog = MyData()->ValidIndicateType(IndicatorType::AutoDialog);
  const bool has_begun = MyInst->MyStep() != MissionStep::None;
  if (MyType() == MissionType::Story) {
    GuideIfPossible();
  } else if (has_auto_dialog && !has_begun) {
    OpenDialogAfterWaiting();
  }
}

// Waits as long as HasToWait returns true, and then shows the mission's opening dialog.
void MissionBase::OpenDialogAfterWaiting() {
  m_cur_step = MStep::WaitToReward;  // meanwhile, the mission list does not point at this mission
  Run(AfterWaiting([this] {
    if (m_cur_step == MStep::WaitToReward) m_cur_step = MStep::None;
    ShowDialog(/*guide_afterwards=*/TrySkip);
  }));
}

void MissionBase::Destroyed() {
  StopListening();
  if (m_is_current_mission) UIHelpIndicator::IsAskedFor = false;
  CloseHelpTips();
  if (m_cur_dialog) m_cur_dialog->FinishDialog();
}

// --- whether the player can work on the mission ---

bool MissionBase::HasPeriodBegun() const { return m_was_unavailable && IsOpen() && MyInst->CheckMissionValid(); }

bool MissionBase::CheckValid(bool) {
  if (m_valid) OnMissionValided(*this);
  return m_valid;
}

void MissionBase::CheckMissionCanAction() {
  if (CanAction == m_last_can_action) return;
  m_last_can_action = CanAction;
  OnTheMissionCanAction(*this);
  OnMissionCanAction(*this);
}

// Called when a building was upgraded. A new grade of the home building may have unlocked what the mission needs.
void MissionBase::OnHomeUpgrade(BuildingInst& building) {
  if (building.MyType() == BuildingType::Home && m_valid && !CanAction) CheckMissionCanAction();
}

// --- progress and reward ---

// Adds `count` to the player's progress and checks whether the goal is reached. A count of 0 only checks.
void MissionBase::DoMissionAction(int count) {
  const bool is_on_visit = !Common::CheckCurrentMyTribe();
  if (is_on_visit || !MyInst->CheckMissionValid()) return;
  // A mission can have several stars, each with a reward. While one reward waits to be claimed, progress counts for the
  // next star.
  const bool is_open = IsOpen();  // false while a reward waits to be claimed
  const bool counts_for_next_star = !is_open && count > 0 && MyInst->HasStarsLeft();
  if (!is_open && !counts_for_next_star) return;

  const auto is_goal_reached = [this] { return MyInst->GetFinishCount() >= MyInst->TotalCount(); };
  // If the goal is reached, even a count of 0 matters: AddFinishCount then marks the mission as achieved.
  if (count > 0 || is_goal_reached()) {
    MyInst->AddFinishCount(count);
    OnMissionAction(*this, count);
    const bool is_lesson = MyType() == MissionType::Battle;  // a tutorial in a battle, unknown to the server
    if (!is_lesson) ReportCount(count, is_open ? RewardClaim::Star::Current : RewardClaim::Star::Next);
  }
  if (is_open && is_goal_reached()) DoMissionAchieved();
}

// Reports progress to the server. If the player taps the reward button before the report was sent, the reward is
// claimed after the report.
void MissionBase::ReportCount(int count, RewardClaim::Star star) {
  m_reward_claim.Report(MyInst->ID, count, star, [self = Ref(*this)] {
    if (self) self->GetReward(/*skip=*/false);
  });
}

void MissionBase::CountUpTo(int total) {
  const int missing = SubtractSaturating(total, MyInst->GetFinishCount());
  if (missing > 0) DoMissionAction(missing);
}

void MissionBase::CatchUp() {
  const bool was_guiding = IsOpen() && IsGuiding();
  CountUpTo(Reached());
  // If the player has reached the goal in another way than the guide hand shows, the hand has to disappear.
  if (was_guiding && !IsOpen()) Common::CloseUIPointer();
}

// Ends the guidance, and tells the listeners that the goal is reached.
void MissionBase::DoMissionAchieved() {
  CloseHelpTips();
  m_cur_step = MStep::None;
  m_is_announced_as_achieved = true;
  if (m_is_current_mission) UIHelpIndicator::IsAskedFor = false;
  OnMissionAchieved(*this);
  OnTheMissionAchieved(*this);
  if (ClaimsByItself()) After(FinishDelay(), [this] { GetReward(/*skip=*/false); });
}

bool MissionBase::ChangeMissionStep(MissionStep step, bool skip) {
  if (skip && !CanSend()) return false;
  if (!MyInst->ChangeMissionStep(step, skip)) return false;
  if (step == MissionStep::Achieve) DoMissionAchieved();
  if (!ClaimsByItself()) TaskMessages::SubmitMissionChangeSteps(MyInst->ID, step, skip);
  return true;
}

// Gives the player the reward of the mission or of its current star. In some missions, `skip` lets him pay to get it
// early.
void MissionBase::GetReward(bool skip) {
  const bool is_claimed_by_player = !ClaimsByItself();
  if (is_claimed_by_player && !CanSend()) return;
  // The server has to know the player's progress before the reward is claimed.
  if (m_reward_claim.HasToWait()) return m_reward_claim.ClaimAfterReport();
  const std::optional<ProductStacks> rewards = MyInst->GetCurRewards(MyInst->CurStar);  // GetReward can raise CurStar
  // Gives the player the reward, except for some products, such as coins and experience: the server adds them.
  const bool has_got_reward = MyInst->GetReward(skip);
  if (!has_got_reward) return;

  m_reward_claim.BeginNextStar();
  // If the mission has another star, the player may have reached the goal for this star already.
  m_is_announced_as_achieved = MyInst->MyStep() == MissionStep::Achieve;
  // Tells the server that the player has claimed the reward.
  if (is_claimed_by_player) m_reward_claim.Submit(MyInst->ID, skip, rewards.value_or(ProductStacks()));
  if (IsOpen()) CheckMissionCanAction();  // the mission continues with its next star
  const MissionData& row = *MyData();
  // In battles, some buildings wait for this event before they send out warriors.
  if (row.NotifyBuilding > 0) BattleManager::OnNotifyBuildingSpawn(row.NotifyBuilding);
  const bool has_dialog = MissionManager::Instance && MissionManager::Instance->ShowDialog(*this, row.FinishDialogID);
  if (has_dialog) {
    m_is_dialog_opened = true;
  } else {
    DoFinishMission();
  }
}

void MissionBase::DoFinishMission() {
  if (MyType() == MissionType::Story) {
    TaskMessages::SubmitMissionGetReward(MyInst->ID, /*skip=*/false);
  } else {
    ShowPopReward();
  }
  OnMissionFinished(*this);
  OnTheMissionFinish(*this);
}

void MissionBase::ShowPopReward() { m_reward_claim.ShowRewards(); }

// --- dialogs ---

// Shows the mission's opening dialog, unless the player has seen it before. With `guide_afterwards`, the guide hand
// appears when he has read the dialog.
bool MissionBase::ShowDialog(bool guide_afterwards) {
  if (m_is_dialog_opened) return true;
  const int dialog_id = MyData()->DialogID;
  const bool was_seen = MyInst->MyStep() != MissionStep::None;  // reading the dialog changes the step to Dialog
  if (dialog_id <= 0 || was_seen || Common::Instance->AutoPilot) return false;
  if (MissionManager::Instance) {  // at home, the manager shows one dialog after the other
    m_is_dialog_opened = MissionManager::Instance->ShowDialog(*this, dialog_id);
  } else {  // in a battle, there is no manager
    m_cur_dialog = Common::ShowGodDialog(dialog_id);
    m_is_dialog_opened = static_cast<bool>(m_cur_dialog);
    if (m_cur_dialog)
      ListenOnce(m_cur_dialog->OnDialogFinish, [this](UIGodDialog& dialog, int id) { OnFinishDialog(&dialog, id); });
  }
  m_guides_after_dialog = m_is_dialog_opened && guide_afterwards;  // OnFinishDialog then starts the guidance
  return m_is_dialog_opened;
}

// Continues the mission when the player has read one of its dialogs.
void MissionBase::OnFinishDialog(UIGodDialog*, int) {
  m_cur_dialog = nullptr;
  if (MyInst->MyStep() == MissionStep::Finished) {
    DoFinishMission();
  } else if (MyInst->MyStep() == MissionStep::None) {
    ChangeMissionStep(MissionStep::Dialog, /*skip=*/false);  // marks the opening dialog as seen
  }
  DoFinishDialog();  // notifies the listeners
  m_is_dialog_opened = false;
  const bool guides_now = m_guides_after_dialog && IsOpen();
  m_guides_after_dialog = false;
  if (!guides_now) return;
  OnMissionStartIndicator(*this);  // ends the guidance of other missions
  UpdateIndicator();
}

// --- guidance ---

// Starts the guidance when nothing else needs the player's attention. Does nothing if the player cannot begin the
// mission, unless he has asked for the guidance (force_indicator).
void MissionBase::StartIndicator(bool show_warning, bool force_indicator) {
  if (m_is_dialog_opened && m_guides_after_dialog) return;
  if (!CheckValid(show_warning) && !force_indicator) return;
  Run(AfterWaiting([this, force_indicator] { BeginGuidance(force_indicator); }));
}

void MissionBase::BeginGuidance(bool force_indicator) {
  if (!force_indicator && IndicateOnlyCanAction && !CanAction) return;
  m_cur_step = MStep::None;
  // Does not reset IsAskedFor if this mission was already guiding the player: he may have asked for help then.
  if (force_indicator || !m_is_current_mission) UIHelpIndicator::IsAskedFor = force_indicator;
  OnMissionStartIndicator(*this);
  TryToShowDialogAndIndicator();
}

// Shows the opening dialog. If there is none, or the player has seen it before, the guide hand appears instead.
void MissionBase::TryToShowDialogAndIndicator() {
  constexpr float DelayOfHand = 0.2f;
  Run(AfterWaiting([this] {
    const bool has_dialog = ShowDialog(/*guide_afterwards=*/true);
    if (!has_dialog) m_wait_to_indicate = After(DelayOfHand, &MissionBase::UpdateIndicator);
  }));
}

Routine MissionBase::AfterWaiting(std::function<void()> then) {
  while (HasToWait()) co_await NextFrame();
  then();
}

void MissionBase::GuideAgain() {
  FullMask = false;  // no mask over the other buttons: the player may have to tap one of them first
  if (!IsOpen()) {
    m_cur_step = MStep::None;
    OnMissionTryPoint(*this);
  } else if (!NoIndicator && ShowsWay()) {
    GuideIfPossible();
  }
}

// Ends this mission's guidance when another mission starts to guide.
void MissionBase::OnStartIndicator(MissionBase& guiding) {
  m_is_current_mission = &guiding == this;
  if (m_is_current_mission) return;
  m_cur_step = MStep::None;
  m_wait_to_indicate.Cancel();
  CloseHelpTips();
}

// Continues the guidance when the player has returned to his village from the sea map.
void MissionBase::OnHomeStateChanged() {
  const bool is_home = Common::Instance->CurGameState() == Common::GameState::Home && Common::CheckCurrentMyTribe();
  if (is_home && m_cur_step == MStep::WaitUITribeInfo && IsOpen()) UpdateIndicator();
}

void MissionBase::ShowHelpTips() {
  if (MyType() == MissionType::Story && !m_help_tips) m_help_tips = Common::ShowUIHelpTips(MyInst->MyName(), 0);
}

void MissionBase::CloseHelpTips() {
  if (const Ref<UIHelpTips> tips = std::exchange(m_help_tips, {})) tips->CloseUI();
}

void MissionBase::PointAt(const Ref<Button>& target, float delay, const Vec3& offset) {
  PointAt(target.Get(), delay, offset);
}

// Shows the guide hand at a button after a delay. With `mask`, only this button can be tapped. The developers' setting
// AutoPilot taps the button automatically.
void MissionBase::ShowUIPointerDelay(Button* target, bool point_left, float delay, const Vec3& offset, bool mask) {
  constexpr float DelayOfTap = 0.3f;  // seconds after the hand has appeared
  if (!target) return;
  const bool is_piloted = Common::Instance->AutoPilot;
  Common::ShowUIPointerDelay(target, delay, {.PointLeft = point_left, .Offset = offset, .Mask = mask && !is_piloted});
  if (!is_piloted) return;
  After(delay + DelayOfTap, [button = Ref<Button>(target)] {
    if (!button) return;
    const UIHelpIndicator* hand = Common::CurIndicator();
    if (hand && hand->MyUITarget.Get() == button.Get()) Common::CloseUIPointer();
    button->Click();
  });
}

void MissionBase::ShowIndicator(GameBehaviour& target) {
  Common::ShowIndicator(&target.Object());
  if (Common::Instance->AutoPilot) target.OnClick();
}

Button* MissionBase::FindButton(std::string_view name) {
  const SceneObject* found = SceneObject::Find(name);
  return found ? found->GetBelow<Button>() : nullptr;
}

// --- icons ---

void MissionBase::SetIcon(std::string_view atlas, const std::string& name) {
  if (name.empty()) return;
  IconAtlas = atlas;
  IconName = name;
}

void MissionBase::UpdateIconByAvatar(int proto_id) {
  if (const AvatarData* row = DataBank().AvatarDB.Find(proto_id)) SetIcon("Warrior", row->Icon);
}

void MissionBase::UpdateIconByEquip(int equip_id) {
  if (const EquipData* row = DataBank().EquipDB.Find(equip_id)) SetIcon("Equip", row->Icon);
}

void MissionBase::UpdateIconBySkill(int skill_id) {
  if (const SkillData* row = DataBank().SkillDB.Find(skill_id)) SetIcon("Skill", row->Icon);
}

void MissionBase::UpdateIconByTask(int task_id) {
  const TaskData* row = DataBank().TaskDB.Find(task_id);
  if (!row) return;
  const bool takes_icon_of_chapter = row->Icon.empty() && row->IsChapterChild();
  SetIcon("Map", takes_icon_of_chapter ? Common::GetChapterTaskIcon(*row) : row->Icon);
}

void MissionBase::UpdateIconByProduct(int product_id) {
  const ProductData* product = DataBank().ProductDB.Find(product_id);
  if (product && product->MyType() != ProductType::Building) {
    return SetIcon(UIPriceItem::AtlasOf(product->MyType()), product->Icon);
  }
  // Buildings are also products; the product and the building have the same ID.
  if (const BuildingData* building = DataBank().BuildingDB.Find(product_id)) SetIcon("Scene", building->Icon);
}
