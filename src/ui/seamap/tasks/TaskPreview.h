#pragma once

#include "data/ProductStack.h"
#include "ui/seamap/map/MapPanel.h"

class UIAvatarItem;
class UIPriceItem;
struct AvatarData;
struct TaskData;

// Base of the panels that show a battle before it begins: the enemies, and what a victory brings.
class TaskPreview : public MapPanel {
 public:
  Ref<Button> UIBtnBattle;

 protected:
  const AvatarData* ShowEnemies(int tribe_proto_id);  // the first; null without any
  // Goods that may drop stand apart from what is always paid. Souls go with the first or with the second.
  void ShowRewards(const ProductStacks& rewards, bool souls_drop);
  static ProductStacks RewardsOf(const TaskData& row, int grade);

  Ref<Label> UILabelName, UILabelInfo, UILabelTribeGrade;
  Ref<Sprite> UISpriteIcon;

 private:
  Ref<Label> UILabelTitleReward, UILabelTitleItem;
  std::vector<Ref<UIAvatarItem>> TargetAvatarList;
  std::vector<Ref<UIPriceItem>> RewardList, RandomRewardList;

  FIELDS(TaskPreview, UIBtnBattle, UILabelName, UILabelInfo, UILabelTribeGrade, UISpriteIcon)
  OPTIONAL_FIELDS(TaskPreview, UILabelTitleReward, UILabelTitleItem, TargetAvatarList, RewardList, RandomRewardList)
};
