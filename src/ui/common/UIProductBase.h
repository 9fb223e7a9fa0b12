#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UIPriceItem.h"
#include "data/ProductStack.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Lists.h"
#include "ui/common/ProductWidgets.h"
#include "ui/common/UICommonAttribItem.h"

// Base of panels that can describe a product on their main page. Some of them have a second page, which shows how the
// player can get the product.
class UIProductBase : public UIGameBehavier {
 public:
  const ProductData* MyData = nullptr;
  int MySlot = -1;  // the warrior's slot for which the panel was opened, or -1

  virtual void UpdateStatus();  // fills the main page

  void OnClickShowMake();
  void OnClickShowTask();
  void OnClickReturn();  // returns from an ingredient to its product, or from the product to the main page
  void OnClickMake();
  void OnClickBtnClose() override;

 protected:
  void Created() override;
  void ShowItemFromTask(int product_id);

  Ref<UIPriceItem> UIPriceItemBase;
  Ref<Label> UILabelTitle, UILabelTitleFrom, UILabelInfo, UILabelCount, UILabelNeedGrade, UILabelAttTitle,
      UILabelAttribTips;
  Ref<Button> UIBtnShowMake, UIBtnShowTask, UIBtnReturn, UIBtnMake;
  Ref<Button> BtnReturn;  // is shown instead of UIBtnReturn while UIBtnMake is visible

 private:
  void UpdateAttribs();
  void OpenExtPage();
  void ShowExtPage();
  void StartExtPage(int product_id);
  void ShowMakeButton(bool can_make);
  void ShowItemFromMake(int product_id);
  void ShowInputs(const ProductStacks& inputs);
  UIItemMakeSlot* AddMakeItem(int product_id, int count, int currents);
  Sprite* AddLine(const Vec3& position);
  void UpdateNaviItemList();
  void OnClickMakeItem(int product_id);
  void OnClickNaviItem(int product_id);
  void OnMakeNewItemData(int product_id, bool ok);

  Template<UICommonAttribItem> PrefabAttribItem;
  Template<UIItemMakeSlot> PrefabNaviItem, PrefabMakeItem;
  Template<Sprite> PrefabLineForCompose;
  Template<UIItemTaskSlot> PrefabTaskItem;
  Template<SceneObject> PrefabEffectMake;
  Ref<SceneObject> AttribRoot, NaviRoot, MakeItemRoot, TaskItemRoot;
  Ref<Tween> UITweenerMainBG, UITweenerExtBG;  // move the main page and the second page apart
  Vec2 MakeItemDelta{140, 180};  // distances in a recipe: between two ingredients, and from them up to the product
  SoundClip AudioClipMake;

  std::vector<int> m_stack_items;  // the products that OnClickReturn goes back to, the latest last
  int m_cur_show_item_from = 0;    // the second page shows how to get the product with this ID
  RowList<UICommonAttribItem> m_att_obj_list;
  RowList<UIItemMakeSlot> m_make_item_list;  // the product, followed by its ingredients
  RowList<UIItemMakeSlot> m_navi_obj_list;
  RowList<UIItemTaskSlot> m_task_item_list;
  RowList<Sprite> m_line_item_list;

  FIELDS(UIProductBase, MakeItemDelta, AudioClipMake)
  OPTIONAL_FIELDS(UIProductBase, UIPriceItemBase, UILabelTitle, UILabelTitleFrom, UILabelInfo, UILabelCount,
                  UILabelNeedGrade, UILabelAttTitle, UILabelAttribTips, UIBtnShowMake, UIBtnShowTask, UIBtnReturn,
                  UIBtnMake, BtnReturn, PrefabAttribItem, PrefabNaviItem, PrefabMakeItem, PrefabLineForCompose,
                  PrefabTaskItem, PrefabEffectMake, AttribRoot, NaviRoot, MakeItemRoot, TaskItemRoot, UITweenerMainBG,
                  UITweenerExtBG)
  OPERATIONS(UIProductBase, OnClickShowMake, OnClickShowTask, OnClickReturn, OnClickMake)
};
