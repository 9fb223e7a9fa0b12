#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/missions/PlayerInst.h"
#include "model/missions/TemplateInst.h"
#include "model/tasks/ActionInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/records/RecordEvents.h"
#include "net/protocol/records/RecordWire.h"

namespace {

template <class Wire, class Record>
void TransferResources(Wire& wire, Record& record) {
  wire(record.ResourceID1, record.ResourceNum1, record.ResourceID2, record.ResourceNum2, record.ResourceID3,
       record.ResourceNum3, record.ResourceID4, record.ResourceNum4, record.ResourceID5, record.ResourceNum5);
}

// An explorer's task names its throne where other tasks name their target.
ThroneInst* ThroneOf(const TaskInst& task) {
  ThroneInst* throne = ThroneInfo::GetInst(task.CurEnermyTribeID);
  return throne && throne->ProtoID == task.ProtoID ? throne : nullptr;
}

bool IsBossTaskWithRow(const ActivityInst& activity) {
  return activity.Type == ActivityType::BossTask && DataBank().TaskDB.Find(activity.TargetTaskID);
}

bool IsOfStranger(const ActivityInst& activity) {
  const TribeInst* own = AccountInfo::MyTribe();
  const int owner = activity.TribeInstID;
  return own && owner > 0 && owner != own->ID && !own->IsMyFriend(owner);
}

}  // namespace

template <class Wire>
void Transfer(Wire& wire, CombatInst& combat) {
  TransferHead(wire, combat);
  wire(combat.TargetTribeInstID, combat.StartTimeOA, combat.TotalTime, combat.AttackWin, combat.FinishStars,
       combat.CombatTypeValue, combat.Rewarded, combat.MyTribeName, combat.TargetTribeName, combat.BindID,
       combat.DefenceDiamonds, combat.LastCheckTimeOA, combat.IsFake, combat.AttackRewardIDs, combat.AttackRewardNums,
       combat.TargetRewardIDs, combat.TargetRewardNums);
  wire.Register(combat);
  if constexpr (Wire::IsReading) {
    const int own = AccountInfo::TribeInstID;
    TribeInst* tribe = AccountInfo::MyTribe();
    if (tribe && (combat.TribeInstID == own || combat.TargetTribeInstID == own)) tribe->AddClientCombatInstList(combat);
  }
}
TRANSFERS(CombatInst)

template <class Wire>
void Transfer(Wire& wire, ActionInst& action) {
  TransferHead(wire, action);
  wire(action.CombatInstID, action.ActionTime, action.ActionTypeValue, action.ActionInstID, action.ActionGameID,
       action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY, action.PosZ);
  wire.Register(action);
}
TRANSFERS(ActionInst)

template <class Wire>
void Transfer(Wire& wire, TaskInst& task) {
  TransferHead(wire, task);
  wire(task.FinishStars, task.FinishTimeOA, task.BindTribeInstID, task.BindTribeTimeOA, task.CurEnermyTribeID,
       task.LastUpdateTimeOA, task.LastStartTimeOA, task.FinishCountToday, task.ResetCountToday, task.CurRootSpot,
       task.TotalFinishCount);
  float remaining = -1;  // no timer runs: its last start stays as it is
  if constexpr (!Wire::IsReading) {
    if (task.RemainTime() > 0) remaining = task.RemainTime();
  }
  wire(remaining, task.Point, task.Grade, task.TribeID, task.ResourceRates, task.LastResetTimeOA);
  wire.Perhaps(ThroneOf(task));
  wire.Register(task);
  wire.template ReplaceChildren<BoxInst>(task);
  if constexpr (Wire::IsReading) task.SetRemainTime(remaining);  // how long the task takes may depend on its boxes
  wire.Raise(RecordEvents::OnGetTaskInstData, task);
}
TRANSFERS(TaskInst)

template <class Wire>
void Transfer(Wire& wire, ThroneInst& throne) {
  TransferHead(wire, throne);
  wire(throne.LastUpdateTimeOA, throne.Grade);
  wire.Property(throne, &ThroneInst::TribeName, &ThroneInst::SetTribeName);
  wire.Property(throne, &ThroneInst::MasterSex, &ThroneInst::SetMasterSex);
  wire(throne.LastGatherTimeOA);
  wire.Register(throne);
}
TRANSFERS(ThroneInst)

template <class Wire>
void Transfer(Wire& wire, IslandInst& island) {
  TransferHead(wire, island);
  wire(island.TargetID, island.Position, island.CreateTime0A);
  wire.Property(island, &IslandInst::RemainTime, &IslandInst::SetRemainTime);
  wire.UnlessEmpty(island.ProductIDs);
  wire.UnlessEmpty(island.ProductNums);
  wire(island.Grade, island.ProductID);
  wire.Property(island, &IslandInst::WaitToGatherTime, &IslandInst::SetWaitToGatherTime);
  if (island.Type == IslandType::Tribe && island.TargetID > 0) {
    wire(island.TribeName, island.TribeGrade, island.MasterSex);
  }
  if constexpr (Wire::IsReading) island.LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  wire.Register(island);
}
TRANSFERS(IslandInst)

template <class Wire>
void Transfer(Wire& wire, MissionInst& mission) {
  // Its head is in another order than that of all others.
  TransferRowAndTribe(wire, mission);
  wire(mission.Type, mission.FinishCount, mission.State, mission.CurStepValue, mission.LastUpdateTimeOA,
       mission.CurStar, mission.TargetID, mission.TotalCountProto, mission.ParentInstID);
  TransferResources(wire, mission);
  wire(mission.CreateTimeOA, mission.ExpireTimeOA);
  wire.Register(mission);
  wire.Raise(RecordEvents::OnGetMissionInstData, mission);
}
TRANSFERS(MissionInst)

template <class Wire>
void Transfer(Wire& wire, TemplateInst& pattern) {
  TransferHead(wire, pattern);
  wire(pattern.ParentInstID, pattern.MissionProtoID, pattern.MissionTargetType, pattern.MissionTargetID,
       pattern.MissionTargetCount);
  TransferResources(wire, pattern);
  wire(pattern.StartTimeOA, pattern.FinishTimeOA);
  wire.Register(pattern);
}
TRANSFERS(TemplateInst)

template <class Wire>
void Transfer(Wire& wire, ActivityInst& activity) {
  [[maybe_unused]] const bool is_known = ActivityInfo::GetInst(activity.ID) != nullptr;
  TransferHead(wire, activity);
  wire(activity.StartTimeOA, activity.TargetScore, activity.TotalScore, activity.TargetGrade, activity.PlayerWin,
       activity.FinishTimeOA, activity.CurPlayerInstID);
  wire.Property(activity, &ActivityInst::RemainTime, &ActivityInst::SetRemainTime);
  wire(activity.CurProgress, activity.TargetTaskID, activity.TotalCount);
  wire.Register(activity);

  if constexpr (Wire::IsReading) {
    activity.RankDataList.clear();
    activity.WaitToSyncActions.clear();  // which the ranking has counted
    activity.ForEachChild<PlayerInst>([](PlayerInst& player) {
      if (player.IsLocal) PlayerInfo::RemoveInst(player, true);  // a fan whom the model has called; the server did, too
    });
  }
  wire.template Children<PlayerInst>(activity, [&](PlayerInst& player) {
    activity.RankDataList.push_back({player.TribeInstID, player.PlayerName(), PlayerAction::None, player.Score});
  });
  wire.Each(activity.FinishDataList, [&wire](ActivityInst::SyncData& each) { wire(each.TribeInstID, each.Name); });
  if constexpr (Wire::IsReading) {
    activity.FinishTribeInstIDs.clear();
    for (const auto& each : activity.FinishDataList) activity.FinishTribeInstIDs.push_back(each.TribeInstID);
    // A stranger who is looked up brings his own along, which are none of the player's business unless a server lists
    // them for him.
    if (wire.IsInAnother() && !is_known && IsOfStranger(activity)) {
      ActivityInfo::RemoveInst(activity, true);
      return;
    }
    if (IsBossTaskWithRow(activity)) RecordEvents::OnGetActivityInstBossTaskData(activity);
  }
  wire.Raise(RecordEvents::OnGetActivityInstData, activity);
}
TRANSFERS(ActivityInst)

template <class Wire>
void Transfer(Wire& wire, PlayerInst& player) {
  TransferHead(wire, player);
  wire(player.ActivityInstID);
  wire.Property(player, &PlayerInst::PlayerName, &PlayerInst::SetPlayerName);
  wire(player.Score, player.Rank, player.IsLive, player.RespawnCount, player.LastDeathTimeOA, player.LastLeaveTimeOA,
       player.PlayerWin);
  wire.Register(player);
}
TRANSFERS(PlayerInst)
