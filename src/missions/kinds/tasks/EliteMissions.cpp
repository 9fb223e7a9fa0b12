// Missions whose goal is to win elite levels, or fights in the arena.

#include "data/rows/TaskRows.h"
#include "missions/kinds/MissionTask.h"
#include "missions/kinds/sea/ArenaGuide.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/battle/arena/UIChallengeBoard.h"
#include "ui/battle/arena/UIPKTargetInfo.h"
#include "ui/battle/prepare/UIBattleGroup.h"
#include "ui/seamap/tasks/UIChildTaskBoard.h"

// Goal: win a certain elite task (TargetID) a number of times.
class MissionTaskElite : public MissionTask {
  void Create(MissionInst& inst) override {
    MissionTask::Create(inst);
    if (TaskInst* task = TargetTask()) CountUpTo(task->GetFinishCountToday());
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = TargetTask() && TargetTask()->CheckTaskEventAvalibleNow();
    GuidedMission::CheckMissionCanAction();
  }

  // After a dialog that opened by itself, closes the chapter's board and points at the mission in the list of missions.
  void DoFinishDialog() override {
    MissionTask::DoFinishDialog();
    if (!IsOpen() || !MyData()->ValidIndicateType(IndicatorType::AutoDialog)) return;
    if (m_child_board) m_child_board->CloseUI();
    OnMissionTryPoint(*this);
  }
};
COMPONENT(MissionTaskElite)

// Goal: win a number of fights in the arena. On the arena's board, the guide hand points at the weakest opponent.
class MissionTaskElitePK : public MissionTaskElite {
  void Created() override {
    MissionTaskElite::Created();
    Listen(UIChallengeBoard::OnUIChallengeBoardOpened, [this](UIChallengeBoard& board, bool opened) {
      if (opened) PointOnBoard(board);
    });
    Listen(UIChallengeBoard::OnUIChallengeBoardUpdateTargets, &MissionTaskElitePK::PointOnBoard);
    Listen(UIPKTargetInfo::OnUIPKTargetInfoOpened, [this](UIPKTargetInfo& panel, bool opened) {
      m_pk_targetinfo = opened ? &panel : nullptr;
      PointAtBattle();
    });
    Listen(UIBattleGroup::OnUIBattleGroupOpened, [this](UIBattleGroup&, bool opened) {
      if (!opened) PointAtBattle();
    });
  }

  void PointOnBoard(UIChallengeBoard& board) {
    if (!ArenaGuide::IsLedBy(*this)) return;
    Button* seat = ArenaGuide::NextSeat(board);
    PointAt(seat ? seat : ArenaGuide::WeakestOpponent(board));
  }

  void PointAtBattle() {
    if (m_pk_targetinfo && IsGuiding() && IsOpen()) PointAt(m_pk_targetinfo->UIBtnBattle);
  }

  Ref<UIPKTargetInfo> m_pk_targetinfo;
};
COMPONENT(MissionTaskElitePK)
