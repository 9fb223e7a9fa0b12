#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "model/base/RecordPtr.h"
#include "platform/ui/Lists.h"

class AvatarInst;
class UIPriceItem;

// The panel in which the player feeds a boss of his tribe. Nothing is used before he taps on "feed".
class UIWarriorFeedInfo : public UIGameBehavier {
 public:
  static inline Event<UIWarriorFeedInfo&, bool /*opened*/> OnUIWarriorFeedInfoOpened;
  // The player has tapped on a food, to add it to the boss's meal or to remove it. If UIBtnQuick has filled
  // the meal, product_id is 0.
  static inline Event<UIWarriorFeedInfo&, int /*product_id*/, bool /*is_add*/> OnUIWarriorFeedInfoSelectProduct;

  void Create(AvatarInst& avatar_inst);

  int PlusPower() const;
  bool WouldBeFull() const;
  int GetRemainProductCount() const;
  const RowList<UIPriceItem>& WaitProductList() const { return m_chosen_foods; }  // the chosen foods

  RecordPtr<AvatarInst> MyAvatarInst;   // the boss that the player feeds
  RowList<UIPriceItem> CurProductList;  // the foods that the boss likes, with the amounts that the player can still add
  Ref<Button> UIBtnFeed, UIBtnQuick;

 private:
  void Start() override;
  void Destroyed() override;

  UIPriceItem* AddIcon(RowList<UIPriceItem>& list, const RowRoot& root, int product_id, int count,
                       void (UIWarriorFeedInfo::*on_click)(UIPriceItem&));
  void RefreshFoods();
  void ShowMealAndPower();
  bool DoSelectFood(UIPriceItem& food_item);
  void OnClickFoodItem(UIPriceItem& food_item);
  void OnClickWaitItem(UIPriceItem& wait_item);
  void OnClickQuickFeed();
  void OnClickFeed();

  Ref<Label> UILabelTitle, UILabelPower, UILabelWaitTips;
  Ref<Sprite> UISpriteSliderPower;
  Ref<ProgressBar> UISliderPower, UISliderPowerPlus;
  Template<UIPriceItem> PrefabUIPriceItem;
  Ref<Grid> ItemRoot;
  Ref<SceneObject> WaitRoot;
  std::vector<Ref<Sprite>> UISpriteAttribList;

  RowList<UIPriceItem> m_chosen_foods;

  OPTIONAL_FIELDS(UIWarriorFeedInfo, UIBtnFeed, UIBtnQuick, UILabelTitle, UILabelPower, UILabelWaitTips,
                  UISpriteSliderPower, UISliderPower, UISliderPowerPlus, PrefabUIPriceItem, ItemRoot, WaitRoot,
                  UISpriteAttribList)
  OPERATIONS(UIWarriorFeedInfo, OnClickQuickFeed, OnClickFeed)
};
