#pragma once

#include <vector>

#include "data/rows/ProductData.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class TribeInst;
class UIPriceItem;

// A panel that lists the goods either in the tribe's warehouse or in its bag.
class UIWarehouse : public UIBuilding {
 public:
  void Refresh() override;

  ProductType CurGroupType;  // the type in the selected tab; None shows all types

 private:
  void Created() override;
  void Destroyed() override;
  void SelectGroup(ProductType type);
  void Rebuild();
  ProductStacks StoredGoods() const;
  bool IsListed(const ProductData& product) const;
  void UpdateCounts();
  void OnTribeProductsUse(TribeInst& tribe, int product_id);
  void OnClickItem(const ProductData* product) const;

  bool IsWarehouse = true;               // false for the bag
  std::vector<ProductType> BtnTypeList;  // the type of each tab
  std::vector<Ref<Button>> BtnGroupList;
  Template<UIPriceItem> PrefabProductItem;
  Ref<Grid> ProductRoot;
  Ref<ScrollView> UIScrollItemParentRoot;
  Ref<Label> UILabelEmpty;

  RowList<UIPriceItem> m_cur_item_list;

  FIELDS(UIWarehouse, IsWarehouse, BtnTypeList, PrefabProductItem, ProductRoot)
  OPTIONAL_FIELDS(UIWarehouse, BtnGroupList, UIScrollItemParentRoot, UILabelEmpty)
};

// A panel with tabs, each of which shows another panel inside it. Closing the inner panel closes this one, too.
class UIWareHouseBtn : public UIGameBehavier {
 public:
  void ShowTab(int tab);

 private:
  void Start() override;

  std::vector<Template<SceneObject>> PrefabWareHouseList;  // the panel of each tab
  std::vector<Ref<Button>> PrefabWareHouseBtnList;
  Ref<SceneObject> ContentRoot;

  Ref<SceneObject> _curTab;

  FIELDS(UIWareHouseBtn, PrefabWareHouseList, ContentRoot)
  OPTIONAL_FIELDS(UIWareHouseBtn, PrefabWareHouseBtnList)
};
