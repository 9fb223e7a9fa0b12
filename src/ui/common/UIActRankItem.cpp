/*
 * Fills a ranking line through Create, which looks up the rewards from the given rank and score;
 * each setter then updates one public field together with its label.
 */
#include "ui/common/UIActRankItem.h"

#include "app/widgets/UIPriceItem.h"
#include "model/missions/ActivityInst.h"
#include "platform/ui/Lists.h"

COMPONENT(UIActRankItem)

void UIActRankItem::Create(int activity_proto_id, bool player_win, int rank, const std::string& name, int score) {
  SetRank(rank);
  SetValue(score);
  SetName(name);
  FillWidgets(RewardList, ActivityInfo::GetRewardsByRank(activity_proto_id, player_win, rank, score),
              [](UIPriceItem& chip, const ProductStack& reward) { chip.Create(reward); });
}

void UIActRankItem::SetRank(int rank) {
  Rank = rank;
  // Rank 1 is written as "1", rank 0 as "-".
  SetText(UILabelRank, rank > 0 ? std::to_string(rank) : "-");
}

void UIActRankItem::SetValue(int score) {
  ActValue = score;
  SetText(UILabelScore, score);
}

void UIActRankItem::SetName(const std::string& name) {
  ActName = name;
  // Only the label gets the escaped text.
  SetText(UILabelName, EscapeMarkup(name));
}
