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

void MissionBase::Create(MissionInst& inst) {
  MyInst = &inst;
  MyTribe = AccountInfo::MyTribe();
  const MissionData& row = *MyData();
  FullMask = row.ValidIndicateType(IndicatorType::FullMask);
  NoIndicator = row.ValidIndicateType(IndicatorType::NoIndicator);
  TrySkip = TrySkip || row.ValidIndicateType(IndicatorType::TrySkip);
  if (IconName.empty()) SetIcon("Mission", row.Icon);
  m_is_told_achieved = false;
  m_reward_claim.ForgetReports();
  m_is_early = !inst.CheckMissionValid();  // which also ends yesterday's achievement of a daily mission
  if (inst.MyStep() == MissionStep::Achieve) {
    DoMissionAchieved();
  } else {
    DoMissionAction(0);
  }
  CatchUp();
}

void MissionBase::Start() {
  if (!MyInst) return;
  CheckMissionCanAction();
  if (!IsOpen() || !CheckValid(false)) return;
  if (MyType() == MissionType::Story) {
    StartIndicator(false, false);
  } else if (MyData()->ValidIndicateType(IndicatorType::AutoDialog) && MyInst->MyStep() == MissionStep::None) {
    // No list points at it while the reward of the step before is shown.
    m_cur_step = MStep::WaitToReward;
    Run(AfterWaiting([this] {
      if (m_cur_step == MStep::WaitToReward) m_cur_step = MStep::None;
      ShowDialog(TrySkip);
    }));
  }
}

void MissionBase::Destroyed() {
  StopListening();
  if (m_is_current_mission) UIHelpIndicator::IsAskedFor = false;
  CloseHelpTips();
  if (m_cur_dialog) m_cur_dialog->FinishDialog();
}

// --- what can be done ---

bool MissionBase::HasItsTimeCome() const { return m_is_early && IsOpen() && MyInst->CheckMissionValid(); }

bool MissionBase::CheckValid(bool) {
  if (m_valid) OnMissionValided(*this);
  return m_valid;
}

void MissionBase::CheckMissionCanAction() {
  if (std::exchange(m_last_can_action, CanAction) == CanAction) return;
  OnTheMissionCanAction(*this);
  OnMissionCanAction(*this);
}

void MissionBase::OnHomeUpgrade(BuildingInst& building) {
  if (building.MyType() == BuildingType::Home && m_valid && !CanAction) CheckMissionCanAction();
}

// --- progress and reward ---

void MissionBase::DoMissionAction(int count) {
  if (!Common::CheckCurrentMyTribe() || !MyInst->CheckMissionValid()) return;
  const bool is_open = IsOpen();  // or else the reward of a star waits, and what is done counts for the next
  if (!is_open && (count <= 0 || !MyInst->HasStarsLeft())) return;
  const auto is_met = [this] { return MyInst->GetFinishCount() >= MyInst->TotalCount(); };
  if (count > 0 || is_met()) {
    MyInst->AddFinishCount(count);
    OnMissionAction(*this, count);
    if (MyType() != MissionType::Battle)
      ReportCount(count, is_open ? RewardClaim::Star::Current : RewardClaim::Star::Next);
  }
  if (is_open && is_met()) DoMissionAchieved();
}

void MissionBase::ReportCount(int count, RewardClaim::Star star) {
  m_reward_claim.Report(MyInst->ID, count, star, [self = Ref(*this)] {
    if (self) self->GetReward(false);
  });
}

void MissionBase::CountUpTo(int total) {
  const int lacking = SubtractSaturating(total, MyInst->GetFinishCount());
  if (lacking > 0) DoMissionAction(lacking);
}

void MissionBase::CatchUp() {
  const bool has_hand = IsOpen() && IsGuiding();
  CountUpTo(Reached());
  if (has_hand && !IsOpen()) Common::CloseUIPointer();  // it may show another way there
}

void MissionBase::DoMissionAchieved() {
  CloseHelpTips();
  m_cur_step = MStep::None;
  m_is_told_achieved = true;
  if (m_is_current_mission) UIHelpIndicator::IsAskedFor = false;
  OnMissionAchieved(*this);
  OnTheMissionAchieved(*this);
  if (TakesOwnReward()) After(FinishDelay(), [this] { GetReward(false); });
}

bool MissionBase::ChangeMissionStep(MissionStep step, bool skip) {
  if (skip && !CanSend()) return false;
  if (!MyInst->ChangeMissionStep(step, skip)) return false;
  if (step == MissionStep::Achieve) DoMissionAchieved();
  if (!TakesOwnReward()) TaskMessages::SubmitMissionChangeSteps(MyInst->ID, step, skip);
  return true;
}

void MissionBase::GetReward(bool skip) {
  if (!TakesOwnReward() && !CanSend()) return;
  if (m_reward_claim.HasToWait()) return m_reward_claim.ClaimAfterReport();
  const std::optional<ProductStacks> rewards = MyInst->GetCurRewards(MyInst->CurStar);
  if (!MyInst->GetReward(skip)) return;
  m_reward_claim.BeginNextStar();
  m_is_told_achieved = MyInst->MyStep() == MissionStep::Achieve;  // the next star may be earned already
  if (!TakesOwnReward()) m_reward_claim.Submit(MyInst->ID, skip, rewards.value_or(ProductStacks()));
  if (IsOpen()) CheckMissionCanAction();  // for the next star
  const MissionData& row = *MyData();
  if (row.NotifyBuilding > 0) BattleManager::OnNotifyBuildingSpawn(row.NotifyBuilding);
  if (MissionManager::Instance && MissionManager::Instance->ShowDialog(*this, row.FinishDialogID)) {
    m_is_dialog_opened = true;
  } else {
    DoFinishMission();
  }
}

void MissionBase::DoFinishMission() {
  if (MyType() == MissionType::Story) {
    TaskMessages::SubmitMissionGetReward(MyInst->ID, false);
  } else {
    ShowPopReward();
  }
  OnMissionFinished(*this);
  OnTheMissionFinish(*this);
}

void MissionBase::ShowPopReward() { m_reward_claim.ShowRewards(); }

// --- dialogs ---

bool MissionBase::ShowDialog(bool auto_indicate) {
  const int dialog_id = MyData()->DialogID;
  if (m_is_dialog_opened || dialog_id <= 0 || MyInst->MyStep() != MissionStep::None || Common::Instance->AutoPilot) {
    return m_is_dialog_opened;
  }
  if (MissionManager::Instance) {
    m_is_dialog_opened = MissionManager::Instance->ShowDialog(*this, dialog_id);
  } else if ((m_cur_dialog = Common::ShowGodDialog(dialog_id))) {
    ListenOnce(m_cur_dialog->OnDialogFinish, [this](UIGodDialog& dialog, int id) { OnFinishDialog(&dialog, id); });
    m_is_dialog_opened = true;
  }
  m_auto_indicate_after_dialog = m_is_dialog_opened && auto_indicate;
  return m_is_dialog_opened;
}

void MissionBase::OnFinishDialog(UIGodDialog*, int) {
  m_cur_dialog = nullptr;
  if (MyInst->MyStep() == MissionStep::Finished) {
    DoFinishMission();
  } else if (MyInst->MyStep() == MissionStep::None) {
    ChangeMissionStep(MissionStep::Dialog, false);
  }
  DoFinishDialog();
  m_is_dialog_opened = false;
  if (!std::exchange(m_auto_indicate_after_dialog, false) || !IsOpen()) return;
  OnMissionStartIndicator(*this);  // one that has begun by itself has not told yet, and another may still guide
  UpdateIndicator();
}

// --- guidance ---

void MissionBase::StartIndicator(bool show_warning, bool force_indicator) {
  if (m_is_dialog_opened && m_auto_indicate_after_dialog) return;
  if (!CheckValid(show_warning) && !force_indicator) return;
  Run(AfterWaiting([this, force_indicator] { BeginGuidance(force_indicator); }));
}

void MissionBase::BeginGuidance(bool force_indicator) {
  if (!force_indicator && IndicateOnlyCanAction && !CanAction) return;
  m_cur_step = MStep::None;
  if (force_indicator || !m_is_current_mission) UIHelpIndicator::IsAskedFor = force_indicator;
  OnMissionStartIndicator(*this);
  TryToShowDialogAndIndicator();
}

void MissionBase::TryToShowDialogAndIndicator() {
  constexpr float Breath = 0.2f;
  Run(AfterWaiting([this] {
    if (!ShowDialog(true)) m_wait_to_indicate = After(Breath, &MissionBase::UpdateIndicator);
  }));
}

Routine MissionBase::AfterWaiting(std::function<void()> then) {
  while (HasToWait()) co_await NextFrame();
  then();
}

void MissionBase::ShowWayAgain() {
  FullMask = false;  // he was led here before, and may have something else to do first
  if (!IsOpen()) {
    m_cur_step = MStep::None;
    OnMissionTryPoint(*this);
  } else if (!NoIndicator && ShowsWay()) {
    StartIndicator(false, false);
  }
}

void MissionBase::OnStartIndicator(MissionBase& mission) {
  m_is_current_mission = &mission == this;
  if (m_is_current_mission) return;
  m_cur_step = MStep::None;
  m_wait_to_indicate.Cancel();
  CloseHelpTips();
}

void MissionBase::OnHomeStateChanged() {
  if (m_cur_step == MStep::WaitUITribeInfo && IsOpen() && Common::CheckCurrentMyTribe() &&
      Common::Instance->CurGameState() == Common::GameState::Home) {
    UpdateIndicator();
  }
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

void MissionBase::ShowUIPointerDelay(Button* target, bool point_left, float delay, const Vec3& offset, bool mask) {
  constexpr float PilotsDelay = 0.3f;
  if (!target) return;
  const bool is_piloted = Common::Instance->AutoPilot;
  Common::ShowUIPointerDelay(target, point_left, delay, offset, mask && !is_piloted);
  if (!is_piloted) return;
  After(delay + PilotsDelay, [button = Ref<Button>(target)] {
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
  if (row) SetIcon("Map", row->Icon.empty() && row->IsChapterChild() ? Common::GetChapterTaskIcon(*row) : row->Icon);
}

void MissionBase::UpdateIconByProduct(int product_id) {
  const ProductData* row = DataBank().ProductDB.Find(product_id);
  if (row && row->MyType() != ProductType::Building) return SetIcon(UIPriceItem::AtlasOf(row->MyType()), row->Icon);
  if (const BuildingData* building = DataBank().BuildingDB.Find(product_id)) SetIcon("Scene", building->Icon);
}
