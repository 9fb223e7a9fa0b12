#include "ui/home/goods/UIFactory.h"

#include <tuple>

#include "app/Common.h"
#include "app/openers/GoodsOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/OrderInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/base/Number.h"
#include "platform/base/Sort.h"
#include "ui/home/goods/UIFactoryItems.h"
#include "ui/home/rewards/UIPopGetReward.h"
#include "world/OrderManager.h"
#include "world/production/BuildingFactory.h"

COMPONENT(UIFactory)

UIGameBehavier* UIManager::ShowFactory(Building& building) { return Show<UIFactory>(building); }

// Updates the queue whenever a product is added, started, removed or finished.
void UIFactory::Created() {
  UIBuilding::Created();
  const auto on_queue_change = [this](BuildingInst& inst) { OnQueueChange(inst.ID); };
  Listen(BuildingInst::OnBuldingInstAddQueueNum, on_queue_change);
  Listen(BuildingInst::OnBuldingInstStartProduce, on_queue_change);
  Listen(BuildingInst::OnBuldingInstRemoveQueueNum, on_queue_change);
  Listen(BuildingMessages::OnBuildingFinishProduceData, [this](int building_inst_id, bool, bool succeeded) {
    if (succeeded) OnQueueChange(building_inst_id);
  });
  // Moves the message about a product that was made at once away from the list, where the player may want to tap again.
  Listen(BuildingMessages::OnProductMadeNow, [] {
    constexpr float BesideList = 330;
    if (UIPopGetReward* message = UIManager::Find<UIPopGetReward>()) message->Object().Position.x = BesideList;
  });
  if (ProductInfoRoot) Listen(ProductInfoRoot->OnClose, &UIFactory::OnClickReturnProduce);
  Every(1, &UIFactory::UpdateTimeAndPrice);
}

void UIFactory::Destroyed() {
  UIBuilding::Destroyed();
  OnUIFactoryOpened(*this, false);
}

void UIFactory::Create(Building& owner) {
  UIBuilding::Create(owner);
  OwnerBuildingFactory = dynamic_cast<BuildingFactory*>(&owner);
  if (owner.MyData()) SetText(UILabelTitle, owner.MyData()->Name);
}

void UIFactory::Refresh() {
  UIBuilding::Refresh();
  ShowMask();
  ShowInfoPage(false);
  UpdateOrderCount();
  UpdateProductList();
  UpdateWorkingList();
  OnUIFactoryOpened(*this, true);
}

// --- the products ---

// Counts how many units of each product all open orders together ask for.
void UIFactory::UpdateOrderCount() {
  m_order_products_need_count.clear();
  if (!OrderManager::Instance) return;
  for (const RecordPtr<OrderInst>& order : OrderManager::Instance->CurOrderList()) {
    if (order->MyStatus() == OrderState::Finished || order->MyStatus() == OrderState::Rejected) continue;
    for (const ProductStack& asked : order->Products()) {
      int& count = m_order_products_need_count[asked.ProtoID];
      count = AddSaturating(count, asked.Count);
    }
  }
}

// Lists the products that can be made, sorted by production time, and then the locked ones, sorted by the grade of the
// factory that unlocks them.
void UIFactory::UpdateProductList() {
  const BuildingInst* factory = OwnerInst();
  if (!factory || !factory->MyData()) return;
  const auto sort_key = [grade = factory->Grade](const ProductData* product) {
    const bool is_locked = product->BuildingGrade > grade;
    // A locked product needs a higher grade than the factory has, so it comes after all others.
    if (is_locked) return std::tuple(product->BuildingGrade, 0.0f, 0);
    return std::tuple(grade, product->ProduceTime, product->ID);
  };
  auto products = DataBank().GetProductsByType(factory->MyData()->MyProductType());
  StableSort(products, [&](const ProductData* a, const ProductData* b) { return sort_key(a) < sort_key(b); });
  m_cur_item_list.Rebuild(PrefabProductItem, ProductListRoot, products, [this](UIFactoryIcon& icon, auto* product) {
    icon.Create(OwnerBuilding.Get(), this, product->ID);
    icon.Object().SetName("FactoryItem_" + std::to_string(product->ID));
    if (icon.UIBtnMsgClick) Listen(icon.UIBtnMsgClick->OnClick, [this, id = product->ID] { OnClickFactoryInfo(id); });
  });
}

void UIFactory::ShowInfoPage(bool shown) {
  SetShown(ProduceRoot, !shown);
  SetShown(ProductInfoRoot, shown);
}

void UIFactory::OnClickFactoryInfo(int product_id) {
  if (!ProductInfoRoot) return;
  m_cur_product_info_id = product_id;
  ShowInfoPage(true);
  ProductInfoRoot->Create(OwnerBuilding.Get(), product_id);
  SetShown(UIBtnProduceCurrent, ProductInfoRoot->IsEnable());
  OnProductPageOpened(*this, product_id);
}

void UIFactory::OnClickReturnProduce() {
  ShowInfoPage(false);
  OnProductPageOpened(*this, 0);
}

void UIFactory::OnClickProduceCurrent() {
  if (m_cur_product_info_id <= 0 || !OwnerBuildingFactory) return;
  ShowInfoPage(false);
  OwnerBuildingFactory->TryInsertProduce(m_cur_product_info_id, /*use_diamond=*/true);
}

// --- the queue ---

void UIFactory::OnQueueChange(int building_inst_id) {
  if (!IsOwnerInst(building_inst_id)) return;
  UpdateWorkingList();
  BuildingFactory::OnBuildingFactoryResourceChange();  // ingredients may have been spent or given back
}

// Shows the production queue: the product that is being made at the top, and below it the waiting products in lines of
// three.
void UIFactory::UpdateWorkingList() {
  constexpr int PerLine = 3;
  constexpr Vec2 Cell{120, 95};
  const BuildingInst* factory = OwnerInst();
  if (!factory) return;
  m_queue_item_list.Clear();
  SetShown(CurWorkingItem, false);
  for (QueueInst* slot : factory->ProduceQueueList()) {
    UIFactoryWorkItem* item =
        slot->IsProducing ? CurWorkingItem.Get() : m_queue_item_list.Add(PrefabQueueItem, WaitingRoot);
    if (!item) continue;
    item->Object().Show(true);
    item->Create(*OwnerBuilding, *this, *slot);
    if (slot->IsProducing) continue;
    const auto [line, column] = std::div(static_cast<int>(m_queue_item_list.size()) - 1, PerLine);
    item->Object().Position = {Cell.x * static_cast<float>(column), -Cell.y * static_cast<float>(line)};
  }
  UpdateTotals(*factory);
}

// Adds up the units in the queue. For all units that are not in production yet, also adds up the production time from
// the table and the price for finishing them at once.
void UIFactory::UpdateTotals(const BuildingInst& factory) {
  int units = 0;
  m_waiting_seconds = 0;
  m_waiting_price = 0;
  for (const QueueInst* slot : factory.ProduceQueueList()) {
    const ProductData* product = DataBank().GetProductData(slot->ProtoID);
    if (!product) continue;
    units = AddSaturating(units, slot->Count);
    const int waiting_units = slot->Count - (slot->IsProducing ? 1 : 0);
    const int unit_price = CommonManager::ConvertTimeToDiamond(factory.GetProduceTime(slot->ProtoID));
    m_waiting_price = AddSaturating(m_waiting_price, MultiplySaturating(unit_price, waiting_units));
    m_waiting_seconds += product->ProduceTime * static_cast<float>(waiting_units);
  }
  SetShown(TimeRoot, factory.ProductID > 0);
  SetShown(UIBtnFinish, factory.CanProductInStorage());  // despite its name, false while the factory is upgraded
  SetText(UILabelProducing, Common::GetMaxString(units, factory.QueueNum()));
  SetText(UILabelStorage, units);
  UpdateTimeAndPrice();
}

// Shows how long the whole queue still takes, and the price for finishing it at once. Called each second, because the
// remaining time of the unit in production changes.
void UIFactory::UpdateTimeAndPrice() {
  const BuildingInst* factory = OwnerInst();
  if (!factory) return;
  SetText(UILabelFinish, AddSaturating(m_waiting_price, CommonManager::ConvertTimeToDiamond(factory->RemainTime())));
  const bool is_paused = !factory->CanProductInStorage();  // while the factory is upgraded
  if (is_paused) return SetText(UILabelTotalTime, Texts::Get("PauseProduce"));
  ShowTime(UILabelTotalTime, CeilToInt(m_waiting_seconds + factory->RemainTime()));
}

void UIFactory::OnClickFinishProduceImmediately() {
  if (OwnerBuildingFactory) OwnerBuildingFactory->TryFinishProduce(/*use_diamond=*/true, /*only_top=*/false);
}
