#pragma once

#include <string>

#include "data/rows/ActivityRows.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"

class UIPriceItem;
struct TribeRankType;

// What the ranks from one to another will win.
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

// A line of a ranking.
class UIActMissionItemRank : public Component {
 public:
  void Create(int rank, const std::string& name, int value);

 private:
  Ref<Label> LabelRank, labelName, labelValue;
  FIELDS(UIActMissionItemRank, LabelRank, labelName, labelValue)
};
