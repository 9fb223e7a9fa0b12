#include "ui/seamap/tasks/TaskPreview.h"

#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "platform/ui/Lists.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(TaskPreview)

// Shows one card for each kind of avatar that defends the tribe. Returns the first of them, or null if there is none.
const AvatarData* TaskPreview::ShowEnemies(int tribe_proto_id) {
  std::vector<const AvatarData*> enemies;
  for (const TribeBuildingData& building : DataBank().GetTribeBuildingDataList(tribe_proto_id)) {
    // In the table of avatars, the enemies from a building usually have the building's id.
    const AvatarData* enemy = DataBank().AvatarDB.Find(building.BuildingID);
    if (enemy && std::ranges::find(enemies, enemy) == enemies.end()) enemies.push_back(enemy);
  }
  FillWidgets(TargetAvatarList, enemies, [this](UIAvatarItem& card, const AvatarData* row) {
    card.Create(/*owner=*/nullptr, /*owner_ui=*/this, *row);
  });
  return enemies.empty() ? nullptr : enemies.front();
}

ProductStacks TaskPreview::RewardsOf(const TaskData& row, int grade) {
  return row.GetBaseRewards(grade, std::nullopt, CommonManager::MyCommonData().TaskGradeRewardRate);
}

bool TaskPreview::IsRandomDrop(ProductType type, Souls souls) {
  if (type == ProductType::Soul) return souls == Souls::AreRandom;
  return type == ProductType::DNA || type == ProductType::Spirit || type == ProductType::Ticket ||
         type == ProductType::Item || type == ProductType::Warrior;
}

// Shows random drops, such as items, in RandomRewardList while it has room, and all other rewards in RewardList.
void TaskPreview::ShowRewards(const ProductStacks& rewards, Souls souls) {
  ProductStacks certain, random;
  for (const ProductStack& reward : rewards) {
    if (!reward.MyData()) continue;
    const bool has_room = random.size() < RandomRewardList.size();
    if (has_room && IsRandomDrop(reward.MyData()->MyType(), souls)) {
      random.push_back(reward);
    } else {
      certain.push_back(reward);
    }
  }
  const auto show = [](UIPriceItem& chip, const ProductStack& reward) {
    chip.Create(reward);
    // After a victory with all stars, the player gets this number of souls. After any other victory, he gets those that
    // he has collected in the battle, which may be fewer.
    if (reward.MyData()->Type == ProductType::Soul) SetText(chip.UILabelNums, Texts::Get("Map.AtMost"), reward.Count);
  };
  FillWidgets(RewardList, certain, show);
  FillWidgets(RandomRewardList, random, show);
  SetShown(UILabelTitleReward, !certain.empty());
  SetShown(UILabelTitleItem, !random.empty());
}
