#include "ui/seamap/activities/UITaskActivityInfo.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/UIActRankItem.h"
#include "ui/seamap/activities/UIGroupTaskInfo.h"
#include "ui/seamap/map/SeaMap.h"

COMPONENT(UITaskActivityInfo)

// Shows the activities whose records the client already has. Then requests their present state and the ranking.
void UITaskActivityInfo::Create(TaskInst& task, const ActivityData& row) {
  constexpr float SecondsPerUpdate = 0.25f, SecondsPerRequest = 3;
  m_task_inst = &task;
  m_type = row.MyType();
  ShowRow(row);
  SetShown(MyLastRank, false);
  Listen(RecordEvents::OnGetActivityInstData, &UITaskActivityInfo::OnGetActivityInstData);
  Listen(ActivityMessages::OnGetLastPlayerInstData, &UITaskActivityInfo::OnGetLastPlayerInstData);
  Listen(ActivityMessages::OnFinishActivityData, &UITaskActivityInfo::OnFinishActivityData);
  Listen(Requests::OnRequestFailed, [this] {
    if (!m_refresh_request) m_activity_to_start = nullptr;  // m_refresh_request has failed, so the player cannot join
  });

  for (ActivityInst* each : ActivityInfo::GetActivitiesByType(row.MyType())) ShowActivity(*each);
  ActivityMessages::SubmitGetActivitiesByType(row.MyType(), /*finished=*/false);
  // If no ranking is shown yet, requests the activities that have ended, to show the ranking of the last one.
  if (m_ranked_inst_id == 0) ActivityMessages::SubmitGetActivitiesByType(row.MyType(), /*finished=*/true);
  if (IsWorld()) {
    if (m_ranked_inst_id == 0) ActivityMessages::SubmitGetLastActivityInst(row.MyType(), ActivityState::Finished, 0);
    ActivityMessages::SubmitGetLastPlayerInstByTribe(AccountInfo::TribeInstID, row.MyType());
  }
  UpdateCurActivityStatus();
  Every(SecondsPerUpdate, &UITaskActivityInfo::UpdateCurActivityStatus);
  if (!IsWorld()) Every(SecondsPerRequest, &UITaskActivityInfo::RefreshHunt);
}

// Requests the state of the hunt. Only one tribe at a time can fight the boss of a hunt, and servers don't announce
// when such a fight begins or ends.
void UITaskActivityInfo::RefreshHunt() {
  if (m_activity_inst && m_activity_inst->State == ActivityState::Started && !m_joining)
    ActivityMessages::SubmitGetActivityInst(m_activity_inst->ID);
}

void UITaskActivityInfo::ShowRow(const ActivityData& row) {
  m_activity_data = &row;
  SetText(UILabelName, row.Name);
  SetText(UILabelInfo, row.Info);
}

// --- records ---

// Called when the record of an activity has arrived. If OnClickStart has requested it, lets the player join. Otherwise
// updates the panel.
void UITaskActivityInfo::OnGetActivityInstData(ActivityInst& activity) {
  if (&activity == m_activity_to_start) {
    m_activity_to_start = nullptr;
    return Join(activity);
  }
  if (activity.MyType() != m_type) return;
  const bool is_new_round = &activity != m_activity_inst && activity.State != ActivityState::Finished;
  if (is_new_round && IsWorld()) ActivityMessages::SubmitGetLastPlayerInstByTribe(AccountInfo::TribeInstID, m_type);
  ShowActivity(activity);
  UpdateCurActivityStatus();
}

// Updates the panel from the record of an activity. Shows the ranking of the present hunt, or of the running fight
// against the world boss. If neither is running, shows the ranking of the last one.
void UITaskActivityInfo::ShowActivity(ActivityInst& activity) {
  const bool is_over = activity.State == ActivityState::Finished;
  if (!IsWorld()) {
    m_activity_inst = SeaMap::MostUrgentHunt();
  } else if (!is_over) {
    m_activity_inst = &activity;
  }
  const ActivityInst* current = m_activity_inst;
  if (current && current->MyData()) ShowRow(*current->MyData());  // there may be another boss in each round
  if (current && (!IsWorld() || current->State == ActivityState::Started)) {
    UpdateActivityRankStatus(*current);
  } else if (is_over) {
    UpdateActivityRankStatus(activity);
  }
}

// Shows the tribes with the highest scores.
void UITaskActivityInfo::UpdateActivityRankStatus(const ActivityInst& activity) {
  constexpr std::size_t MaxRows = 3;
  m_ranked_inst_id = activity.ID;
  std::vector<ActivityInst::SyncData> best = activity.RankDataList;
  std::ranges::stable_sort(best, std::greater(), &ActivityInst::SyncData::Value);
  best.resize(std::min(best.size(), MaxRows));
  m_rank_obj_list.Rebuild(PrefabRankItem, RankRoot, best, [&](UIActRankItem& row, const ActivityInst::SyncData& each) {
    row.Create(activity.ProtoID, activity.PlayerWin, static_cast<int>(m_rank_obj_list.size()), each.Name, each.Value);
  });
}

// Shows the player's latest result below the ranking.
void UITaskActivityInfo::OnGetLastPlayerInstData(PlayerInst& player) {
  if (!MyLastRank || player.ProtoID != m_activity_data->ID) return;
  m_last_player = &player;
  SetShown(MyLastRank, true);
  MyLastRank->Create(player.ProtoID, player.PlayerWin, player.Rank, player.PlayerName(), player.Score);
}

// --- texts and buttons that depend on the state ---

// Shows the remaining time, and whether the player can join now.
void UITaskActivityInfo::UpdateCurActivityStatus() {
  const ActivityInst* activity = m_activity_inst;
  // With `set_current`, CanBePlayer checks whether the player can fight now, and not only whether he can join.
  const bool can_play =
      activity && activity->RemainTime() > 0 && activity->CanBePlayer(AccountInfo::TribeInstID, /*set_current=*/true);
  SetShown(UIBtnStart, can_play);
  SetAvailable(UIBtnStart, IsWorld() || SeaMap::MyTribe().GetRemainBossTaskCountToday() > 0);
  SetShown(UILabelCantPlayTips, !can_play);
  SetShown(UILabelTime, activity && (IsWorld() || activity->State == ActivityState::Started ||
                                     activity->State == ActivityState::Achieved));
  if (activity) ShowTime(UILabelTime, SeaMap::ToWholeSeconds(activity->RemainTime()));
  if (activity && activity->MyTribeInst()) SetText(UILabelGrade, activity->MyTribeInst()->Grade);
  IsWorld() ? ShowWorldStatus() : ShowGroupStatus();
}

// Says whether the world boss is there, and how long the player has to wait after a battle before he can fight again.
void UITaskActivityInfo::ShowWorldStatus() {
  const bool is_running = m_activity_inst && m_activity_inst->State == ActivityState::Started;
  SetText(UILabelRankTips, Texts::Get(is_running ? "WorldBossRankNow" : "WorldBossRankOld"));
  const bool has_part_in_ranking = m_last_player && m_last_player->ActivityInstID == m_ranked_inst_id;
  SetText(UILabelMyResult, Texts::Get(has_part_in_ranking ? "Map.MyResult" : "Map.MyLastResult"));
  // While the player visits another tribe, the client cannot request the activity. The text then asks the player to
  // come back from his own village.
  const bool is_known = m_activity_inst || Common::CheckCurrentMyTribe();
  std::string_view state_text = is_known ? "WorldBossNextOpen" : "OnlyAtHome";
  if (is_running) state_text = "WorldBossIsOpen";
  SetText(UILabelInfoTips, Texts::Get(state_text));
  const PlayerInst* player =
      is_running ? m_activity_inst->GetPlayerInstByTribeInstID(AccountInfo::TribeInstID) : nullptr;
  if (!player) return SetText(UILabelCantPlayTips, Texts::Get("Map.CannotJoin"));
  const auto wait = static_cast<float>(CommonManager::MyCommonData().WorldBossSpawnTime);
  SetText(UILabelCantPlayTips, Texts::Get("WorldBossRemainSpawnTime"),
          ToInt(CommonManager::TimeLeft(wait, player->LastLeaveTime())));
}

// Shows the other tribe in the hunt, and the button for the reward, which is gray until the boss is beaten.
void UITaskActivityInfo::ShowGroupStatus() {
  const ActivityInst* activity = m_activity_inst;
  const bool has_partner = activity && activity->RankDataList.size() > 1;
  const bool is_player_second = has_partner && activity->RankDataList[1].TribeInstID == AccountInfo::TribeInstID;
  const bool is_achieved = activity && activity->State == ActivityState::Achieved;
  SetShown(UIBtnGetReward, is_achieved ? SeaMap::IsRewardWaiting(*activity) : has_partner);
  if (UIBtnGetReward) UIBtnGetReward->ShowDisabled(!is_achieved);  // there is no reward if the boss escapes
  SetText(UILabelPlayer,
          has_partner ? EscapeMarkup(activity->RankDataList[is_player_second ? 0 : 1].Name) : Texts::Get("none"));
  SeaMap::ShowPercent(UILabelProcess, activity ? CeilToInt(activity->CurProgress * 100) : 0);
  if (is_achieved) SetText(UILabelTime, Texts::Get("AlreadyAchieved"));
  if (!activity) m_rank_obj_list.Clear();  // without a hunt, there is no ranking to show
  SetShown(UILabelEmpty, m_rank_obj_list.empty());
}

// --- buttons ---

// Fetches the activity again before the player joins, because its boss may be gone. See OnGetActivityInstData.
void UITaskActivityInfo::OnClickStart() {
  if (!m_activity_inst || m_activity_inst->State >= ActivityState::Achieved || m_refresh_request || m_joining) return;
  m_refresh_request = ActivityMessages::SubmitGetActivityInst(m_activity_inst->ID);
  m_activity_to_start = m_refresh_request ? m_activity_inst : nullptr;
}

void UITaskActivityInfo::OnClickGetReward() {
  if (m_activity_inst) ActivityMessages::SubmitFinishActivity(m_activity_inst->ID);
}

// Shows the rewards of a hunt that the player has collected, and closes the panel.
void UITaskActivityInfo::OnFinishActivityData(ActivityInst*, bool ok, const ProductStacks& rewards) {
  if (IsWorld()) return;
  if (!ok) return Warn("Map.HuntGoesOn");
  if (!rewards.empty()) UIManager::ShowPopGetReward(rewards);
  CloseUI();
}

void UITaskActivityInfo::OnClickGroupFriends() {
  CloseUI();
  UIManager::Replace<UIGroupTaskInfo>(*m_task_inst, *m_activity_data);
}

void UITaskActivityInfo::OnClickShowMarket() { SeaMap::ShowEliteMarket(); }
