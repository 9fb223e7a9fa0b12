// Missions about conquering islands from other tribes. A victory is only counted when the player has returned from the
// battle.

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "missions/kinds/GuidedMission.h"
#include "model/base/CommonManager.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIIslandItem.h"
#include "ui/seamap/routes/UIIslandTribeInfo.h"

// Leads the player to the sea map and, once its board is open, lets the derived mission show where
// to go. UpdateIndicator() arms the guidance by setting m_cur_step to WaitUIMain.
// OnTaskBoardOpened() uses that step up, whether it is called directly for an open board or by the
// event of one that opens later. MissionPVP then follows the player into the panel of the chosen
// island.
class MissionIslandBase : public GuidedMission {
 protected:
  void Created() override {
    GuidedMission::Created();
    Listen(UITaskBoard::OnTaskBoardOpened, &MissionIslandBase::OnTaskBoardOpened);
  }

  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    if (!IsOnMap() || !UITaskBoard::Instance) return TryPoinToTribeButton("BtnMap", /*point_to_left=*/true);
    // Has to come before the call below, which returns at once in any other step.
    m_cur_step = MStep::WaitUIMain;
    OnTaskBoardOpened(TaskBoard());
  }

  virtual void PointOnMap(UITaskBoard& board) = 0;

 private:
  void OnTaskBoardOpened(UITaskBoard& board) {
    if (!IsOpen() || m_cur_step != MStep::WaitUIMain || !IsOnMap()) return;
    // Leaving WaitUIMain keeps a board that opens again from pointing a second time.
    m_cur_step = MStep::PointTask;
    PointOnMap(board);
  }
};

// Goal: own a number of islands at the same time.
class MissionIsland : public MissionIslandBase {
  void Create(MissionInst& inst) override {
    MissionIslandBase::Create(inst);
    SetIcon("Map", "Island2");
  }

  int Reached() const override { return MyTribe->GetMyIslandCount(); }

  void PointOnMap(UITaskBoard&) override {
    CommonNetwork::BeginWarning(Texts::Get("FindIslandToAttack"), Palette::White);
  }
};

// Goal: take islands from other tribes.
class MissionPVP : public MissionIslandBase {
  void Created() override {
    MissionIslandBase::Created();
    Listen(UIIslandTribeInfo::OnIslandTribeOpened, [this](UIIslandTribeInfo& panel, bool opened) {
      if (opened && m_cur_step == MStep::PointTask && IsHeld(panel.MyIslandInst())) PointAt(panel.UIBtnBattle, 0.4f);
    });
  }

  void Create(MissionInst& inst) override {
    MissionIslandBase::Create(inst);
    // Ignores islands taken before the mission's last update, so that none counts twice.
    DoMissionAction(static_cast<int>(std::ranges::count_if(MyTribe->IslandInstList(), [&inst](const IslandInst* each) {
      // With a last update at 500, an island of today created at 510 counts, but one created at
      // 480 does not.
      return each->TargetID == 0 && CommonManager::IsToday(each->CreateTime()) &&
             each->CreateTime0A >= inst.LastUpdateTimeOA;
    })));
    SetIcon("Map", "Island3");
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = std::ranges::any_of(MyTribe->IslandInstList(), IsHeld);
    MissionIslandBase::CheckMissionCanAction();
  }

  // Excludes the TargetID of 0 that Create() counts, so no island is both a goal and a victory.
  static bool IsHeld(const IslandInst* island) { return island && island->TargetID > 0; }

  void PointOnMap(UITaskBoard& board) override {
    // Points at the first match only, and at nothing if no island on the board is held.
    for (const auto& [id, item] : board.CurIslandItems()) {
      if (item && IsHeld(item->MyInst())) return board.PointAtIsland(id);
    }
  }
};

COMPONENT(MissionIsland)
COMPONENT(MissionPVP)
