#pragma once

#include "data/ProductStack.h"
#include "ui/seamap/map/MapPanel.h"

class UIAvatarItem;
class UIPriceItem;
struct AvatarData;
struct ProductType;
struct TaskData;

// Base of the panels that show a battle before it begins, with the enemies and the rewards for a victory.
class TaskPreview : public MapPanel {
 public:
  Ref<Button> UIBtnBattle;

 protected:
  const AvatarData* ShowEnemies(int tribe_proto_id);  // returns the first enemy, or null if there is none

  // Whether ShowRewards lists souls, a kind of reward, among the guaranteed rewards or among the random drops.
  enum class Souls { AreCertain, AreRandom };
  void ShowRewards(const ProductStacks& rewards, Souls souls);
  static ProductStacks RewardsOf(const TaskData& row, int grade);

  Ref<Label> UILabelName, UILabelInfo, UILabelTribeGrade;
  Ref<Sprite> UISpriteIcon;

 private:
  static bool IsRandomDrop(ProductType type, Souls souls);

  Ref<Label> UILabelTitleReward, UILabelTitleItem;
  std::vector<Ref<UIAvatarItem>> TargetAvatarList;
  std::vector<Ref<UIPriceItem>> RewardList, RandomRewardList;

  FIELDS(TaskPreview, UIBtnBattle, UILabelName, UILabelInfo, UILabelTribeGrade, UISpriteIcon)
  OPTIONAL_FIELDS(TaskPreview, UILabelTitleReward, UILabelTitleItem, TargetAvatarList, RewardList, RandomRewardList)
};
