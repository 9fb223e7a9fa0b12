#include <algorithm>
#include <cmath>

#include "data/LocalData.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TribeRows.h"
#include "platform/base/Number.h"

// All functions down to GetRecordRewardsByRank are about the rewards of the arena. Their table, RewardsByRankDB, has
// rows for some ranks only, such as 1, 3 and 10. The best rank, which is 1, comes first. These rows are called tiers
// here.

namespace {

int CountOf(const ProductStacks& stacks, int product) {
  int count = 0;
  for (const ProductStack& stack : stacks) {
    if (stack.ProtoID == product) count = AddSaturating(count, stack.Count);
  }
  return count;
}

// Computes the rewards for a rank that lies between the ranks of two tiers. `share_of_better` says how near it is to
// the better tier: 0 stands for the rank of the worse tier, and 1 for that of the better tier.
ProductStacks Between(const ProductStacks& better, const ProductStacks& worse, float share_of_better) {
  ProductStacks rewards;
  for (const ProductStack& stack : worse) {
    const auto difference = static_cast<float>(std::int64_t{CountOf(better, stack.ProtoID)} - stack.Count);
    const int count = AddSaturating(stack.Count, CeilToInt(share_of_better * difference));
    if (count >= 1) rewards.push_back({stack.ProtoID, count});
  }
  return rewards;
}

// Returns the tier to which a rank belongs. The Rank of a tier is the worst rank that still belongs to it. Returns null
// if the given rank is worse than those of all tiers.
const RewardsByRankData* TierOf(const std::vector<RewardsByRankData>& tiers, int rank) {
  const auto tier = std::ranges::find_if(tiers, [&](const RewardsByRankData& each) { return each.Rank >= rank; });
  return tier == tiers.end() ? nullptr : &*tier;
}

}  // namespace

// Returns the rewards of the arena for a rank. The table has rows for some ranks only, the best first. The rewards for
// a rank between two rows are interpolated. Ranks behind the last row get nothing.
ProductStacks LocalData::GetRewardsByRank(int rank) const {
  static const ProductStacks none;
  // The rank and the rewards of the row before the present one. The first row of the table has no row before it. For
  // this row, the values stand for a rank 0 without rewards. They have no effect if the first row is for rank 1.
  int better_rank = 0;
  const ProductStacks* better_rewards = &none;
  for (const RewardsByRankData& row : RewardsByRankDB) {
    const ProductStacks& rewards = row.StorageInstList();
    if (row.Rank == rank) return rewards;
    const bool is_between = better_rank < rank && rank < row.Rank;
    if (is_between) {
      // The share is 1 at the rank of the row before, and 0 at the rank of this row.
      const float share_of_better =
          1 - static_cast<float>(rank - better_rank) / static_cast<float>(row.Rank - better_rank);
      return Between(*better_rewards, rewards, share_of_better);
    }
    better_rank = row.Rank;
    better_rewards = &rewards;
  }
  return {};
}

const RewardsByRankData* LocalData::GetCurrentRewardsByRankData(int rank) const {
  if (const RewardsByRankData* tier = TierOf(RewardsByRankDB, rank)) return tier;
  return RewardsByRankDB.empty() ? nullptr : &RewardsByRankDB.back();
}

const RewardsByRankData* LocalData::GetNextRewardsByRankData(int rank) const {
  const RewardsByRankData* tier = TierOf(RewardsByRankDB, rank);
  return tier && tier != &RewardsByRankDB.front() ? tier - 1 : nullptr;
}

// Not used by the game: returns the reward for a new personal best in the arena. The player gets a certain amount for
// each rank that he has gained. Each row of the table sets this amount for the ranks between the previous row's Rank
// and its own.
//
// Example: the table has rows for the ranks 50 and 200, and the player has risen from rank 120 to rank 30. He gets 70
// times the amount of the row for rank 200, and 20 times the amount of the row for rank 50.
std::optional<ProductStack> LocalData::GetRecordRewardsByRank(int old_best, int new_best) const {
  const RewardsByRankData* reached = TierOf(RewardsByRankDB, new_best);
  if (!reached) return std::nullopt;
  ProductStack reward{reached->RecordRewardID, 0};
  int rank_of_row_before = 0;
  for (const RewardsByRankData& row : RewardsByRankDB) {
    // This row applies to the ranks between the Rank of the row before and its own Rank. Counts how many of these ranks
    // the player has gained. A better rank is a lower number.
    const int best = std::max(new_best, rank_of_row_before);
    const int worst = std::min(old_best, row.Rank);
    const int gained_ranks = worst - best;
    if (gained_ranks > 0) {
      reward.Count = AddSaturating(reward.Count, MultiplySaturating(gained_ranks, row.RecordRewardNum));
    }
    rank_of_row_before = row.Rank;
  }
  return reward;
}

const VIPData* LocalData::GetVIPData(int vip) const {
  const auto row = std::ranges::find(VIPDB, vip, &VIPData::VIP);
  return row == VIPDB.end() ? nullptr : &*row;
}

const std::vector<PromotionData>& LocalData::GetPromotionListByType(PromotionType pro_type) const {
  static const std::vector<PromotionData> none;
  const auto* rows = PromotionDB.Find(pro_type);
  return rows ? *rows : none;
}

const PromotionData* LocalData::GetPromotionDataByTypeAndName(PromotionType pro_type,
                                                              std::string_view prefab_name) const {
  const std::vector<PromotionData>& rows = GetPromotionListByType(pro_type);
  const auto row = std::ranges::find(rows, prefab_name, &PromotionData::PrefabName);
  return row == rows.end() ? nullptr : &*row;
}

bool LocalData::CompareScheduleByTime(const ScheduleData& sdata0, const ScheduleData& sdata1) {
  return sdata0.StartTime() < sdata1.StartTime();
}
