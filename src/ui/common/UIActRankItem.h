#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

class UIPriceItem;

// A line in the ranking of an activity: rank, name, score and rewards. SetRank and SetValue do not change
// the rewards.
class UIActRankItem : public Component {
 public:
  void Create(int activity_proto_id, bool player_win, int rank, const std::string& name, int score);
  void SetRank(int rank);
  void SetValue(int score);
  void SetName(const std::string& name);

  std::string ActName;
  int ActValue = 0;
  int Rank = 0;  // 1 is the first

 private:
  Ref<Label> UILabelName, UILabelScore, UILabelRank;
  std::vector<Ref<UIPriceItem>> RewardList;

  FIELDS(UIActRankItem, UILabelRank, UILabelName, UILabelScore)
  OPTIONAL_FIELDS(UIActRankItem, RewardList)
};
