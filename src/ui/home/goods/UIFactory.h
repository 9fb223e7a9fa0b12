#pragma once

#include <map>

#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class BuildingFactory;
class UIFactoryIcon;
class UIFactoryInfoBase;
class UIFactoryWorkItem;

// What a factory can make, beside its queue. A second page shows one product and puts it into the queue.
class UIFactory : public UIBuilding {
 public:
  static inline Event<UIFactory&, bool /*opened*/> OnUIFactoryOpened;
  static inline Event<UIFactory&, int /*product_id*/> OnProductPageOpened;  // 0: the player has turned back

  void Create(Building& owner) override;
  void Refresh() override;

  const RowList<UIFactoryIcon>& CurItemList() const { return m_cur_item_list; }
  const std::map<int, int>& OrderProductsNeedCount() const { return m_order_products_need_count; }  // by product

  Ref<BuildingFactory> OwnerBuildingFactory;
  Ref<Button> UIBtnProduceCurrent;

 private:
  void Created() override;
  void Destroyed() override;

  void UpdateOrderCount();
  void UpdateProductList();
  void UpdateWorkingList();
  void UpdateTotals(const BuildingInst& factory);
  void UpdateTimeAndPrice();
  void OnQueueChange(int building_inst_id);
  void ShowInfoPage(bool shown);

  void OnClickFactoryInfo(int product_id);
  void OnClickProduceCurrent();
  void OnClickReturnProduce();
  void OnClickFinishProduceImmediately();

  Ref<SceneObject> ProduceRoot, WaitingRoot, TimeRoot;
  Ref<Grid> ProductListRoot;
  Ref<UIFactoryInfoBase> ProductInfoRoot;
  Template<UIFactoryIcon> PrefabProductItem;
  Template<UIFactoryWorkItem> PrefabQueueItem;
  Ref<UIFactoryWorkItem> CurWorkingItem;
  Ref<Button> UIBtnFinish;
  Ref<Label> UILabelTitle, UILabelFinish, UILabelTotalTime, UILabelProducing, UILabelStorage;

  RowList<UIFactoryIcon> m_cur_item_list;
  RowList<UIFactoryWorkItem> m_queue_item_list;  // those that wait
  std::map<int, int> m_order_products_need_count;
  float m_total_time = 0;     // seconds of the queue, without the unit in production
  int m_price_of_others = 0;  // the same in diamonds
  int m_cur_product_info_id = 0;

  FIELDS(UIFactory, UILabelTitle, ProduceRoot, WaitingRoot, TimeRoot, ProductListRoot, ProductInfoRoot,
         PrefabProductItem, PrefabQueueItem, CurWorkingItem, UIBtnProduceCurrent, UIBtnFinish, UILabelFinish,
         UILabelTotalTime, UILabelProducing)
  OPTIONAL_FIELDS(UIFactory, UILabelStorage)
  OPERATIONS(UIFactory, OnClickProduceCurrent, OnClickReturnProduce, OnClickFinishProduceImmediately)
};
