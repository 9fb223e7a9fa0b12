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

// Returns the grade or the battle points of a tribe in the ranking. The ranking may be some minutes old, so for the
// player's own tribe, returns the present value instead.
int ValueInRanking(const TribeRankInfo& tribe, TribeRankType type) {
  if (tribe.TribeInstID == AccountInfo::TribeInstID) return OwnRankValue(type);
  // In the ranking by battle points, the field Star contains these points.
  return type == TribeRankType::Grade ? tribe.Grade : tribe.Star;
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

// Shows the first contest of this type between the tribes: its name, the time until it ends, and the rewards for the
// best tribes.
void UIMissionBoard::UpdateActivityList(ActivityType activity_type) {
  ClearList();
  const std::vector<ActivityInst*> contests = ActivityInfo::GetActivitiesByType(activity_type);
  if (contests.empty()) return SetShown(EmptyTips, true);
  const ActivityInst& contest = *contests.front();
  SetShown(LabelTimeRoot, true);
  ShowTime(UILabelTime, CeilToInt(contest.RemainTime()));
  if (!contest.MyData()) return;
  SetText(UILabelTitle, contest.MyData()->Name);
  // Each row shows the rewards for a range of ranks, such as 4 to 10.
  m_reward_rows.RebuildOneByOne(
      *this, RowInterval, PrefabBandItem, ItemRoot, ActivityInfo::RewardDataList(contest.ProtoID),
      [type = *m_rank_type](UIMissionItemGrade& row, const ActivityRewardData& rewards) { row.Create(rewards, type); });
}

// Shows the best tribes, from the cache if possible. Otherwise requests the ranking from the server.
void UIMissionBoard::InitTribeList() {
  constexpr float CacheSeconds = 300;
  const Common& common = *Common::Instance;
  const auto cached = common.TribeRankInfos.find(*m_rank_type);
  const bool is_cached = cached != common.TribeRankInfos.end() && !cached->second.empty();
  const float seconds_since_last_ranking = CommonManager::CompareDateTime(ToDate(common.LastUpdateRankTimeOA));
  if (is_cached && seconds_since_last_ranking < CacheSeconds) {
    UpdateTribeList(cached->second);
  } else {
    BattleMessages::SubmitGetTribeInstIdListByRank(*m_rank_type, MaxCount);
  }
  // Requests the rank of the player's own tribe. Despite its name, the function works for all types of rankings.
  BattleMessages::SubmitGetTribeInstCurRankByStar(*m_rank_type, AccountInfo::TribeInstID);
}

void UIMissionBoard::OnGetRankListData(TribeRankType type, const std::vector<TribeRankInfo>& list) {
  Common::Instance->LastUpdateRankTimeOA = CommonManager::CurDateTimeOA();
  if (m_rank_type && *m_rank_type == type) UpdateTribeList(list);
}

// Fills the list of tribes, and scrolls it to the top.
void UIMissionBoard::UpdateTribeList(const std::vector<TribeRankInfo>& list) {
  const TribeRankType type = *m_rank_type;
  SetShown(RankTips, false);  // the hint to choose a ranking
  SetText(UILabelRankKind, Texts::Get(type == TribeRankType::Grade ? "Caption.GradeRank" : "Caption.PointRank"));
  ScrollView* view = RankGridRoot ? RankGridRoot->GetAbove<ScrollView>() : nullptr;
  if (view) view->Reset();
  const auto best_tribes = list | std::views::take(std::max(MaxCount, 0));
  m_rank_rows.Rebuild(PrefabRankItem, RankGridRoot, best_tribes,
                      [type](UIActMissionItemRank& row, const TribeRankInfo& tribe) {
                        row.Create(tribe.Rank, tribe.Name, ValueInRanking(tribe, type));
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
