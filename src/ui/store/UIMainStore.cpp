#include "ui/store/UIMainStore.h"

#include <ranges>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/buildings/BuildingPlan.h"
#include "model/tribe/TribeInst.h"
#include "ui/store/UIStoreContentBase.h"

COMPONENT(UIStoreCatelog)
COMPONENT(UIMainStore)

namespace {

auto BuildingsForSale(int building_type) {
  return DataBank().GetProductsByType(ProductType::Building) |
         std::views::filter([building_type](const ProductData* product) {
           const BuildingData* row = DataBank().GetBuildingData(product->ID);
           return row && row->Type == building_type && BuildingPlan::IsEverBought(product->ID);
         });
}

}  // namespace

UIMainStore* UIManager::ShowStore(ShopType type, int argument) {
  if (type == ShopType::Treasure && argument == ProductType::Diamond && !Common::Instance->EnablePaymentState()) {
    Warn("PaymentDisable");
    return nullptr;
  }
  ClearUIs();
  UIMainStore* hidden = Find<UIMainStore>();
  if (!hidden || hidden->IsDying()) return Replace<UIMainStore>(type, argument);
  hidden->Create(type, argument);
  return hidden;
}

void UIStoreCatelog::Create(ShopType type, int argument) {
  MyStoreType = type;
  MyArg = argument;
  const std::string shop(type.Name());
  Object().SetName(argument == 0 ? "Store" + shop : FormatText("Store{0}{1}", shop, argument));
  SetSprite(UISpriteIcon, Object().Name());
  SetText(UILabelName, Texts::Get(argument == 0 ? shop : shop + std::string(BuildingType(argument).Name())));
}

// A tab of buildings counts what could be begun now.
void UIStoreCatelog::UpdateStatus() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!UINumsCount || MyStoreType != ShopType::Building || !tribe) return;
  const auto can_be_built = [tribe](const ProductData* product) {
    const BuildingPlan plan(*tribe, product->ID);
    return plan.IsAllowed() && tribe->ValidStorage(plan.Price);
  };
  const auto count = std::ranges::count_if(BuildingsForSale(MyArg), can_be_built);
  UINumsCount->UpdateNums(static_cast<int>(count));
}

void UIMainStore::Created() {
  UIBuilding::Created();
  ShowMask();
}

void UIMainStore::Create(ShopType type, int argument) {
  if (type != ShopType::None) return ShowStoreContent(type, argument);
  Refresh();
  if (m_cur_catelog_list.empty()) BuildTabs();
  for (const Ref<UIStoreCatelog>& tab : m_cur_catelog_list) tab->UpdateStatus();
  OnStoreUpdate(*this);
}

void UIMainStore::BuildTabs() {
  std::vector<std::pair<ShopType, int>> tabs = {{ShopType::Treasure, 0},
                                                {ShopType::Horse, 0},
                                                {ShopType::Building, BuildingType::Production},
                                                {ShopType::Building, BuildingType::Factory},
                                                {ShopType::Building, BuildingType::Warrior},
                                                {ShopType::Building, BuildingType::Defense}};
  std::erase_if(
      tabs, [](const auto& shop) { return shop.first == ShopType::Building && BuildingsForSale(shop.second).empty(); });
  constexpr float Cell = 300;
  int index = 0;
  m_cur_catelog_list.Rebuild(PrefabCatelog, ContentRoot, tabs, [&](UIStoreCatelog& tab, const auto& shop) {
    tab.Create(shop.first, shop.second);
    tab.Object().Position = {static_cast<float>(index % 3 - 1) * Cell, Cell / 2 - static_cast<float>(index / 3) * Cell};
    ++index;
    if (tab.UIBtnCatelog)
      Listen(tab.UIBtnCatelog->OnClick, [this, shop] { ShowStoreContent(shop.first, shop.second); });
  });
}

void UIMainStore::ShowStoreContent(ShopType type, int argument) {
  const std::string_view look = type == ShopType::Treasure ? "Store/Treasure" : "UIStoreContentBase";
  UIManager::Add<UIStoreContentBase>({.Template = look}, this, type, argument);
  SetUIVisible(false);
}
