/*
 * Fills the rows of a ranking, and of its rewards, from values that the caller passes in.
 */
#include "ui/home/missions/RankingRows.h"

#include "model/tribe/TribeInst.h"
#include "ui/home/missions/RewardChips.h"

COMPONENT(UIMissionItemGrade)
COMPONENT(UIActMissionItemRank)

void UIMissionItemGrade::Create(const ActivityRewardData& band, TribeRankType type) {
  // Ranks 4 to 10 end in "4-10名", while 1 to 1 gives just "1名" and leaves MaxRank unused.
  SetText(UILabelName, band.MinRank == band.MaxRank ? "{0}{1}名" : "{0}{1}-{2}名",
          type == TribeRankType::Grade ? "全服等级排名第" : "全服战力排名第", band.MinRank, band.MaxRank);
  ShowRewardChips(m_reward_chips, PrefabRewardItem, RewardRoot, band.RewardList());
}

void UIActMissionItemRank::Create(int rank, const std::string& name, int value) {
  SetText(LabelRank, rank);
  // Escaped, so that markup in a name appears as plain text.
  SetText(labelName, EscapeMarkup(name));
  SetText(labelValue, value);
}
