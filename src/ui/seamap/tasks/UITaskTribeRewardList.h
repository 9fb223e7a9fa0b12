#pragma once

#include "data/ProductStack.h"
#include "platform/ui/Lists.h"
#include "ui/seamap/map/MapPanel.h"

class UIPriceItem;

// A player can skip a battle: he gets its rewards without fighting. This row shows the rewards of one skipped battle.
class UITaskTribeRewardRow : public Component {
 public:
  void CreateItem(const ProductStacks& rewards, int index);

 private:
  Ref<Label> UiLabelBattleCount, UiLabelGrade, UiLabelExp;
  Ref<ProgressBar> UISliderExp;
  std::vector<Ref<UIPriceItem>> MoneyList;
  Template<UIPriceItem> PrefabItem;
  Ref<Grid> ItemRoot;

  RowList<UIPriceItem> m_obj_list;

  FIELDS(UITaskTribeRewardRow, UiLabelBattleCount, UiLabelExp, MoneyList, PrefabItem, ItemRoot)
  OPTIONAL_FIELDS(UITaskTribeRewardRow, UiLabelGrade, UISliderExp)
};

// Lists the rewards that the player has got for skipping battles instead of fighting them. The rows appear one after
// the other.
class UITaskTribeRewardList : public MapPanel {
 public:
  Event<UITaskTribeRewardList&> OnUITaskTribeRewardListFinish;

  void Create(std::vector<ProductStacks> reward_db);

 private:
  void Destroyed() override;

  Template<UITaskTribeRewardRow> PrefabItem;
  Ref<Grid> ItemRoot;

  RowList<UITaskTribeRewardRow> m_obj_list;

  FIELDS(UITaskTribeRewardList, PrefabItem, ItemRoot)
};

// A mark that shows whether the player has received a reward.
class UITaskInfoShowReward : public Component {
 public:
  void GetedCurStar(bool is_get);  // marks the reward as received or as not received yet

 private:
  Ref<Sprite> ItemBg, Bg;
  Ref<Label> Text;

  FIELDS(UITaskInfoShowReward, ItemBg, Bg, Text)
};

// The reward for one, two or three stars of a level.
class UITaskRewardItem : public Component {
 public:
  void Create(int stars, bool is_finish, const ProductStacks& rewards_of_a_star);
  void Create(int stars, int money, int exp, int finished_stars);

 private:
  void ShowStar(int stars, bool is_finish);

  Template<UIPriceItem> PrefabPriceItem;
  Ref<Grid> PriceRoot;
  std::vector<Ref<SceneObject>> StarRoot;
  Ref<Label> LableMoney, LableExp;
  Ref<UITaskInfoShowReward> ItemBg;

  RowList<UIPriceItem> m_cur_obj_list;

  FIELDS(UITaskRewardItem, PrefabPriceItem, PriceRoot, LableMoney, LableExp, ItemBg)
  OPTIONAL_FIELDS(UITaskRewardItem, StarRoot)
};
