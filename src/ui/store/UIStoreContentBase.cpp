#include "ui/store/UIStoreContentBase.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/buildings/BuildingPlan.h"
#include "model/buildings/GoodsInst.h"
#include "model/buildings/StorageInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "ui/store/Offers.h"
#include "ui/store/UIMainStore.h"
#include "ui/store/UIVipInfo.h"

COMPONENT(UIStoreContentBase)

namespace {

// Whether a shop for buildings sells the product. type_of_shop is the BuildingType that the shop sells: BuildSlot means
// all types, and 0 means defence and bosses.
bool IsInBuildingShop(const ProductData& product, int type_of_shop) {
  const BuildingData* building = DataBank().GetBuildingData(product.ID);
  if (!building) {
    Log::Write(LogLevel::Warning, FormatText("BuildingDB NOT FOUND, ProductID = {0}", product.ID));
    return false;
  }
  if (type_of_shop == BuildingType::BuildSlot) return BuildingPlan::IsEverForSale(building->ID);
  if (type_of_shop == 0) return building->MyType() == BuildingType::Defense || building->MyType() == BuildingType::Boss;
  return building->Type == type_of_shop;
}

// Returns the offers (GoodsData) that sell products of this type, such as horses. Leaves out products for which
// `is_sold` returns false, and products without an offer.
template <class Test>
std::vector<const GoodsData*> GoodsOfProducts(ProductType type, const Test& is_sold) {
  std::vector<const GoodsData*> list;
  for (const ProductData* product : DataBank().GetProductsByType(type)) {
    if (const GoodsData* goods = is_sold(*product) ? GoodsInfo::GetGoodsData(product->ID) : nullptr)
      list.push_back(goods);
  }
  return list;
}

// If the player wants to buy diamonds, money or wood, the shop shows only goods that contain these. The month card
// counts as diamonds.
bool IsWanted(const UIStoreItem& item, int wanted_type) {
  const bool is_about_one_type =
      wanted_type == ProductType::Diamond || wanted_type == ProductType::Money || wanted_type == ProductType::Woods;
  if (!is_about_one_type) return true;
  const int type = item.MyProductData() ? item.MyProductData()->Type : 0;
  return type == wanted_type || (wanted_type == ProductType::Diamond && type == ProductType::DiamondCard);
}

}  // namespace

// Opens the shop for buildings.
UIGameBehavier* UIManager::ShowStoreBuilding() {
  UIStoreContentBase* open = Find<UIStoreContentBase>();
  if (open && !open->IsDying() && !open->ParentUIObj) return open;
  ClearUIs();
  return Replace<UIStoreContentBase>(nullptr, ShopType::Building, BuildingType::BuildSlot);
}

void UIStoreContentBase::Created() {
  UIGameBehavier::Created();
  ShowMask();
  if (UICenterOnContents) UICenterOnContents->SetOn(false);  // the list stays where the player has scrolled it
  Listen(CommonNetwork::OnPayOrderResult, &UIStoreContentBase::OnPayOrderResult);
  Listen(TribeInfo::OnTribeDiamondAdd, &UIStoreContentBase::UpdateStatus);
  Listen(TribeInfo::OnTribeDiamondUse, &UIStoreContentBase::UpdateStatus);
  Listen(BuildingMessages::OnGetStorageInstData, &UIStoreContentBase::UpdateStatus);
  Listen(BuildingMessages::OnCreateNewBuildingData, &UIStoreContentBase::UpdateStatus);
}

void UIStoreContentBase::Create(UIMainStore* owner_store, ShopType type, int argument) {
  ParentUIObj = owner_store;
  MyStoreType = type;
  MyArg = argument;
}

void UIStoreContentBase::Refresh() {
  UIGameBehavier::Refresh();
  SetShown(UIBtnReturn, static_cast<bool>(ParentUIObj));
  UpdateItemList();
  UpdateStatus();
  if (IsOpened()) OnStoreContentOpened(*this, MyStoreType, MyArg);
}

// Returns the goods that this shop sells.
std::vector<const GoodsData*> UIStoreContentBase::Goods() const {
  switch (MyStoreType) {
    case ShopType::Makeup:
      return GoodsOfProducts(ProductType::Makeup, [](const ProductData&) { return true; });
    case ShopType::Building:
      return GoodsOfProducts(ProductType::Building,
                             [this](const ProductData& each) { return IsInBuildingShop(each, MyArg); });
    case ShopType::Horse: {
      const auto has_price = [](const ProductData& each) { return each.ResourceNum1 > 0; };
      return GoodsOfProducts(ProductType::Horse, has_price);
    }
    default:
      break;
  }
  std::vector<const GoodsData*> list;
  if (const auto* rows = DataBank().GoodsDB.Find(MyStoreType)) {
    for (const GoodsData& each : *rows) list.push_back(&each);
  }
  return list;
}

// Creates a widget for each of the shop's goods. If the player has opened the shop to buy diamonds, money or wood,
// hides all other goods.
void UIStoreContentBase::UpdateItemList() {
  const Template<UIStoreItem>& item_template = MyStoreType == ShopType::Building ? PrefabBuildingItem : PrefabStoreItem;
  m_cur_store_icon_list.Rebuild(item_template, ItemRoot, Goods(), [this](UIStoreItem& item, const GoodsData* goods) {
    item.Create(this, *goods);
    item.Object().Show(IsWanted(item, /*wanted_type=*/MyArg));
  });
  SetShown(UILabelEmpty, m_cur_store_icon_list.empty());
  const bool keeps_order_of_table = MyStoreType == ShopType::Treasure;
  if (!keeps_order_of_table) SortItems();
}

// Sorts the goods: first those that the tribe may buy now, then those that need a higher grade, and last those that are
// sold out.
void UIStoreContentBase::SortItems() {
  constexpr float Distance = 340;  // between the middles of two items
  std::vector<Ref<UIStoreItem>> items(m_cur_store_icon_list.begin(), m_cur_store_icon_list.end());
  std::ranges::stable_sort(items, {}, [](const Ref<UIStoreItem>& item) {
    const bool is_available = item->RemainCount() > 0;
    // For a building, NextHomeGrade is the tribe grade that allows more of its kind, or 0 if no higher grade does.
    const bool is_sold_out = !is_available && item->NextHomeGrade() == 0;
    const int required_grade = is_available ? item->MyProductData()->BuildingGrade : item->NextHomeGrade();
    return std::tuple(!is_available, is_sold_out, required_grade);  // false comes before true
  });
  for (std::size_t i = 0; i < items.size(); ++i) items[i]->Object().Position = {Distance * static_cast<float>(i), 0, 0};
}

// Shows the tribe's money, diamonds, wood and stars, and which goods it can buy now.
void UIStoreContentBase::UpdateStatus() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  SetText(UILabelMoney, tribe->Money());
  SetText(UILabelDiamond, tribe->Diamond);
  SetText(UILabelWoods, tribe->Woods());
  SetText(UILabelStars, tribe->Star);
  for (const Ref<UIStoreItem>& each : m_cur_store_icon_list) each->UpdateStatus();
}

void UIStoreContentBase::ChangeItemsClickState(bool can_click) {
  for (const Ref<UIStoreItem>& item : m_cur_store_icon_list) {
    if (item->UIBtnBuy) item->UIBtnBuy->SetOn(can_click);
  }
}

// Closes this shop and shows the first page of the store. Clears ParentUIObj first, because CloseUI would otherwise
// close the store, too.
void UIStoreContentBase::OnClickReturn() {
  ParentUIObj = nullptr;
  CloseUI();
  UIManager::ShowStore(ShopType::None, 0);
}

void UIStoreContentBase::OnClickGiftcard() { UIManager::Show<UIGiftcardBoard>(); }

void UIStoreContentBase::OnPayOrderResult(bool success, const std::string& message) {
  LogLine(FormatText("OnPayOrderResult : success = {0}, msg{1}", success, message));
  if (!success) return;
  CommonNetwork::BeginWarning(Texts::Get("SubmitPaySuccess"), Palette::White);
  CloseUI();
}
