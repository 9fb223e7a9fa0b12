// Missions about the bosses who guard the village. They stand on pedestals, which are buildings.

#include "app/panels/UIManager.h"
#include "data/rows/AvatarRows.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/home/boards/UIBossList.h"
#include "ui/home/buildings/UIBossIdolProduct.h"
#include "ui/home/buildings/UIBuildingPopMenu.h"

// Goal: own a number of pedestals.
class MissionBossIdol : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    // Pedestals that were finished before the mission was created count too. Later ones are added
    // one by one by the listener in Created, which uses the same test.
    CountUpTo(static_cast<int>(std::ranges::count_if(MyTribe->BuildingInstList(), IsFinishedPedestal)));
    UpdateIconByProduct(TargetID());
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (!IsOpen()) return;
    UIManager::ClearUIs();
    if (!TryPointBackToHomeAtOnce()) TryPointBuildingOperation(CommonManager::GodHallProtoID);
  }

 private:
  static bool IsFinishedPedestal(const BuildingInst* building) {
    // A pedestal in the state Upgrade counts as well as an idle one, so starting an upgrade does
    // not take it out of the count made in Create.
    return building && building->MyType() == BuildingType::Boss &&
           (building->MyState() == BuildingInstState::Idle || building->MyState() == BuildingInstState::Upgrade);
  }

  void Created() override {
    VillageMission::Created();
    Listen(Building::OnBuildingFinishBuild, [this](Building& building) {
      if (IsFinishedPedestal(building.MyInst)) DoMissionAction(1);
    });
  }
};

// Goal: place an idol in the village. Idols are pedestals for bosses. The guide hand points at the god hall if the hall
// has an idol in stock.
class MissionPlaceIdol : public VillageMission {
 public:
  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    UIManager::ClearUIs();
    // Without a hall that has products in stock, hall is null and the hand points at nothing,
    // though the other panels have been closed by then.
    Building* hall = First(BuildingsOf(CommonManager::GodHallProtoID), HasIdolToPlace);
    if (hall && !TryPointBackToHome()) Indicate(*hall);
  }

 private:
  static bool HasIdolToPlace(const Building& building) {
    return building.ProtoID == CommonManager::GodHallProtoID && building.MyInst && !building.MyInst->Products().empty();
  }

  void Created() override {
    VillageMission::Created();
    Listen(Building::OnBuildingFinishBuild, [this](Building& building) {
      if (building.MyType == BuildingType::Boss && IsTarget(building.ProtoID)) DoMissionAction(1);
    });
    // Second half of the way to the button: OnBuildingPopOpened sets WaitUIMain when the hall's
    // menu opens, and this listener then accepts the idol panel. Moving on to PointButton keeps it
    // from pointing again if the panel is reopened in that step.
    Listen(UIBossIdolProduct::OnUIBossIdolOpen, [this](UIBossIdolProduct& panel) {
      if (m_cur_step != MStep::WaitUIMain) return;
      m_cur_step = MStep::PointButton;
      PointAt(panel.UIBtnPlace);
    });
  }

  bool OnBuildingPopOpened(UIBuildingPopMenu& menu) override {
    if (m_cur_step != MStep::WaitUIBuildingPop) return false;
    // The step has to change before the player presses the menu's button, because the listener for
    // the idol panel ignores the panel in any step but WaitUIMain.
    m_cur_step = MStep::WaitUIMain;
    if (!menu.OwnerBuilding || !HasIdolToPlace(*menu.OwnerBuilding)) return false;
    PointAtOperation(menu);
    return true;
  }
};

// Goal: place a boss on a pedestal. If TargetID is set, only this boss counts.
class MissionBossSelection : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    const auto holds_target = [this](const BuildingInst* each) { return IsTargetBoss(each->BindFighterInstID); };
    // A boss placed before the mission began counts at once. However many pedestals hold a
    // matching boss, this adds 1 and not their number.
    if (std::ranges::any_of(Pedestals(), holds_target)) DoMissionAction(1);
    UpdateIconByAvatar(TargetID());
  }

  void CheckMissionCanAction() override {
    // True as soon as one pedestal has no boss, which an ID below 1 shows. With IDs 7 and 0 the
    // result is true, with 7 and 9 it is false. A tribe without pedestals also gets false, since
    // any_of finds nothing in an empty list.
    CanAction = std::ranges::any_of(Pedestals(), [](const BuildingInst* each) { return each->BindFighterInstID < 1; });
    VillageMission::CheckMissionCanAction();
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (!IsOpen()) return;
    UIManager::ClearUIs();
    if (TryPointBackToHomeAtOnce()) return;
    const auto is_free = [](const Building& each) { return each.MyInst->BindFighterInstID == 0; };
    if (Building* pedestal = First(BuildingsOfType(BuildingType::Boss), is_free)) Indicate(*pedestal);
  }

 private:
  void Created() override {
    VillageMission::Created();
    Listen(UIBossList::OnUIBossListOpened,
           [this](UIBossList& list, bool opened) { opened ? PointAtBoss(list) : FinishIfWaiting(); });
    // Reports the instance ID of an avatar, not its prototype, so IsTargetBoss has to look the
    // avatar up before it can compare it with the target.
    Listen(BuildingMessages::OnBuildingChangeFighterData, [this](int, int avatar_inst_id) {
      if (IsTargetBoss(avatar_inst_id)) DoMissionAction(1);
    });
  }

  std::vector<BuildingInst*> Pedestals() const {
    return MyTribe->FindBuildingInstsByProtoID(CommonManager::BossIdolProtoID);
  }

  bool IsTargetBoss(int avatar_inst_id) const {
    // Pedestals store instance IDs, while the target is a prototype ID. If no avatar is found for
    // the ID, the answer is false, so an empty pedestal does not count.
    const AvatarInst* avatar = AvatarInfo::GetInst(avatar_inst_id);
    return avatar && avatar->MyType() == AvatarType::Boss && IsTarget(avatar->ProtoID);
  }

  void PointAtBoss(const UIBossList& list) {
    // Cards without data are skipped. The ID in a card's data is compared with the target
    // directly, without the lookup that IsTargetBoss needs for an instance.
    const UIAvatarItem* card =
        list.MyItemList().Find([this](const UIAvatarItem& each) { return each.MyData && IsTarget(each.MyData->ID); });
    if (card && IsGuiding()) PointAt(card->UIBtnMsgClick);
  }

  void DoFinishMission() override {
    // A story mission that is completed while the list of bosses is open does not finish yet. When
    // the list closes, the listener in Created calls FinishIfWaiting. Other types of mission
    // finish at once.
    m_wait_to_finish = MyType() == MissionType::Story && UIManager::Find<UIBossList>();
    if (!m_wait_to_finish) VillageMission::DoFinishMission();
  }
};

COMPONENT(MissionBossIdol)
COMPONENT(MissionPlaceIdol)
COMPONENT(MissionBossSelection)
