/*
 * Guides the player to a building and counts progress when he moves it or looks at it. In both
 * missions UpdateIndicator points at the building, and OnBuildingPopOpened continues in its menu.
 * A move is reported by WorldManager, whereas a look can count as soon as the hand points there,
 * unless IndicateOpButton demands the menu.
 */
#include "app/panels/UIManager.h"
#include "missions/kinds/home/VillageMission.h"
#include "ui/home/buildings/UIBuildingPopMenu.h"
#include "world/WorldManager.h"

// Goal: move a certain building (TargetID), so that it changes places with the building beside it.
class MissionBuildingMove : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    UpdateIconByProduct(TargetID());
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    Building* target = First(BuildingsOf(TargetID()));
    if (!target || TryPointBackToHome()) return;
    UIManager::ClearUIs();
    Indicate(*target);
  }

 private:
  void Created() override {
    VillageMission::Created();
    // Two buildings change places, and the target may be either of them. Moving its neighbour into
    // its place therefore counts as well.
    Listen(WorldManager::OnBuildingMove, [this](Building& building, Building& next_building) {
      if (IsTarget(building.ProtoID) || IsTarget(next_building.ProtoID)) DoMissionAction(1);
    });
  }

  bool OnBuildingPopOpened(UIBuildingPopMenu& menu) override {
    if (m_cur_step != MStep::WaitUIBuildingPop) return false;
    if (!menu.OwnerBuilding || menu.OwnerBuilding->ProtoID != TargetID()) return false;
    m_cur_step = MStep::PointButton;
    PointAt(FindButton("BtnMove"));
    return true;
  }
};

// Goal: look at a certain building (TargetID), once it is unlocked.
class MissionIntroBuilding : public VillageMission {
 public:
  bool CheckValid(bool show_warning) override {
    m_valid = UnlockedTarget() != nullptr;
    return VillageMission::CheckValid(show_warning);
  }

  void UpdateIndicator() override {
    Building* target = IsOpen() ? UnlockedTarget() : nullptr;
    if (target && !TryPointBackToHome()) {
      Indicate(*target);
      // If the menu is not required, pointing at the building already reaches the goal. Otherwise
      // OnBuildingPopOpened counts it later.
      if (!IndicateOpButton) DoMissionAction(1);
    }
    VillageMission::UpdateIndicator();
  }

 private:
  void Created() override {
    VillageMission::Created();
    Listen(Building::OnBuldingChangeState, [this](Building& building, BuildingInstState state) {
      // Lets through just the first change that unlocks the target while m_valid is false; later
      // changes of state, such as an upgrade, stop here.
      if (m_valid || building.ProtoID != TargetID() || state == BuildingInstState::Locked) return;
      m_valid = true;
      // The base version is called because this class's own CheckValid would work out m_valid
      // anew.
      VillageMission::CheckValid(false);
    });
  }

  Building* UnlockedTarget() const {
    return First(BuildingsOf(TargetID()), [](const Building& each) { return !IsIn(each, BuildingInstState::Locked); });
  }

  bool OnBuildingPopOpened(UIBuildingPopMenu& menu) override {
    if (!IsOpen() || !menu.OwnerBuilding || menu.OwnerBuilding->ProtoID != TargetID()) return false;
    if (IndicateOpButton && !menu.UIBtnOperation()) return false;
    if (IndicateOpButton && IsGuiding()) PointAtOperation(menu);
    // Opening the menu is enough: the hand may point at the operation button, but the mission does
    // not wait for the player to press it.
    DoMissionAction(1);
    return true;
  }

  bool IndicateOpButton = false;  // whether the player has to open the building's menu to reach the goal

  FIELDS(MissionIntroBuilding, IndicateOpButton)
};

COMPONENT(MissionBuildingMove)
COMPONENT(MissionIntroBuilding)
