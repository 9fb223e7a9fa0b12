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

namespace {

// If several tribes take part in the hunt, returns the name of one that is not the player's. Otherwise returns the text
// for "none".
std::string PartnerName(const ActivityInst* hunt) {
  if (!hunt || hunt->RankDataList.size() < 2) return Texts::Get("none");
  const ActivityInst::SyncData &first = hunt->RankDataList[0], &second = hunt->RankDataList[1];
  const bool is_player_second = second.TribeInstID == AccountInfo::TribeInstID;
  return EscapeMarkup(is_player_second ? first.Name : second.Name);
}

}  // namespace

// Fills the panel with what the client already knows, and then updates it regularly.
void UITaskActivityInfo::Create(TaskInst& task, const ActivityData& row) {
  constexpr float SecondsPerUpdate = 0.25f, SecondsPerRequest = 3;
  m_task_inst = &task;
  m_type = row.MyType();
  ShowRow(row);
  SetShown(MyLastRank, false);  // until the server has sent the player's latest result
  ListenToRecords();
  for (ActivityInst* each : ActivityInfo::GetActivitiesByType(m_type)) ShowActivity(*each);
  RequestRecords();
  UpdateCurActivityStatus();
  Every(SecondsPerUpdate, &UITaskActivityInfo::UpdateCurActivityStatus);
  // Only one tribe at a time can fight the boss of a hunt, so the panel often asks whether he is free.
  if (!IsWorld()) Every(SecondsPerRequest, &UITaskActivityInfo::RefreshHunt);
}

void UITaskActivityInfo::ListenToRecords() {
  Listen(RecordEvents::OnGetActivityInstData, &UITaskActivityInfo::OnGetActivityInstData);
  Listen(ActivityMessages::OnGetLastPlayerInstData, &UITaskActivityInfo::OnGetLastPlayerInstData);
  Listen(ActivityMessages::OnFinishActivityData, &UITaskActivityInfo::OnFinishActivityData);
  Listen(Requests::OnRequestFailed, [this] {
    // Without the latest state of the activity, the player does not join it.
    const bool is_waiting_for_state = static_cast<bool>(m_refresh_request);
    if (!is_waiting_for_state) m_activity_to_start = nullptr;
  });
}

// Requests the activities that have not ended. If no ranking is shown yet, also requests those that have ended, to show
// the ranking of the last one.
void UITaskActivityInfo::RequestRecords() {
  const bool needs_ranking = m_ranked_inst_id == 0;
  ActivityMessages::SubmitGetActivitiesByType(m_type, /*finished=*/false);
  if (needs_ranking) ActivityMessages::SubmitGetActivitiesByType(m_type, /*finished=*/true);
  if (!IsWorld()) return;
  if (needs_ranking) ActivityMessages::SubmitGetLastActivityInst(m_type, ActivityState::Finished, 0);
  ActivityMessages::SubmitGetLastPlayerInstByTribe(AccountInfo::TribeInstID, m_type);
}

// Requests the state of the hunt, to see whether another tribe is fighting the boss.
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

// If the player wants to join this activity, joins it now. Otherwise updates the panel.
void UITaskActivityInfo::OnGetActivityInstData(ActivityInst& activity) {
  if (&activity == m_activity_to_start) {
    m_activity_to_start = nullptr;
    return Join(activity);
  }
  if (activity.MyType() != m_type) return;
  // For a new round of the world boss, the panel also needs the player's latest result against him.
  const bool is_new_round = &activity != m_activity_inst && activity.State != ActivityState::Finished;
  if (is_new_round && IsWorld()) ActivityMessages::SubmitGetLastPlayerInstByTribe(AccountInfo::TribeInstID, m_type);
  ShowActivity(activity);
  UpdateCurActivityStatus();
}

// Updates the panel. If it is about hunts, it shows the most urgent one, which can be another than `activity`.
void UITaskActivityInfo::ShowActivity(ActivityInst& activity) {
  const bool is_over = activity.State == ActivityState::Finished;
  if (!IsWorld()) {
    m_activity_inst = SeaMap::MostUrgentHunt();
  } else if (!is_over) {
    m_activity_inst = &activity;
  }
  const ActivityInst* current = m_activity_inst;
  if (current && current->MyData()) ShowRow(*current->MyData());
  // While the world boss is not there, the ranking of the last fight against him is shown.
  const bool has_present_ranking = current && (!IsWorld() || current->State == ActivityState::Started);
  if (has_present_ranking) {
    ShowRanking(*current);
  } else if (is_over) {
    ShowRanking(activity);
  }
}

// Shows the three tribes with the highest scores, and their rewards.
void UITaskActivityInfo::ShowRanking(const ActivityInst& activity) {
  constexpr std::size_t MaxRows = 3;
  m_ranked_inst_id = activity.ID;
  std::vector<ActivityInst::SyncData> best = activity.RankDataList;
  std::ranges::stable_sort(best, std::greater(), &ActivityInst::SyncData::Value);
  best.resize(std::min(best.size(), MaxRows));
  const auto fill_row = [&](UIActRankItem& row, const ActivityInst::SyncData& tribe) {
    const int rank = static_cast<int>(m_rank_obj_list.size());  // the list already contains this row
    row.Create(activity.ProtoID, activity.PlayerWin, rank, tribe.Name, /*score=*/tribe.Value);
  };
  m_rank_obj_list.Rebuild(PrefabRankItem, RankRoot, best, fill_row);
}

// Shows the player's latest result below the ranking.
void UITaskActivityInfo::OnGetLastPlayerInstData(PlayerInst& player) {
  if (!MyLastRank || player.ProtoID != m_activity_data->ID) return;
  m_my_latest_result = &player;
  SetShown(MyLastRank, true);
  MyLastRank->Create(player.ProtoID, player.PlayerWin, player.Rank, player.PlayerName(), player.Score);
}

// --- texts and buttons that depend on the state ---

// Updates what changes with time, such as the button that starts a battle. The panel is about the world boss (IsWorld)
// or a hunt.
void UITaskActivityInfo::UpdateCurActivityStatus() {
  const ActivityInst* activity = m_activity_inst;
  // With `set_current`, CanBePlayer checks whether the player can fight now, and not only whether he can join.
  const bool can_fight =
      activity && activity->RemainTime() > 0 && activity->CanBePlayer(AccountInfo::TribeInstID, /*set_current=*/true);
  const bool has_battles_left = IsWorld() || SeaMap::MyTribe().GetRemainBossTaskCountToday() > 0;
  SetShown(UIBtnStart, can_fight);
  SetAvailable(UIBtnStart, has_battles_left);
  SetShown(UILabelCantPlayTips, !can_fight);

  const bool has_started =
      activity && (activity->State == ActivityState::Started || activity->State == ActivityState::Achieved);
  SetShown(UILabelTime, activity && (IsWorld() || has_started));  // for the world boss, also before he has come
  if (activity) ShowTime(UILabelTime, SeaMap::ToWholeSeconds(activity->RemainTime()));
  // The grade is that of the tribe that has started the hunt. The world boss has no such tribe.
  if (activity && activity->MyTribeInst()) SetText(UILabelGrade, activity->MyTribeInst()->Grade);
  if (IsWorld()) {
    ShowWorldStatus();
  } else {
    ShowGroupStatus();
  }
}

// Updates the texts about the world boss. He comes again and again, each time with a new ranking.
void UITaskActivityInfo::ShowWorldStatus() {
  const bool is_boss_there = m_activity_inst && m_activity_inst->State == ActivityState::Started;
  // While the player visits another tribe, the client cannot request the activity.
  const bool is_unknown = !m_activity_inst && !Common::CheckCurrentMyTribe();
  std::string_view state_text = "WorldBossNextOpen";
  if (is_unknown) state_text = "OnlyAtHome";  // tells the player to return to his own village first
  if (is_boss_there) state_text = "WorldBossIsOpen";
  SetText(UILabelInfoTips, Texts::Get(state_text));

  const bool is_result_in_ranking = m_my_latest_result && m_my_latest_result->ActivityInstID == m_ranked_inst_id;
  SetText(UILabelRankTips, Texts::Get(is_boss_there ? "WorldBossRankNow" : "WorldBossRankOld"));
  SetText(UILabelMyResult, Texts::Get(is_result_in_ranking ? "Map.MyResult" : "Map.MyLastResult"));
  ShowWhyCannotFight();
}

// Fills the label that is visible while the player cannot fight the world boss. After a battle, he has to wait.
void UITaskActivityInfo::ShowWhyCannotFight() {
  const bool is_boss_there = m_activity_inst && m_activity_inst->State == ActivityState::Started;
  const PlayerInst* player = nullptr;
  if (is_boss_there) player = m_activity_inst->GetPlayerInstByTribeInstID(AccountInfo::TribeInstID);
  const bool has_fought_this_boss = player != nullptr;
  if (!has_fought_this_boss) return SetText(UILabelCantPlayTips, Texts::Get("Map.CannotJoin"));
  const auto wait = static_cast<float>(CommonManager::MyCommonData().WorldBossSpawnTime);
  const int seconds_left = ToInt(CommonManager::TimeLeft(wait, player->LastLeaveTime()));
  SetText(UILabelCantPlayTips, Texts::Get("WorldBossRemainSpawnTime"), seconds_left);
}

// Shows the state of a hunt: the player's partner, their progress against the boss, and the button for the reward.
void UITaskActivityInfo::ShowGroupStatus() {
  const ActivityInst* hunt = m_activity_inst;
  const bool has_partner = hunt && hunt->RankDataList.size() > 1;
  const bool is_boss_beaten = hunt && hunt->State == ActivityState::Achieved;
  SetText(UILabelPlayer, PartnerName(hunt));
  SeaMap::ShowPercent(UILabelProcess, hunt ? CeilToInt(hunt->CurProgress * 100) : 0);
  // Until the boss is beaten, the button is grey, and only appears if the player has a partner.
  SetShown(UIBtnGetReward, is_boss_beaten ? SeaMap::IsRewardWaiting(*hunt) : has_partner);
  if (UIBtnGetReward) UIBtnGetReward->ShowDisabled(!is_boss_beaten);
  if (is_boss_beaten) SetText(UILabelTime, Texts::Get("AlreadyAchieved"));
  if (!hunt) m_rank_obj_list.Clear();               // removes the ranking of an earlier hunt
  SetShown(UILabelEmpty, m_rank_obj_list.empty());  // a text in place of the empty list
}

// --- buttons ---

// Requests the activity's latest state. When it has arrived, OnGetActivityInstData joins the activity.
void UITaskActivityInfo::OnClickStart() {
  if (!m_activity_inst || m_activity_inst->State >= ActivityState::Achieved || m_refresh_request || m_joining) return;
  m_refresh_request = ActivityMessages::SubmitGetActivityInst(m_activity_inst->ID);
  m_activity_to_start = m_refresh_request ? m_activity_inst : nullptr;
}

void UITaskActivityInfo::OnClickGetReward() {
  if (m_activity_inst) ActivityMessages::SubmitFinishActivity(m_activity_inst->ID);
}

// Called when the server has granted or refused the reward for a hunt.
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
