#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "app/widgets/UIPriceItem.h"
#include "data/ProductStack.h"
#include "platform/sound/Sound.h"
#include "platform/ui/Lists.h"
#include "ui/common/ProductWidgets.h"
#include "ui/common/UICommonAttribItem.h"

// Base of the panels about one product. The main page tells what it is. A second page slides out to tell where it comes
// from: the products it is made of, each of which can be followed, or the tasks that yield it.
class UIProductBase : public UIGameBehavier {
 public:
  const ProductData* MyData = nullptr;
  int MySlot = -1;  // of the warrior who needs it

  virtual void UpdateStatus();  // of the main page

  void OnClickShowMake();
  void OnClickShowTask();
  void OnClickReturn();  // to the product before, or else the second page closes
  void OnClickMake();
  void OnClickBtnClose() override;

 protected:
  void Created() override;
  void ShowItemFromTask(int product_id);

  Ref<UIPriceItem> UIPriceItemBase;
  Ref<Label> UILabelTitle, UILabelTitleFrom, UILabelInfo, UILabelCount, UILabelNeedGrade, UILabelAttTitle,
      UILabelAttribTips;
  Ref<Button> UIBtnShowMake, UIBtnShowTask, UIBtnReturn, UIBtnMake;
  Ref<Button> BtnReturn;  // beside UIBtnMake, and never dark with it

 private:
  void UpdateAttribs();
  void OpenExtPage();
  void ShowExtPage();
  void TurnExtPageTo(int product_id);  // and empties it
  void OfferToMake(bool can_make);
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
  Ref<Tween> UITweenerMainBG, UITweenerExtBG;  // the pages slide apart
  Vec2 MakeItemDelta{140, 180};                // between the inputs of a recipe, and from them up to the product
  SoundClip AudioClipMake;

  std::vector<int> m_stack_items;  // the products left behind, the latest at the end
  int m_cur_show_item_from = 0;    // the product on the second page
  RowList<UICommonAttribItem> m_att_obj_list;
  RowList<UIItemMakeSlot> m_make_item_list;  // the product, then its inputs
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
