#include "ui/home/goods/UIWarehouse.h"

#include "app/openers/GoodsOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/base/Sort.h"

COMPONENT(UIWarehouse)
COMPONENT(UIWareHouseBtn)

UIGameBehavier* UIManager::ShowWarehouse(Building*) { return Show<UIWareHouseBtn>(); }

UIGameBehavier* UIManager::ShowBag(Building* building) {
  const Opening bag{.Template = "UIBag"};
  return building ? Show<UIWarehouse>(bag, *building) : Show<UIWarehouse>(bag);
}

// Prepares the tabs, one for each type in BtnTypeList.
void UIWarehouse::Created() {
  UIBuilding::Created();
  Listen(TribeInfo::OnTribeProductsUse, &UIWarehouse::OnTribeProductsUse);
  Listen(BuildingMessages::OnGetStorageInstData, &UIWarehouse::UpdateCounts);
  FillWidgets(BtnGroupList, BtnTypeList, [this](Button& tab, ProductType type) {
    SetText(tab.GetBelow<Label>(), Texts::Get(type.Name()));
    Listen(tab.OnClick, [this, type] { SelectGroup(type); });
  });
  if (!BtnTypeList.empty()) CurGroupType = BtnTypeList.front();
}

void UIWarehouse::Destroyed() {
  UIBuilding::Destroyed();
  UIManager::CloseProductInfo();
}

void UIWarehouse::Refresh() {
  UIBuilding::Refresh();
  ShowMask();
  Rebuild();
}

void UIWarehouse::SelectGroup(ProductType type) {
  if (CurGroupType == type) return;
  CurGroupType = type;
  Rebuild();
}

// Lists the goods of the selected tab, and scrolls to the top of the list. A tap on a product opens its description.
void UIWarehouse::Rebuild() {
  UIManager::CloseProductInfo();
  m_cur_item_list.Rebuild(PrefabProductItem, ProductRoot, StoredGoods(), [this](UIPriceItem& chip, ProductStack stack) {
    chip.Create(stack);
    chip.Object().SetName("Stored_" + std::to_string(stack.ProtoID));
    if (Button* button = chip.GetBelow<Button>()) {
      ReplaceListeners(button->OnClick, [this, product = chip.MyData()] { OnClickItem(product); });
    }
  });
  if (UIScrollItemParentRoot) UIScrollItemParentRoot->Reset();
  SetShown(UILabelEmpty, m_cur_item_list.empty());
  const auto selected_tab = std::ranges::find(BtnTypeList, CurGroupType) - BtnTypeList.begin();
  SelectTab(BtnGroupList, selected_tab);
}

// Returns the goods in the tribe's store that the selected tab lists, sorted by type and required grade.
ProductStacks UIWarehouse::StoredGoods() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const BuildingInst* store = OwnerInst();
  if (!store && tribe) store = tribe->MyStoreBuilding();
  if (!store) return {};
  ProductStacks goods;
  for (const StorageInst* stack : store->Products()) {
    const ProductData* product = stack->MyData();
    if (stack->Count > 0 && product && IsListed(*product)) goods.push_back({stack->ProtoID, stack->Count});
  }
  StableSort(goods, [](const ProductStack& a, const ProductStack& b) {
    const ProductData &first = *a.MyData(), &second = *b.MyData();
    return std::pair(first.Type, first.BuildingGrade) < std::pair(second.Type, second.BuildingGrade);
  });
  return goods;
}

bool UIWarehouse::IsListed(const ProductData& product) const {
  const ProductType type = product.MyType();
  if (product.IsWarehouseProduct() != IsWarehouse) return false;  // this panel shows either the warehouse or the bag
  if (type == ProductType::Money || type == ProductType::Woods) return false;  // the heads-up display shows them
  const bool is_tab_for_all_types = CurGroupType == ProductType::None;
  return is_tab_for_all_types || type == CurGroupType;
}

void UIWarehouse::OnTribeProductsUse(TribeInst& tribe, int product_id) {
  const ProductData* product = DataBank().GetProductData(product_id);
  if (tribe.ID == AccountInfo::TribeInstID && product && product->IsWarehouseProduct() == IsWarehouse) UpdateCounts();
}

// Updates the counts and removes products that are used up. Adds no new products.
void UIWarehouse::UpdateCounts() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  // Loops over a copy, because Remove changes the list.
  for (const Ref<UIPriceItem>& chip : std::vector(m_cur_item_list.begin(), m_cur_item_list.end())) {
    const int count = tribe->GetRemainProductStorage(chip->ProductID());
    if (count > 0) {
      chip->Create({chip->ProductID(), count});
    } else {
      m_cur_item_list.Remove(*chip);
    }
  }
  RowRoot(ProductRoot).Arrange();
  SetShown(UILabelEmpty, m_cur_item_list.empty());
}

void UIWarehouse::OnClickItem(const ProductData* product) const {
  if (IsWarehouse) {
    UIManager::ShowWarehouseProdInfo(product);
  } else {
    UIManager::ShowResourceBagProdInfo(product);
  }
}

// --- the panel with tabs ---

void UIWareHouseBtn::Start() {
  UIGameBehavier::Start();
  ShowMask();  // behind the whole panel, so that the mask does not cover the tabs
  for (int tab = 0; tab < std::ssize(PrefabWareHouseBtnList); ++tab) {
    Listen(PrefabWareHouseBtnList[tab]->OnClick, [this, tab] { ShowTab(tab); });
  }
  ShowTab(0);
}

void UIWareHouseBtn::ShowTab(int tab) {
  if (tab < 0 || tab >= std::ssize(PrefabWareHouseList)) return;
  SelectTab(PrefabWareHouseBtnList, tab);
  if (_curTab) _curTab->Destroy();
  _curTab = PrefabWareHouseList[tab].Create(ContentRoot.Get());
  if (UIGameBehavier* content = _curTab ? _curTab->Get<UIGameBehavier>() : nullptr) content->ParentUIObj = this;
}
