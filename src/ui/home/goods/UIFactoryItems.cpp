#include "ui/home/goods/UIFactoryItems.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/SmallTexts.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/base/Number.h"
#include "ui/home/goods/Producers.h"
#include "ui/home/goods/UIFactory.h"
#include "world/WorldManager.h"
#include "world/production/BuildingFactory.h"

COMPONENT(UIFactoryIcon)
COMPONENT(UIFactoryWorkItem)
COMPONENT(UIFactoryInfoBase)
COMPONENT(UIProductQueueAdd)

namespace {

bool IsLockedIn(const Building* factory, const ProductData& product) {
  return factory && factory->MyInst && factory->MyInst->Grade < product.BuildingGrade;
}

bool IsMadeInVillage(ProductType type) {
  using enum ProductType::Values;
  return type == Money || type == Woods || type == Bread || type == BBQ || type == Soup || type == Tool ||
         type == Animal;
}

void ShowAtNaturalSize(const Ref<Sprite>& sprite, const ProductData& product) {
  UIPriceItem::ShowIcon(sprite, product);
  if (sprite) sprite->TakeNaturalSize();
}

// Shows one chip for each ingredient of the product, in a line. `step` is the distance from one chip to the next.
void ShowIngredients(RowList<UIPriceItem>& chips, const Template<UIPriceItem>& prefab, const RowRoot& root,
                     const ProductData& product, const Vec3& step, CostText text) {
  chips.Rebuild(prefab, root, product.StorageInstList(), [&](UIPriceItem& chip, const ProductStack& ingredient) {
    chip.CreateCost(ingredient, text);
    chip.Object().Position = step * static_cast<float>(chips.size() - 1);
  });
}

}  // namespace

// --- a product in the factory's list of products ---

void UIFactoryIcon::Created() {
  UIBuildingItem::Created();
  Listen(BuildingFactory::OnBuildingFactoryResourceChange, &UIFactoryIcon::ShowIngredientsAndDemand);
}

// Describes the product. If it is locked, shows the grade that the factory needs for it.
void UIFactoryIcon::Create(Building* owner, UIBuilding* owner_ui, int id) {
  UIBuildingItem::Create(owner, owner_ui, id);
  ProductID = id;
  m_product_data = DataBank().GetProductData(id);
  if (!m_product_data) return;
  const ProductData& product = *m_product_data;
  const bool is_locked = IsLockedIn(owner, product);
  SetShown(UILabelLock, is_locked);
  if (is_locked) SetText(UILabelLock, Texts::Get("NeedBuildinGrade"), owner->MyData()->Name, product.BuildingGrade);
  SetShown(UIBtnMsgClick, !is_locked);
  SetText(UILabelName, product.Name);
  SetText(UILabelInfo, product.Info);
  ShowTime(UILabelTime, ToInt(product.ProduceTime));
  ShowAtNaturalSize(UISpriteIcon, product);
  ShowIngredientsAndDemand();
}

void UIFactoryIcon::ShowIngredientsAndDemand() {
  if (!m_product_data) return;
  ShowIngredients(m_cur_item_obj_list, PrefabResourceNeedItem, ResourceNeedRoot, *m_product_data, {135, 0},
                  CostText::Plain);
  const int missing = IsLockedIn(OwnerBuilding.Get(), *m_product_data) ? 0 : MissingForOrders();
  SetShown(UILabelNeedNum, missing > 0);
  SetText(UILabelNeedNum, "需要×{0}", missing);
}

// Returns how many more pieces of this product the open orders need than are in stock and in the queue. Each slot of
// the queue counts as one piece.
int UIFactoryIcon::MissingForOrders() const {
  const auto* panel = dynamic_cast<const UIFactory*>(OwnerUI.Get());
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!panel || !tribe || !OwnerBuilding || !OwnerBuilding->MyInst) return 0;
  const auto asked = panel->OrderProductsNeedCount().find(ProductID);
  if (asked == panel->OrderProductsNeedCount().end()) return 0;
  const auto slots_in_queue =
      std::ranges::count(OwnerBuilding->MyInst->ProduceQueueList(), ProductID, &QueueInst::ProtoID);
  const int in_stock = tribe->GetRemainProductStorage(ProductID);
  const int still_needed = AmountLeft(/*limit=*/asked->second, /*used=*/in_stock);
  return still_needed - static_cast<int>(slots_in_queue);
}

void UIFactoryIcon::OnClickFactoryProduce() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (const BuildingInst* store = tribe ? tribe->MyStoreBuilding() : nullptr) {
    BuildingMessages::SubmitFactorNow(store->ID, ProductID);
  } else {
    CommonNetwork::BeginWarning("没有仓库?");
  }
}

// --- a product in the queue ---

void UIFactoryWorkItem::Create(Building& owner, UIBuilding& owner_ui, QueueInst& slot) {
  constexpr float TickTime = 0.1f;
  Create(&owner, &owner_ui, slot.ProtoID);
  UpdataSlot(slot);
  if (UISliderProgress) m_tick = Every(TickTime, &UIFactoryWorkItem::UpdateProgress);
}

// Shows the product in a slot of the production queue: its icon, its count and, if it is being made now, its progress.
// The slot can be empty.
void UIFactoryWorkItem::UpdataSlot(QueueInst& slot) {
  MyProduceSlot = &slot;
  ProductID = slot.ProtoID;
  const ProductData* product = DataBank().GetProductData(ProductID);
  SetShown(UISpriteIcon, product != nullptr);
  SetShown(UIBtnFinish, product && slot.IsProducing);
  SetText(UILabelCount, product ? FormatText("x{0}", slot.Count) : "");
  if (!product) return SetText(UILabelName, Texts::Get("Empty"));
  UIPriceItem::ShowIcon(UISpriteIcon, *product);
  if (slot.IsProducing) UpdateProgress();
}

void UIFactoryWorkItem::UpdateProgress() {
  const BuildingInst* factory = OwnerBuilding ? OwnerBuilding->MyInst : nullptr;
  if (!factory) return;
  const float total = factory->GetProduceTime(factory->ProductID), left = factory->RemainTime();
  SetValue(UISliderProgress, Fraction(total - left, total));
  ShowTime(UILabelRemainTime, ToInt(left));
}

void UIFactoryWorkItem::OnClickMinus() {
  BuildingInst* factory = OwnerBuilding ? OwnerBuilding->MyInst : nullptr;
  if (!factory || !MyProduceSlot || !CanSend()) return;
  const int slot_id = MyProduceSlot->ID;  // read first, because the next call may replace MyProduceSlot
  if (factory->ReduceItemInProduceQueue(slot_id, /*finish_produce=*/false)) {
    BuildingMessages::SubmitRemoveProductQueue(factory->ID, slot_id, /*return_money=*/false);
  }
}

void UIFactoryWorkItem::OnClickFinish() {
  auto* factory = dynamic_cast<BuildingFactory*>(OwnerBuilding.Get());
  if (factory) factory->TryFinishProduce(/*use_diamond=*/true, /*only_top=*/false);
}

// --- the page that describes a product ---

// Describes the product: its name, production time and ingredients.
void UIFactoryInfoBase::Create(const Building* owner, int pid) {
  constexpr Vec3 OneBelowTheOther{0, -60};
  const ProductData* product = DataBank().GetProductData(pid);
  m_is_enable = product && !IsLockedIn(owner, *product);
  m_cur_lock_obj.Clear();
  if (!product) return;
  if (!m_is_enable) ShowLock(*owner->MyData(), *product);  // owner is not null: only a factory can lock a product
  ShowAtNaturalSize(UISpriteIcon, *product);
  SetText(UILabelName, product->Name);
  SetText(UILabelInfo, product->Info);
  SetShown(UILabelTime, product->ProduceTime > 0);
  ShowTime(UILabelTime, CeilToInt(product->ProduceTime));
  ShowIngredients(m_cur_item_obj_list, PrefabProductItem, ResourceRoot, *product, OneBelowTheOther,
                  CostText::WithStock);
  ShowProducerButton(*product);
}

void UIFactoryInfoBase::ShowLock(const BuildingData& factory, const ProductData& product) {
  UILockItem* lock = m_cur_lock_obj.Add(PrefabLockItem, LockRoot);
  if (lock) lock->Create(factory.Name, product.BuildingGrade, /*is_short=*/true);
}

// For products that buildings of the village make, shows the button that leads to such a building.
void UIFactoryInfoBase::ShowProducerButton(const ProductData& product) {
  const bool is_offered = GoRoot && IsMadeInVillage(product.MyType());
  SetShown(GoRoot, is_offered);
  if (is_offered) {
    if (Building* producer = FindProducer(product)) m_producer = producer;
  }
  SetShown(UIBtnGo, is_offered && m_producer);
}

void UIFactoryInfoBase::OnClickGo() {
  if (!m_producer || !WorldManager::Instance) return;
  Object().Destroy();
  UIManager::ClearUIs();
  WorldManager::Instance->MoveCameraToTarget(*m_producer, 0.5f);
  Common::ShowIndicator(&m_producer->Object());
}

// --- the button that buys another place in the production queue ---

void UIProductQueueAdd::Create(SceneObject& father, const std::string& func_name, int diamonds) {
  if (!BtnDiamond) return;
  SetText(LableNeedDiamond, diamonds);
  ReplaceListeners(BtnDiamond->OnClick, [this, target = Ref(father), func_name] {
    if (target) target->Send(func_name, &BtnDiamond->Object());
  });
}
