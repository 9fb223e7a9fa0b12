#pragma once

#include <map>

#include "platform/ui/Lists.h"
#include "ui/common/UIBuilding.h"

class BuildingFactory;
class QueueInst;
class UIFactoryIcon;
class UIFactoryInfoBase;
class UIFactoryWorkItem;

// The panel of a factory, with a list of its products and its production queue. A second page describes one product.
class UIFactory : public UIBuilding {
 public:
  static inline Event<UIFactory&, bool /*opened*/> OnUIFactoryOpened;
  static inline Event<UIFactory&, int /*product_id*/> OnProductPageOpened;  // 0: the player has returned to the list

  void Create(Building& owner) override;
  void Refresh() override;

  const RowList<UIFactoryIcon>& CurItemList() const { return m_cur_item_list; }
  // How many pieces of each product the open orders ask for, by product ID
  const std::map<int, int>& OrderProductsNeedCount() const { return m_order_products_need_count; }

  Ref<BuildingFactory> OwnerBuildingFactory;
  Ref<Button> UIBtnProduceCurrent;

 private:
  void Created() override;
  void Destroyed() override;

  void UpdateOrderCount();
  void UpdateProductList();
  void UpdateWorkingList();
  void AddWaitingProduct(QueueInst& slot);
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
  RowList<UIFactoryWorkItem> m_queue_item_list;  // the waiting products; CurWorkingItem shows the one in production
  std::map<int, int> m_order_products_need_count;
  float m_waiting_seconds = 0;    // for producing all waiting goods, without the factory's speed bonus
  int m_waiting_price = 0;        // diamonds for finishing all waiting units immediately
  int m_cur_product_info_id = 0;  // the product that the second page describes

  FIELDS(UIFactory, UILabelTitle, ProduceRoot, WaitingRoot, TimeRoot, ProductListRoot, ProductInfoRoot,
         PrefabProductItem, PrefabQueueItem, CurWorkingItem, UIBtnProduceCurrent, UIBtnFinish, UILabelFinish,
         UILabelTotalTime, UILabelProducing)
  OPTIONAL_FIELDS(UIFactory, UILabelStorage)
  OPERATIONS(UIFactory, OnClickProduceCurrent, OnClickReturnProduce, OnClickFinishProduceImmediately)
};
