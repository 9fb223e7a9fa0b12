#include <algorithm>
#include <cmath>

#include "data/LocalData.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TribeRows.h"
#include "platform/base/Number.h"

// Here, a row of RewardsByRankDB (the rewards of the arena) is called a tier. The best tier comes first.

namespace {

int CountOf(const ProductStacks& stacks, int product) {
  int count = 0;
  for (const ProductStack& stack : stacks) {
    if (stack.ProtoID == product) count = AddSaturating(count, stack.Count);
  }
  return count;
}

// Interpolates between the rewards of two rows of RewardsByRankDB. `share_of_better` is the weight of the better row,
// from 0 to 1.
ProductStacks Between(const ProductStacks& better, const ProductStacks& worse, float share_of_better) {
  ProductStacks rewards;
  for (const ProductStack& stack : worse) {
    const auto difference = static_cast<float>(std::int64_t{CountOf(better, stack.ProtoID)} - stack.Count);
    const int count = AddSaturating(stack.Count, CeilToInt(share_of_better * difference));
    if (count >= 1) rewards.push_back({stack.ProtoID, count});
  }
  return rewards;
}

// Returns the tier to which a rank belongs, or null. The Rank of a tier is the worst rank that belongs to it.
const RewardsByRankData* TierOf(const std::vector<RewardsByRankData>& tiers, int rank) {
  const auto tier = std::ranges::find_if(tiers, [&](const RewardsByRankData& each) { return each.Rank >= rank; });
  return tier == tiers.end() ? nullptr : &*tier;
}

}  // namespace

// Returns the rewards of the arena for a rank. For ranks between two rows of the table, they are interpolated.
ProductStacks LocalData::GetRewardsByRank(int rank) const {
  static const ProductStacks none;
  int previous_rank = 0;
  const ProductStacks* previous_rewards = &none;
  for (const RewardsByRankData& row : RewardsByRankDB) {
    const ProductStacks& rewards = row.StorageInstList();
    if (row.Rank == rank) return rewards;
    const bool is_between = previous_rank < rank && rank < row.Rank;
    if (is_between) {
      const float share_of_better =
          1 - static_cast<float>(rank - previous_rank) / static_cast<float>(row.Rank - previous_rank);
      return Between(*previous_rewards, rewards, share_of_better);
    }
    previous_rank = row.Rank;
    previous_rewards = &rewards;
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

// Returns the reward for a new personal best in the arena. It grows with each rank that the player has gained.
std::optional<ProductStack> LocalData::GetRecordRewardsByRank(int old_best, int new_best) const {
  const RewardsByRankData* reached = TierOf(RewardsByRankDB, new_best);
  if (!reached) return std::nullopt;
  ProductStack reward{reached->RecordRewardID, 0};
  int previous_rank = 0;
  for (const RewardsByRankData& row : RewardsByRankDB) {
    // Counts the gained ranks that lie between previous_rank and row.Rank.
    const int best = std::max(new_best, previous_rank);
    const int worst = std::min(old_best, row.Rank);
    const int gained_ranks = worst - best;
    if (gained_ranks > 0) {
      reward.Count = AddSaturating(reward.Count, MultiplySaturating(gained_ranks, row.RecordRewardNum));
    }
    previous_rank = row.Rank;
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
