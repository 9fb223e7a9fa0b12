// Missions about a boat that sails to an island (TargetID).

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "missions/kinds/MissionTask.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIBoat.h"

class MissionBoatBase : public MissionTask {
 protected:
  void Created() override {
    MissionTask::Created();
    Listen(RecordEvents::OnGetTaskInstData, [this](TaskInst& task) {
      if (task.ProtoID == TargetID()) CheckMissionCanAction();
    });
  }

  void Create(MissionInst& inst) override {
    MissionTask::Create(inst);
    SetIcon("Map", "PortEventBoat0");
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    const TaskInst* route = m_task_data ? TargetTask() : nullptr;
    CanAction = route && route->FinishStars <= 0 && MyTribe->Grade >= m_task_data->HomeGrade;
    GuidedMission::CheckMissionCanAction();
  }

  // Points at the boat that sails to the island. If there is no boat, points at the task before the island.
  void PointTaskItem(UITaskBoard& board, int task_proto_id, bool move_cam) override {
    if (const UIBoat* boat = board.FindBoat(task_proto_id)) {
      board.TryMoveCameraTo(SeaMap::PlaceOf(boat->Object()), CameraMove::Glide);
      return PointAt(boat->UIBtnBoat);
    }
    const TaskData* row = DataBank().TaskDB.Find(task_proto_id);
    if (row && row->ParentID > 0) MissionTask::PointTaskItem(board, row->ParentID, move_cam);
  }
};

// A boat sails to its island in several legs. Goal: finish a number of these legs.
class MissionBoat : public MissionBoatBase {
  void Created() override {
    MissionBoatBase::Created();
    Listen(UIBoat::OnBoatStopGo, [this] {
      if (TargetID() == 0) DoMissionAction(1);
    });
  }

  int Reached() const override {
    const TaskInst* route = TargetTask();
    if (!route || !route->MyData()) return 0;
    const int legs = route->FinishStars > 0 ? std::max(route->MyData()->RootStep, 1) : route->CurRootSpot;
    return std::min(legs, MyInst->TotalCount());
  }
};

// Goal: sail a whole route, up to the island. After each leg but the last, the guide hand points at the boat again.
class MissionBoatForward : public MissionBoatBase {
  void Created() override {
    MissionBoatBase::Created();
    Listen(UIBoat::OnBoatStopGo, [this](UIBoat&, TaskInst& route) {
      if (route.ProtoID != TargetID() || route.FinishStars > 0 || NoIndicator || !IsOpen()) return;
      CheckMissionCanAction();
      GuideIfPossible();
    });
  }

  int Reached() const override { return TargetTask() && TargetTask()->FinishStars > 0 ? 1 : 0; }
};

COMPONENT(MissionBoat)
COMPONENT(MissionBoatForward)
