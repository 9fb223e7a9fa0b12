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
void ReadOrWriteResources(Wire& wire, Record& record) {
  wire.Fields(record.ResourceID1, record.ResourceNum1, record.ResourceID2, record.ResourceNum2, record.ResourceID3,
              record.ResourceNum3, record.ResourceID4, record.ResourceNum4, record.ResourceID5, record.ResourceNum5);
}

// Returns the throne of an explorers' island, or null for other tasks. The throne's id is in CurEnermyTribeID.
ThroneInst* ThroneOf(const TaskInst& task) {
  ThroneInst* throne = ThroneInfo::GetInst(task.CurEnermyTribeID);
  return throne && throne->ProtoID == task.ProtoID ? throne : nullptr;
}

bool IsBossTaskWithKnownTarget(const ActivityInst& activity) {
  return activity.Type == ActivityType::BossTask && DataBank().TaskDB.Find(activity.TargetTaskID);
}

// Whether the activity belongs to a tribe that is neither the player's own nor a friend's.
bool IsOfStranger(const ActivityInst& activity) {
  const TribeInst* own = AccountInfo::MyTribe();
  const int owner = activity.TribeInstID;
  return own && owner > 0 && owner != own->ID && !own->IsMyFriend(owner);
}

// Empties the ranking of an activity before the server's new ranking is read.
void ClearRanking(ActivityInst& activity) {
  activity.RankDataList.clear();
  // Drops the actions that the battle has not shown yet, because the server's new scores already include them.
  activity.WaitToSyncActions.clear();
  activity.ForEachChild<PlayerInst>([](PlayerInst& player) {
    // Removes players that the client has added itself, because the server's new list replaces them.
    if (player.IsLocal) PlayerInfo::RemoveInst(player, /*delete_db=*/true);
  });
}

}  // namespace

// Reads or writes a battle.
template <class Wire>
void ReadOrWrite(Wire& wire, CombatInst& combat) {
  ReadOrWriteCommonFields(wire, combat);
  wire.Fields(combat.TargetTribeInstID, combat.StartTimeOA, combat.TotalTime, combat.AttackWin, combat.FinishStars,
              combat.CombatTypeValue, combat.Rewarded, combat.MyTribeName, combat.TargetTribeName, combat.BindID,
              combat.DefenceDiamonds, combat.LastCheckTimeOA, combat.IsFake, combat.AttackRewardIDs,
              combat.AttackRewardNums, combat.TargetRewardIDs, combat.TargetRewardNums);
  wire.AddToCollectionIfReading(combat);
  if constexpr (Wire::IsReading) {
    const int player_id = AccountInfo::TribeInstID;
    const bool has_player_fought = combat.TribeInstID == player_id || combat.TargetTribeInstID == player_id;
    TribeInst* player = AccountInfo::MyTribe();
    if (player && has_player_fought) player->AddClientCombatInstList(combat);
  }
}
INSTANTIATE_READ_OR_WRITE(CombatInst)

template <class Wire>
void ReadOrWrite(Wire& wire, ActionInst& action) {
  ReadOrWriteCommonFields(wire, action);
  wire.Fields(action.CombatInstID, action.ActionTime, action.ActionTypeValue, action.ActionInstID, action.ActionGameID,
              action.TargetObjcetID, action.TargetGameID, action.PosX, action.PosY, action.PosZ);
  wire.AddToCollectionIfReading(action);
}
INSTANTIATE_READ_OR_WRITE(ActionInst)

// Reads or writes a task with its boxes. A task is a level, or a place on the sea map such as a port.
template <class Wire>
void ReadOrWrite(Wire& wire, TaskInst& task) {
  ReadOrWriteCommonFields(wire, task);
  wire.Fields(task.FinishStars, task.FinishTimeOA, task.BindTribeInstID, task.BindTribeTimeOA, task.CurEnermyTribeID,
              task.LastUpdateTimeOA, task.LastStartTimeOA, task.FinishCountToday, task.ResetCountToday,
              task.CurRootSpot, task.TotalFinishCount);
  float remaining_time = -1;  // -1 means that no timer runs
  if constexpr (!Wire::IsReading) {
    if (task.RemainTime() > 0) remaining_time = task.RemainTime();
  }
  wire.Fields(remaining_time, task.Point, task.Grade, task.TribeID, task.ResourceRates, task.LastResetTimeOA);
  wire.OptionalRecord(ThroneOf(task));  // for an explorers' island
  wire.AddToCollectionIfReading(task);
  wire.template ReplaceChildren<BoxInst>(task);  // when reading, the boxes in the packet replace the old boxes
  // SetRemainTime needs the total time, which may depend on a box. So the boxes must be read first.
  if constexpr (Wire::IsReading) task.SetRemainTime(remaining_time);
  wire.RaiseIfReading(RecordEvents::OnGetTaskInstData, task);
}
INSTANTIATE_READ_OR_WRITE(TaskInst)

// Reads or writes the throne of an explorers' island, and which tribe holds it.
template <class Wire>
void ReadOrWrite(Wire& wire, ThroneInst& throne) {
  ReadOrWriteCommonFields(wire, throne);
  wire.Fields(throne.LastUpdateTimeOA, throne.Grade);
  wire.Property(throne, &ThroneInst::TribeName, &ThroneInst::SetTribeName);
  wire.Property(throne, &ThroneInst::MasterSex, &ThroneInst::SetMasterSex);
  wire.Fields(throne.LastGatherTimeOA);
  wire.AddToCollectionIfReading(throne);
}
INSTANTIATE_READ_OR_WRITE(ThroneInst)

// Reads or writes an island that the tribe has found on a route.
template <class Wire>
void ReadOrWrite(Wire& wire, IslandInst& island) {
  ReadOrWriteCommonFields(wire, island);
  wire.Fields(island.TargetID, island.Position, island.CreateTime0A);
  // Property writes a value that the getter returns, or reads a value and passes it to the setter.
  wire.Property(island, &IslandInst::RemainTime, &IslandInst::SetRemainTime);
  wire.ReplaceUnlessEmpty(island.ProductIDs);  // the reward for a victory, unless IslandTributeDB has one
  wire.ReplaceUnlessEmpty(island.ProductNums);
  wire.Fields(island.Grade, island.ProductID);  // ProductID is what the island pays as tribute
  wire.Property(island, &IslandInst::WaitToGatherTime, &IslandInst::SetWaitToGatherTime);
  const bool is_held_by_other_tribe = island.Type == IslandType::Tribe && island.TargetID > 0;  // TargetID: the holder
  if (is_held_by_other_tribe) {
    wire.Fields(island.TribeName, island.TribeGrade, island.MasterSex);
  }
  if constexpr (Wire::IsReading) island.LastUpdateTimeOA = CommonManager::CurDateTimeOA();
  wire.AddToCollectionIfReading(island);
}
INSTANTIATE_READ_OR_WRITE(IslandInst)

// Reads or writes a mission with its progress and its rewards.
template <class Wire>
void ReadOrWrite(Wire& wire, MissionInst& mission) {
  // ReadOrWriteCommonFields does not fit: it expects the state right after the type.
  ReadOrWriteRowAndTribe(wire, mission);
  wire.Fields(mission.Type, mission.FinishCount, mission.State, mission.CurStepValue, mission.LastUpdateTimeOA,
              mission.CurStar, mission.TargetID, mission.TotalCountProto, mission.ParentInstID);
  ReadOrWriteResources(wire, mission);
  wire.Fields(mission.CreateTimeOA, mission.ExpireTimeOA);
  wire.AddToCollectionIfReading(mission);
  wire.RaiseIfReading(RecordEvents::OnGetMissionInstData, mission);
}
INSTANTIATE_READ_OR_WRITE(MissionInst)

// Reads or writes a template: the server's description of a mission, or of the rewards of an activity.
template <class Wire>
void ReadOrWrite(Wire& wire, TemplateInst& pattern) {
  ReadOrWriteCommonFields(wire, pattern);
  wire.Fields(pattern.ParentInstID, pattern.MissionProtoID, pattern.MissionTargetType, pattern.MissionTargetID,
              pattern.MissionTargetCount);
  ReadOrWriteResources(wire, pattern);
  wire.Fields(pattern.StartTimeOA, pattern.FinishTimeOA);
  wire.AddToCollectionIfReading(pattern);
}
INSTANTIATE_READ_OR_WRITE(TemplateInst)

// Reads or writes an activity, such as a boss that many tribes can fight, with the scores of the tribes that take part.
template <class Wire>
void ReadOrWrite(Wire& wire, ActivityInst& activity) {
  [[maybe_unused]] const bool was_known = ActivityInfo::GetInst(activity.ID) != nullptr;
  ReadOrWriteCommonFields(wire, activity);
  wire.Fields(activity.StartTimeOA, activity.TargetScore, activity.TotalScore, activity.TargetGrade, activity.PlayerWin,
              activity.FinishTimeOA, activity.CurPlayerInstID);
  wire.Property(activity, &ActivityInst::RemainTime, &ActivityInst::SetRemainTime);
  wire.Fields(activity.CurProgress, activity.TargetTaskID, activity.TotalCount);
  wire.AddToCollectionIfReading(activity);

  if constexpr (Wire::IsReading) ClearRanking(activity);
  // Reads or writes all players, and adds those that were read to the ranking.
  wire.template Children<PlayerInst>(activity, [&](PlayerInst& player) {
    activity.RankDataList.push_back({player.TribeInstID, player.PlayerName(), PlayerAction::None, player.Score});
  });
  wire.Structs(activity.FinishDataList,
               [&wire](ActivityInst::SyncData& each) { wire.Fields(each.TribeInstID, each.Name); });
  if constexpr (Wire::IsReading) {
    activity.FinishTribeInstIDs.clear();
    for (const auto& each : activity.FinishDataList) activity.FinishTribeInstIDs.push_back(each.TribeInstID);
    const bool was_sent_with_tribe = wire.IsPartOfAnotherRecord();
    // Otherwise the sea map would also list the hunts of strangers.
    if (was_sent_with_tribe && !was_known && IsOfStranger(activity)) {
      ActivityInfo::RemoveInst(activity, /*delete_db=*/true);
      return;
    }
    if (IsBossTaskWithKnownTarget(activity)) RecordEvents::OnGetActivityInstBossTaskData(activity);
  }
  wire.RaiseIfReading(RecordEvents::OnGetActivityInstData, activity);
}
INSTANTIATE_READ_OR_WRITE(ActivityInst)

// Reads or writes how a tribe takes part in an activity, such as its score and its rank.
template <class Wire>
void ReadOrWrite(Wire& wire, PlayerInst& player) {
  ReadOrWriteCommonFields(wire, player);
  wire.Fields(player.ActivityInstID);
  wire.Property(player, &PlayerInst::PlayerName, &PlayerInst::SetPlayerName);
  wire.Fields(player.Score, player.Rank, player.IsLive, player.RespawnCount, player.LastDeathTimeOA,
              player.LastLeaveTimeOA, player.PlayerWin);
  wire.AddToCollectionIfReading(player);
}
INSTANTIATE_READ_OR_WRITE(PlayerInst)
