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

// Returns the buildings of this type that the store sells, as rows of the product table. The grade of the player's
// tribe may still be too low for some of them.
auto BuildingsForSale(int building_type) {
  return DataBank().GetProductsByType(ProductType::Building) |
         std::views::filter([building_type](const ProductData* product) {
           const BuildingData* row = DataBank().GetBuildingData(product->ID);
           return row && row->Type == building_type && BuildingPlan::IsEverForSale(product->ID);
         });
}

}  // namespace

// Opens a shop of the store. `argument` is the type of goods that the player wants to buy, such as ProductType::Money.
// ShopType::None opens the store's first page, which lists the shops.
UIMainStore* UIManager::ShowStore(ShopType type, int argument) {
  const bool wants_diamonds = type == ShopType::Treasure && argument == ProductType::Diamond;
  if (wants_diamonds && !Common::Instance->EnablePaymentState()) {  // payments are switched off
    Warn("PaymentDisable");
    return nullptr;
  }
  ClearUIs();
  // ClearUIs does not close hidden panels, so the store may still exist.
  UIMainStore* store = Find<UIMainStore>();
  if (!store || store->IsDying()) return Replace<UIMainStore>(type, argument);
  store->Create(type, argument);
  return store;
}

// The button is named after its shop, such as "StoreHorse" or "StoreBuilding105". Its picture has the same name.
void UIStoreCatelog::Create(ShopType type, int argument) {
  MyStoreType = type;
  MyArg = argument;
  const std::string shop(type.Name());
  Object().SetName(argument == 0 ? "Store" + shop : FormatText("Store{0}{1}", shop, argument));
  SetSprite(UISpriteIcon, Object().Name());
  SetText(UILabelName, Texts::Get(argument == 0 ? shop : shop + std::string(BuildingType(argument).Name())));
}

// If the button opens a shop for buildings, shows how many of the buildings on sale the tribe can buy now.
void UIStoreCatelog::UpdateStatus() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!UINumsCount || MyStoreType != ShopType::Building || !tribe) return;
  const auto can_be_built = [tribe](const ProductData* product) {
    const BuildingPlan plan(*tribe, product->ID);
    return plan.IsAllowed() && tribe->ValidStorage(plan.Price);
  };
  const int building_type = MyArg;
  const auto count = std::ranges::count_if(BuildingsForSale(building_type), can_be_built);
  UINumsCount->UpdateNums(static_cast<int>(count));
}

void UIMainStore::Created() {
  UIBuilding::Created();
  ShowMask();
}

void UIMainStore::Create(ShopType type, int argument) {
  if (type != ShopType::None) return ShowStoreContent(type, argument);
  Refresh();
  if (m_cur_catelog_list.empty()) CreateShopButtons();
  for (const Ref<UIStoreCatelog>& button : m_cur_catelog_list) button->UpdateStatus();
  OnStoreUpdate(*this);
}

// Creates the buttons that open the shops, in rows of three. A type of building gets no button if none of its buildings
// is for sale.
void UIMainStore::CreateShopButtons() {
  constexpr int NoBuilding = 0, ButtonsInARow = 3;
  struct Shop {
    ShopType Type;
    int SoldBuildingType;
  };
  std::vector<Shop> shops = {{ShopType::Treasure, NoBuilding},
                             {ShopType::Horse, NoBuilding},
                             {ShopType::Building, BuildingType::Production},
                             {ShopType::Building, BuildingType::Factory},
                             {ShopType::Building, BuildingType::Warrior},
                             {ShopType::Building, BuildingType::Defense}};
  std::erase_if(shops, [](const Shop& shop) {
    return shop.Type == ShopType::Building && BuildingsForSale(shop.SoldBuildingType).empty();
  });
  constexpr float Distance = 300;  // between the middles of two buttons
  int index = 0;
  m_cur_catelog_list.Rebuild(PrefabCatelog, ContentRoot, shops, [&](UIStoreCatelog& button, const Shop& shop) {
    button.Create(shop.Type, shop.SoldBuildingType);
    const int column = index % ButtonsInARow, row = index / ButtonsInARow;
    const float x = static_cast<float>(column - 1) * Distance;  // the second column is in the middle
    const float y = Distance / 2 - static_cast<float>(row) * Distance;
    button.Object().Position = {x, y};
    ++index;
    if (button.UIBtnCatelog)
      Listen(button.UIBtnCatelog->OnClick, [this, shop] { ShowStoreContent(shop.Type, shop.SoldBuildingType); });
  });
}

void UIMainStore::ShowStoreContent(ShopType type, int argument) {
  const std::string_view template_name = type == ShopType::Treasure ? "Store/Treasure" : "UIStoreContentBase";
  UIManager::Add<UIStoreContentBase>({.Template = template_name}, this, type, argument);
  SetUIVisible(false);
}
