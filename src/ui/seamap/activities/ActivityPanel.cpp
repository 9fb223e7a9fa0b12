/*
 * Asks the server to let the player join an activity, and begins the battle once it agrees. Join
 * remembers the activity, and OnAnswerToJoin matches the answer to it by ID. JoinHunt checks the
 * remaining time and the power before it calls Join. HuntedBoss builds the avatar of a boss from
 * the activity's task.
 */
#include "ui/seamap/activities/ActivityPanel.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/Looks.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"

void ActivityPanel::Created() {
  MapPanel::Created();
  Listen(ActivityMessages::OnCreateNewPlayerData, &ActivityPanel::OnAnswerToJoin);
}

// Called when the server has answered the request that Join has sent. Begins the battle, or shows a warning if the
// player cannot join. In that case, `player` is null.
void ActivityPanel::OnAnswerToJoin(int activity_inst_id, PlayerInst* player) {
  const bool is_expected = m_activity_to_join && m_activity_to_join->ID == activity_inst_id;
  // Answers about another activity, or that come when no join is remembered, are ignored.
  if (!is_expected) return;
  // The copy keeps the activity for the battle, because the member is cleared before either
  // outcome.
  const RecordPtr<ActivityInst> activity = m_activity_to_join;
  m_activity_to_join = nullptr;
  if (!player) {
    Warn("CantCreatePlayer");
    return OnJoinRefused();
  }
  CloseUI();
  TaskBoard().OnBeginActivityBattle(*activity, *player);
}

void ActivityPanel::Join(ActivityInst& activity) {
  if (m_joining) return;
  m_activity_to_join = &activity;
  m_joining = ActivityMessages::SubmitCreateNewPlayer(activity.ID);
}

void ActivityPanel::JoinHunt(ActivityInst& activity) {
  const TaskData* task = SeaMap::TaskRow(activity.TargetTaskID);
  if (activity.RemainTime() <= 0) {
    CommonNetwork::BeginWarning("活动已过期");
  } else if (!task || SeaMap::HasPowerFor(*task)) {
    // Also reached without a task row, where no power check is possible.
    Join(activity);
  }
}

HuntedBoss::HuntedBoss(const ActivityInst& activity) : Task(SeaMap::TaskRow(activity.TargetTaskID)) {
  const TribeData* tribe = Task ? Task->MyTribeData() : nullptr;
  if (!tribe) return;
  m_avatar = TemporaryAvatar(AvatarInfo::GenerateTemporary(tribe->MasterID, std::max(activity.TargetGrade, 1)));
}
