#pragma once

#include <vector>

#include "data/rows/ProductData.h"
#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class TribeInst;
class UIPriceItem;

// The tribe's goods, by tab: in the warehouse what is grown and made, in the bag all the rest.
class UIWarehouse : public UIBuilding {
 public:
  void Refresh() override;

  ProductType CurGroupType;  // None shows every group

 private:
  void Created() override;
  void Destroyed() override;
  void SelectGroup(std::size_t tab);
  void Rebuild();
  ProductStacks StoredGoods() const;
  void UpdateCounts();
  void OnTribeProductsUse(TribeInst& tribe, int product_id);
  void OnClickItem(const ProductData* product) const;

  bool IsWarehouse = true;
  std::vector<ProductType> BtnTypeList;  // the group of each tab
  std::vector<Ref<Button>> BtnGroupList;
  Template<UIPriceItem> PrefabProductItem;
  Ref<Grid> ProductRoot;
  Ref<ScrollView> UIScrollItemParentRoot;
  Ref<Label> UILabelEmpty;

  RowList<UIPriceItem> m_cur_item_list;

  FIELDS(UIWarehouse, IsWarehouse, BtnTypeList, PrefabProductItem, ProductRoot)
  OPTIONAL_FIELDS(UIWarehouse, BtnGroupList, UIScrollItemParentRoot, UILabelEmpty)
};

// Shows one of several panels, as its tabs say. It closes with the one that is shown.
class UIWareHouseBtn : public UIGameBehavier {
 public:
  void ShowTab(int tab);

 private:
  void Start() override;

  std::vector<Template<SceneObject>> PrefabWareHouseList;  // by tab
  std::vector<Ref<Button>> PrefabWareHouseBtnList;
  Ref<SceneObject> ContentRoot;

  Ref<SceneObject> _curTab;

  FIELDS(UIWareHouseBtn, PrefabWareHouseList, ContentRoot)
  OPTIONAL_FIELDS(UIWareHouseBtn, PrefabWareHouseBtnList)
};
