#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/TaskRows.h"
#include "missions/kinds/GuidedMission.h"
#include "missions/kinds/sea/ArenaGuide.h"
#include "model/tribe/TribeInst.h"
#include "ui/battle/arena/UIChallengeBoard.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"

// Goal: fight in the arena. A main mission counts all fights, any other mission only today's.
class MissionPK : public GuidedMission {
  void Created() override {
    GuidedMission::Created();
    Listen(UIChallengeBoard::OnUIChallengeBoardOpened, [this](UIChallengeBoard& board, bool opened) {
      if (opened && ArenaGuide::IsLedBy(*this)) PointAt(ArenaGuide::NextSeat(board));
    });
    Listen(UIChallengeBoard::OnUIChallengeBoardUpdateTargets, [this](UIChallengeBoard& board) {
      if (ArenaGuide::IsLedBy(*this)) PointAt(ArenaGuide::WeakestOpponent(board));
    });
  }

  int Reached() const override {
    return MyType() == MissionType::Main ? MyTribe->PKRankCountTotal : MyTribe->GetPKRankCountToday();
  }

  void CheckMissionCanAction() override {
    CanAction = Arena() && MyTribe->Grade >= Arena()->HomeGrade;
    GuidedMission::CheckMissionCanAction();
  }

  // On the sea map, points at the place of the arena. In the village, points at the building that opens the arena's
  // board.
  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    if (!IsOpen()) return;
    m_cur_step = MStep::WaitUIMain;
    UIManager::ClearUIs();
    if (!IsOnMap() || !UITaskBoard::Instance) return TryPointBuildingOperation(BuildingType(BuildingType::Flag));
    UITaskItem* item = Arena() ? TaskBoard().FindTaskItem(Arena()->ID) : nullptr;
    if (!item || !item->MyIcon) return;
    PointAt(item->MyIcon->UIBtnClick, 0.1f);
    TaskBoard().MoveCameraToTask(CameraMove::Glide, item);
  }

  static const TaskData* Arena() {
    const auto& rows = DataBank().GetTasksByType(TaskType::PKRank, true);
    return rows.empty() ? nullptr : rows.front();
  }
};

COMPONENT(MissionPK)
