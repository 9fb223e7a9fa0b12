#pragma once

#include <vector>

#include "app/panels/UIGameBehavier.h"
#include "data/rows/StoreRows.h"
#include "platform/ui/Lists.h"
#include "ui/store/UIStoreItem.h"

class UIMainStore;
class UIVipInfo;

// One shop of the store. If the player closes it, the store closes. UIBtnReturn leads back to the first page instead.
class UIStoreContentBase : public UIGameBehavier {
 public:
  static inline Event<UIStoreContentBase&, ShopType, int /*argument*/> OnStoreContentOpened;

  // `argument` is the type of goods that the player wants to buy. In the Treasure shop, it is a ProductType, or 0 for
  // all goods. In the shop for buildings, it is a BuildingType, or BuildSlot for all buildings.
  void Create(UIMainStore* owner_store, ShopType type, int argument);
  void Refresh() override;
  void OnClickReturn();
  void ChangeItemsClickState(bool can_click);

  const RowList<UIStoreItem>& CurStoreIconList() const { return m_cur_store_icon_list; }

  ShopType MyStoreType;
  int MyArg = 0;
  Ref<Centering> UICenterOnContents;
  Ref<UIVipInfo> MyVipInfo;

 private:
  void Created() override;
  std::vector<const GoodsData*> Goods() const;
  void UpdateItemList();
  void SortItems();
  void UpdateStatus();
  void OnPayOrderResult(bool success, const std::string& message);
  void OnClickGiftcard();

  RowList<UIStoreItem> m_cur_store_icon_list;

  Ref<Button> UIBtnReturn;
  Template<UIStoreItem> PrefabStoreItem, PrefabBuildingItem;
  Ref<SceneObject> ItemRoot;
  Ref<Label> UILabelMoney, UILabelDiamond, UILabelWoods, UILabelStars, UILabelEmpty;
  FIELDS(UIStoreContentBase, UIBtnReturn, PrefabStoreItem, ItemRoot, UILabelMoney, UILabelDiamond, UILabelWoods)
  OPTIONAL_FIELDS(UIStoreContentBase, PrefabBuildingItem, UICenterOnContents, MyVipInfo, UILabelStars, UILabelEmpty)
  OPERATIONS(UIStoreContentBase, OnClickReturn, OnClickGiftcard)
};
