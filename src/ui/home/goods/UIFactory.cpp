#include "ui/home/goods/UIFactory.h"

#include <utility>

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

namespace {

// Returns the products of a factory in the order of the panel: those that it can make, and then the locked ones.
LocalData::Rows<ProductData> SortedProducts(const BuildingInst& factory) {
  auto products = DataBank().GetProductsByType(factory.MyData()->MyProductType());
  const auto is_locked = [&factory](const ProductData* product) { return product->BuildingGrade > factory.Grade; };
  StableSort(products, [&is_locked](const ProductData* a, const ProductData* b) {
    if (is_locked(a) != is_locked(b)) return is_locked(b);  // the one that can be made comes first
    if (is_locked(a)) return a->BuildingGrade < b->BuildingGrade;
    return std::pair(a->ProduceTime, a->ID) < std::pair(b->ProduceTime, b->ID);
  });
  return products;
}

// Moves the message about new goods to the side. Otherwise it would cover the list of products, where the player may
// want to tap again.
void MoveMessageAside() {
  constexpr float BesideList = 330;
  if (UIPopGetReward* message = UIManager::Find<UIPopGetReward>()) message->Object().Position.x = BesideList;
}

}  // namespace

UIGameBehavier* UIManager::ShowFactory(Building& building) { return Show<UIFactory>(building); }

// Keeps the panel up to date when the queue of the factory changes.
void UIFactory::Created() {
  UIBuilding::Created();
  const auto on_queue_change = [this](BuildingInst& inst) { OnQueueChange(inst.ID); };
  Listen(BuildingInst::OnBuldingInstAddQueueNum, on_queue_change);
  Listen(BuildingInst::OnBuldingInstStartProduce, on_queue_change);
  Listen(BuildingInst::OnBuldingInstRemoveQueueNum, on_queue_change);
  Listen(BuildingMessages::OnBuildingFinishProduceData,
         [this](int building_inst_id, bool /*use_diamond*/, bool succeeded) {
           if (succeeded) OnQueueChange(building_inst_id);
         });
  Listen(BuildingMessages::OnProductMadeNow, MoveMessageAside);  // the message must not cover the list of products
  if (ProductInfoRoot) Listen(ProductInfoRoot->OnClose, &UIFactory::OnClickReturnProduce);
  Every(1, &UIFactory::UpdateTimeAndPrice);
}

void UIFactory::Destroyed() {
  UIBuilding::Destroyed();
  OnUIFactoryOpened(*this, /*opened=*/false);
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
  OnUIFactoryOpened(*this, /*opened=*/true);
}

// --- the products ---

// For each product, counts the units that all open orders ask for.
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

// Lists the products of the factory, each with a button that opens its page. Locked products hide that button.
void UIFactory::UpdateProductList() {
  const BuildingInst* factory = OwnerInst();
  if (!factory || !factory->MyData()) return;
  const auto fill_row = [this](UIFactoryIcon& row, const ProductData* product) {
    row.Create(OwnerBuilding.Get(), this, product->ID);
    row.Object().SetName("FactoryItem_" + std::to_string(product->ID));
    if (row.UIBtnMsgClick) Listen(row.UIBtnMsgClick->OnClick, [this, id = product->ID] { OnClickFactoryInfo(id); });
  };
  m_cur_item_list.Rebuild(PrefabProductItem, ProductListRoot, SortedProducts(*factory), fill_row);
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

// Shows the production queue: the product that is being made, and below it the products that wait for their turn.
void UIFactory::UpdateWorkingList() {
  const BuildingInst* factory = OwnerInst();
  if (!factory) return;
  m_queue_item_list.Clear();
  SetShown(CurWorkingItem, false);
  for (QueueInst* slot : factory->ProduceQueueList()) {
    if (!slot->IsProducing) {
      AddWaitingProduct(*slot);
    } else if (CurWorkingItem) {
      SetShown(CurWorkingItem, true);
      CurWorkingItem->Create(*OwnerBuilding, *this, *slot);
    }
  }
  UpdateTotals(*factory);
}

// Shows a product of the queue that waits for its production.
void UIFactory::AddWaitingProduct(QueueInst& slot) {
  constexpr int ProductsPerLine = 3;
  constexpr Vec2 Cell{120, 95};
  const auto [line, column] = std::div(static_cast<int>(m_queue_item_list.size()), ProductsPerLine);
  UIFactoryWorkItem* item = m_queue_item_list.Add(PrefabQueueItem, WaitingRoot);
  if (!item) return;
  item->Object().Show(true);
  item->Create(*OwnerBuilding, *this, slot);
  item->Object().Position = {Cell.x * static_cast<float>(column), -Cell.y * static_cast<float>(line)};
}

// Counts all units in the queue. Adds up time and price only for the units whose production has not begun.
void UIFactory::UpdateTotals(const BuildingInst& factory) {
  int units = 0;
  m_waiting_seconds = 0;
  m_waiting_price = 0;
  for (const QueueInst* slot : factory.ProduceQueueList()) {
    const ProductData* product = DataBank().GetProductData(slot->ProtoID);
    if (!product) continue;
    units = AddSaturating(units, slot->Count);
    const int waiting_units = slot->IsProducing ? slot->Count - 1 : slot->Count;  // one is being made
    const int price_of_unit = CommonManager::ConvertTimeToDiamond(factory.GetProduceTime(slot->ProtoID));
    m_waiting_price = AddSaturating(m_waiting_price, MultiplySaturating(price_of_unit, waiting_units));
    m_waiting_seconds += product->ProduceTime * static_cast<float>(waiting_units);
  }
  const bool is_producing = factory.ProductID > 0;
  const bool is_paused = !factory.CanProductInStorage();  // during an upgrade of the factory
  SetShown(TimeRoot, is_producing);
  SetShown(UIBtnFinish, !is_paused);
  SetText(UILabelProducing, Common::GetMaxString(units, factory.QueueNum()));  // with the limit, such as "3/8"
  SetText(UILabelStorage, units);  // despite its name, this label shows the units in the queue, too
  UpdateTimeAndPrice();            // adds the unit that is being made
}

// Shows the remaining time of the whole queue, and the price for finishing it immediately.
void UIFactory::UpdateTimeAndPrice() {
  const BuildingInst* factory = OwnerInst();
  if (!factory) return;
  SetText(UILabelFinish, AddSaturating(m_waiting_price, CommonManager::ConvertTimeToDiamond(factory->RemainTime())));
  const bool is_paused = !factory->CanProductInStorage();  // during an upgrade of the factory
  if (is_paused) return SetText(UILabelTotalTime, Texts::Get("PauseProduce"));
  ShowTime(UILabelTotalTime, CeilToInt(m_waiting_seconds + factory->RemainTime()));
}

void UIFactory::OnClickFinishProduceImmediately() {
  if (OwnerBuildingFactory) OwnerBuildingFactory->TryFinishProduce(/*use_diamond=*/true, /*only_top=*/false);
}
