#include <ranges>

#include "app/Common.h"
#include "app/widgets/Looks.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BattleMessages.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/home/missions/RankingRows.h"
#include "ui/home/missions/UIMissionBoard.h"

// The tabs of UIMissionBoard with rankings of tribes, by grade and by battle points.

namespace {

// The grade or the battle points of the player's tribe.
int OwnRankValue(TribeRankType type) {
  const TribeInst& own = *AccountInfo::MyTribe();
  return type == TribeRankType::Grade ? own.Grade : own.TotalBattlePoint();
}

}  // namespace

void UIMissionBoard::OnClickGradeRank() { ShowRankTab(/*index=*/1, ActivityType::GradeRank, TribeRankType::Grade); }
void UIMissionBoard::OnClickPointRank() {
  ShowRankTab(/*index=*/2, ActivityType::PointRank, TribeRankType::BattlePoint);
}

void UIMissionBoard::OnClickPay() {
  if (UITribeInfo::Instance) UITribeInfo::Instance->OnClickStoreDiamond();
}

void UIMissionBoard::ShowRankTab(int index, ActivityType activity_type, TribeRankType type) {
  if (!IsListComplete()) return;
  m_rank_type = type;
  UpdateActivityList(activity_type);
  SetBtnStatus(index);
  InitTribeList();
}

// Lists the rewards of the ranking, and shows the time until it ends.
void UIMissionBoard::UpdateActivityList(ActivityType activity_type) {
  ClearList();
  const std::vector<ActivityInst*> activities = ActivityInfo::GetActivitiesByType(activity_type);
  if (activities.empty()) return SetShown(EmptyTips, true);
  const ActivityInst& activity = *activities.front();
  SetShown(LabelTimeRoot, true);
  ShowTime(UILabelTime, CeilToInt(activity.RemainTime()));
  if (!activity.MyData()) return;
  SetText(UILabelTitle, activity.MyData()->Name);
  m_reward_rows.RebuildOneByOne(
      *this, RowInterval, PrefabBandItem, ItemRoot, ActivityInfo::RewardDataList(activity.ProtoID),
      [type = *m_rank_type](UIMissionItemGrade& row, const ActivityRewardData& rewards) { row.Create(rewards, type); });
}

// Shows the ranking of all tribes, and asks the server for the rank of the player's tribe. A ranking that the client
// already has is only fetched again if no ranking at all has arrived for five minutes.
void UIMissionBoard::InitTribeList() {
  constexpr float CacheSeconds = 300;
  const Common& common = *Common::Instance;
  const auto cached = common.TribeRankInfos.find(*m_rank_type);
  const bool has_cached = cached != common.TribeRankInfos.end() && !cached->second.empty();
  if (has_cached && CommonManager::CompareDateTime(ToDate(common.LastUpdateRankTimeOA)) < CacheSeconds) {
    UpdateTribeList(cached->second);
  } else {
    BattleMessages::SubmitGetTribeInstIdListByRank(*m_rank_type, MaxCount);
  }
  // Despite its name, this request works for all types of rankings.
  BattleMessages::SubmitGetTribeInstCurRankByStar(*m_rank_type, AccountInfo::TribeInstID);
}

void UIMissionBoard::OnGetRankListData(TribeRankType type, const std::vector<TribeRankInfo>& list) {
  Common::Instance->LastUpdateRankTimeOA = CommonManager::CurDateTimeOA();
  if (m_rank_type && *m_rank_type == type) UpdateTribeList(list);
}

// Fills the list of tribes, and scrolls it to the top.
void UIMissionBoard::UpdateTribeList(const std::vector<TribeRankInfo>& list) {
  const bool by_grade = *m_rank_type == TribeRankType::Grade;
  SetShown(RankTips, false);
  SetText(UILabelRankKind, Texts::Get(by_grade ? "Caption.GradeRank" : "Caption.PointRank"));
  if (ScrollView* view = RankGridRoot ? RankGridRoot->GetAbove<ScrollView>() : nullptr) view->Reset();
  m_rank_rows.Rebuild(PrefabRankItem, RankGridRoot, list | std::views::take(std::max(MaxCount, 0)),
                      [this, by_grade](UIActMissionItemRank& row, const TribeRankInfo& entry) {
                        // In the ranking by battle points, the field Star contains these points.
                        int value = by_grade ? entry.Grade : entry.Star;
                        // The ranking may be some minutes old, but the player knows the value of his own tribe.
                        if (entry.TribeInstID == AccountInfo::TribeInstID) value = OwnRankValue(*m_rank_type);
                        row.Create(entry.Rank, entry.Name, value);
                      });
}

// Shows the rank of the player's tribe.
void UIMissionBoard::OnGetRankByTribeData(int tribe_inst_id, int rank, TribeRankType type) {
  const TribeInst* own = AccountInfo::MyTribe();
  if (!own || own->ID != tribe_inst_id || !m_rank_type || *m_rank_type != type) return;
  m_my_rank.Clear();
  if (UIActMissionItemRank* row = m_my_rank.Add(PrefabRankItem, MyRankRoot)) {
    row->Create(rank, own->Name, OwnRankValue(type));
  }
}
