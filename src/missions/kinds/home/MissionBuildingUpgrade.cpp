#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "ui/home/buildings/UIBuildingInfo.h"
#include "ui/home/buildings/UIBuildingPopMenu.h"
#include "world/WorldManager.h"

// Goal: upgrade a certain building (TargetID) until its grade reaches the mission's TotalCount. A daily mission counts
// the upgrades instead.
class MissionBuildingUpgrade : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    if (IsOpen() && !OnlyStartUpgrade && IsLastUpgradeRunning()) OnMissionAction(*this, 1);
    UpdateIconByProduct(TargetID());
  }

  int Reached() const override {
    int highest = 0;
    if (MyType() == MissionType::Daily) return highest;
    for (const BuildingInst* each : MyTribe->FindBuildingInstsByProtoID(TargetID())) {
      highest = std::max(highest, each->Grade + (OnlyStartUpgrade && each->IsUpgrading ? 1 : 0));
    }
    return highest;
  }

  // Sets CanAction if the next upgrade can start now: the tribe has the grade and the goods for it, and the building is
  // not being upgraded.
  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = IsProcessing = false;
    for (const BuildingInst* each : MyTribe->FindBuildingInstsByProtoID(TargetID())) {
      if (!IsBelowGoal(*each)) continue;
      IsProcessing = each->IsUpgrading;
      const BuildingGradeGrowthData* next = each->NextGradeGrowthData();
      CanAction = !IsProcessing && each->MyState() == BuildingInstState::Idle && next &&
                  MyTribe->Grade >= next->HomeGrade && MyTribe->ValidStorage(next->NeedResources());
      break;
    }
    VillageMission::CheckMissionCanAction();
  }

  // Guides the player to the building that he has to upgrade.
  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (TryPointBackToHome()) return;
    if (!m_target_building || TargetID() == 0) m_target_building = FindTarget();
    if (!m_target_building) return;
    if (IsIn(*m_target_building, BuildingInstState::Idle)) {
      UIManager::ClearUIs();
      Indicate(*m_target_building);
    } else if (IsIn(*m_target_building, BuildingInstState::Upgrade) && !OnlyStartUpgrade) {
      // This call makes the guide hand point at the button that skips the waiting time.
      if (TrySkip) return OnBuildingStartUpgradeData(m_target_building->MyInst, /*success=*/true);
      LookAtTarget();
      Warn("IsUpgrading");
    }
  }

 private:
  void Created() override {
    VillageMission::Created();
    RecheckOnStock();
    Listen(BuildingMessages::OnBuildingStartUpgradeData, &MissionBuildingUpgrade::OnBuildingStartUpgradeData);
    Listen(BuildingInfo::OnBuildingUpgrade, &MissionBuildingUpgrade::OnBuildingUpgrade);
    Listen(UIBuildingInfo::OnBuildingInfoOpened, &MissionBuildingUpgrade::OnBuildingInfoOpened);
    Listen(TribeInst::OnTribeInstUpgrade, [this](TribeInst& tribe) {
      if (&tribe == MyTribe && !CanAction) CheckMissionCanAction();
    });
  }

  // --- counting ---

  bool IsBelowGoal(const BuildingInst& building) const { return building.Grade < MyInst->TotalCount(); }

  // Counts an upgrade to `grade`. The progress is the number of upgrades in a daily mission, otherwise the highest
  // grade.
  void CountGrade(int grade) {
    const int grades_gained = std::max(SubtractSaturating(grade, MyInst->GetFinishCount()), 0);
    DoMissionAction(MyType() == MissionType::Daily ? 1 : grades_gained);
  }

  bool IsLastUpgradeRunning() const {
    return std::ranges::any_of(MyTribe->FindBuildingInstsByProtoID(TargetID()), [this](const BuildingInst* each) {
      return each->IsUpgrading && each->Grade + 1 == MyInst->TotalCount();
    });
  }

  void OnBuildingUpgrade(BuildingInst& building) {
    if (building.TribeInstID != MyTribe->ID || !IsTarget(building.ProtoID)) return;
    CountGrade(building.Grade);
    CheckMissionCanAction();
  }

  // An upgrade has started. If OnlyStartUpgrade is set, this already counts as progress.
  void OnBuildingStartUpgradeData(BuildingInst* building, bool success) {
    if (!success || !building || building->TribeInstID != MyTribe->ID || building->ProtoID != TargetID()) return;
    if (OnlyStartUpgrade) {
      // The building keeps its old grade until the upgrade is finished.
      CountGrade(building->Grade + (building->IsUpgrading ? 1 : 0));
    } else {
      OnMissionAction(*this, 1);
      if (TrySkip) PointAtSkip(building->ID);
    }
    CheckMissionCanAction();
  }

  // --- the guidance ---

  // The building at which the guide hand points. If the mission accepts any building, prefers one whose upgrade the
  // tribe can pay for.
  Building* FindTarget() const {
    if (TargetID() > 0) {
      return First(BuildingsOf(TargetID()), [this](const Building& each) { return IsBelowGoal(*each.MyInst); });
    }
    Buildings idle = AllBuildings();
    std::erase_if(idle, [](const Building* each) {
      return !IsIn(*each, BuildingInstState::Idle) || !each->MyInst->NextGradeGrowthData();
    });
    Building* affordable = First(idle, [](const Building& each) { return each.CanUpgradeNow(); });
    return affordable ? affordable : First(idle);
  }

  void LookAtTarget() {
    if (m_target_building)
      WorldManager::Instance->MoveCameraToTarget(*m_target_building, /*delta_x=*/0, /*time=*/1, /*check_bound=*/true);
  }

  // Points at the button that finishes the upgrade at once.
  void PointAtSkip(int building_inst_id) {
    WaitToAchieve();
    UIManager::ClearUIs();
    LookAtTarget();
    After(0.3f, [this, building_inst_id] { PointAtFinishNow(building_inst_id, 0); });
  }

  bool IsAboutTarget(const UIBuilding& panel) const {
    return m_target_building && panel.OwnerBuilding.Get() == m_target_building.Get();
  }
  bool IsToBeFinishedNow() const { return TrySkip && IsIn(*m_target_building, BuildingInstState::Upgrade); }

  bool OnBuildingPopOpened(UIBuildingPopMenu& menu) override {
    // The step is already PointButton if the player opens the building's menu a second time.
    const bool is_expected = m_cur_step == MStep::WaitUIBuildingPop || m_cur_step == MStep::PointButton;
    if (!is_expected || !IsAboutTarget(menu)) return false;
    if (!IsIn(*m_target_building, BuildingInstState::Idle) && !IsToBeFinishedNow()) return false;
    m_cur_step = MStep::PointButton;
    PointAt(FindButton("BtnUpgrade"));
    return true;
  }

  void OnBuildingInfoOpened(UIBuildingInfo& panel) {
    if (m_cur_step != MStep::PointButton || !IsAboutTarget(panel)) return;
    if (IsToBeFinishedNow() || (IsIn(*m_target_building, BuildingInstState::Idle) && !NoIndicator)) {
      PointAt(panel.UIBtnUpgrade, 0.4f);
    }
  }

  bool OnlyStartUpgrade = false;  // if true, an upgrade counts as soon as it starts; if false, when it is finished
  Ref<Building> m_target_building;

  FIELDS(MissionBuildingUpgrade, OnlyStartUpgrade)
};

COMPONENT(MissionBuildingUpgrade)
