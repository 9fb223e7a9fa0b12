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

// Prepares the tabs, and updates the counts when goods are spent or sold.
void UIWarehouse::Created() {
  UIBuilding::Created();
  Listen(TribeInfo::OnTribeProductsUse, &UIWarehouse::OnTribeProductsUse);
  // After a sale, the server sends the new stack, and OnTribeProductsUse is not raised.
  Listen(BuildingMessages::OnGetStorageInstData, &UIWarehouse::UpdateCounts);
  std::size_t next = 0;
  FillWidgets(BtnGroupList, BtnTypeList, [&](Button& button, ProductType group) {
    SetText(button.GetBelow<Label>(), Texts::Get(group.Name()));
    Listen(button.OnClick, [this, tab = next++] { SelectGroup(tab); });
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

void UIWarehouse::SelectGroup(std::size_t tab) {
  if (CurGroupType == BtnTypeList[tab]) return;
  CurGroupType = BtnTypeList[tab];
  Rebuild();
}

// Lists the goods of the selected tab, from the top.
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
  SelectTab(BtnGroupList, static_cast<int>(std::ranges::find(BtnTypeList, CurGroupType) - BtnTypeList.begin()));
}

// Returns the tribe's stock of the type in the selected tab. Leaves out money and wood, which the heads-up display
// shows, and everything that belongs into the other panel: IsWarehouse is true for the warehouse, and false for the
// bag.
ProductStacks UIWarehouse::StoredGoods() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const BuildingInst* store = OwnerInst();
  if (!store && tribe) store = tribe->MyStoreBuilding();
  if (!store) return {};
  ProductStacks goods;
  for (const StorageInst* stack : store->Products()) {
    const ProductData* product = stack->MyData();
    if (stack->Count <= 0 || !product || product->IsWarehouseProduct() != IsWarehouse) continue;
    const ProductType type = product->MyType();
    if (type == ProductType::Money || type == ProductType::Woods) continue;
    if (CurGroupType == ProductType::None || CurGroupType == type) goods.push_back({stack->ProtoID, stack->Count});
  }
  StableSort(goods, [](const ProductStack& a, const ProductStack& b) {
    return std::pair(a.MyData()->Type, a.MyData()->BuildingGrade) <
           std::pair(b.MyData()->Type, b.MyData()->BuildingGrade);
  });
  return goods;
}

void UIWarehouse::OnTribeProductsUse(TribeInst& tribe, int product_id) {
  const ProductData* product = DataBank().GetProductData(product_id);
  if (tribe.ID == AccountInfo::TribeInstID && product && product->IsWarehouseProduct() == IsWarehouse) UpdateCounts();
}

// Updates the counts, and removes products that are used up. New products do not appear before the player selects
// another tab or opens the panel again, so that they do not push the chips aside while he taps on them.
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
  ShowMask();  // puts the mask behind this panel, too, so that it does not cover the tabs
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
