#pragma once

#include <string>

#include "data/rows/ActivityRows.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class UIPriceItem;
struct TribeRankType;

// A row in the list of rewards of a ranking: a range of ranks, and the rewards for them.
class UIMissionItemGrade : public Component {
 public:
  void Create(const ActivityRewardData& band, TribeRankType type);

 private:
  Ref<Label> UILabelName;
  Ref<SceneObject> RewardRoot;
  Template<UIPriceItem> PrefabRewardItem;
  RowList<UIPriceItem> m_reward_chips;

  FIELDS(UIMissionItemGrade, UILabelName, RewardRoot, PrefabRewardItem)
};

// A row in a ranking of tribes. The value is the grade or the battle points of the tribe.
class UIActMissionItemRank : public Component {
 public:
  void Create(int rank, const std::string& name, int value);

 private:
  Ref<Label> LabelRank, labelName, labelValue;
  FIELDS(UIActMissionItemRank, LabelRank, labelName, labelValue)
};
