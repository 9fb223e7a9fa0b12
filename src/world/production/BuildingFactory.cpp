#include "world/production/BuildingFactory.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "world/HomeManager.h"

COMPONENT(BuildingFactory)

void BuildingFactory::RegDelegates() {
  Building::RegDelegates();
  ListenForOwnRecord(BuildingInfo::OnBuildingStorageUpdate, &BuildingFactory::OnBuildingStorageUpdate);
  ListenForOwnRecord(BuildingInst::OnBuldingInstStartProduce, &BuildingFactory::ShowProduction);
  ListenForOwnRecord(BuildingInst::OnBuldingInstAddQueueNum, &BuildingFactory::OnBuldingInstAddQueueNum);
  ListenForOwnRecord(BuildingInst::OnBuldingInstRemoveQueueNum, &BuildingFactory::OnBuldingInstRemoveQueueNum);
  ListenForOwnRecord(BuildingMessages::OnBuildingFinishProduceData, &BuildingFactory::OnBuildingFinishProduceData);
}

void BuildingFactory::OnStartInHome() {
  OnBuildingStorageUpdate();
  if (!Common::CheckCurrentMyTribe() || ProductID() <= 0 || !IsRecordIdle()) return;
  FinishDueProducts();
  ShowProduction(FirstQueuedProduct());
}

void BuildingFactory::OnGetBuildingInstData() {
  if (!HomeManager::Instance) return;
  if (FirstQueuedProduct() == 0) {
    CloseWorkMarker();
    CloseEffectWorking();
  }
  OnStartInHome();
}

void BuildingFactory::OnUpdateInHome() {
  Building::OnUpdateInHome();
  if (FirstQueuedProduct() > 0) FinishDueProducts();
}

void BuildingFactory::OnBuildingUpgrade() {
  Building::OnBuildingUpgrade();
  ShowProduction(ProductID());
}

void BuildingFactory::ShowUIOperation() {
  if (!IsRecordIdle()) return;
  Building::ShowUIOperation();
  m_cur_ui_obj = UIManager::ShowFactory(*this);
}

// --- the queue ---

int BuildingFactory::FirstQueuedProduct() const {
  const QueueInst* first = MyInst->FindChild<QueueInst>([](const QueueInst&) { return true; });
  return first ? first->ProtoID : 0;
}

// Orders a product, if the queue has room and the tribe can pay for it. The server then adds the product to the queue.
void BuildingFactory::TryInsertProduce(int product_id, bool use_diamond) {
  if (!MyInst->IsProduceQueueValible()) {
    Warn("NoMoreQueue1");
    return;
  }
  const ProductData* product = DataBank().GetProductData(product_id);
  if (!product || !MyTribe()) return;
  const ProductStacks price = product->StorageInstList();
  const bool has_goods = MyTribe()->ValidStorage(price);
  if (!has_goods && !use_diamond) return;
  PayOrOfferDiamonds(*this, price, [this, product_id](PayWith pay_with) {
    if (CanSend() && MyInst->InsertProductSlot(product_id, pay_with)) {  // InsertProductSlot takes the price
      BuildingMessages::SubmitBuildingAddProductSlot(InstID, product_id, pay_with);
    }
  });
}

void BuildingFactory::OnBuldingInstAddQueueNum(int product_id, bool start_produce) {
  if (start_produce || ProductID() == 0) ShowProduction(product_id);
}

void BuildingFactory::OnBuldingInstRemoveQueueNum(QueueInst& slot) {
  if (!slot.IsProducing) return;
  PlaySoundByName(AudioOnFinishProduce);
  CloseWorkMarker();
  CloseEffectWorking();
  OnBuildingFactoryResourceChange();
}

void BuildingFactory::FinishDueProducts() { TryFinishProduce(/*use_diamond=*/false, /*only_top=*/false); }

void BuildingFactory::TryFinishProduce(bool use_diamond, bool only_top) {
  if (ProductID() <= 0) return;
  if (FirstQueuedProduct() == 0) {
    ChangeCurProductID(0);
  } else if (use_diamond || MyInst->RemainTime() <= 0) {
    BuildingMessages::SubmitBuildingFinishWork(InstID, use_diamond, only_top);
  }
}

// The server has answered the request to finish a product. Shows the next product in the queue, or announces the end of
// the work if there is none.
void BuildingFactory::OnBuildingFinishProduceData(bool use_diamond, bool succeeded) {
  if (!succeeded) {
    if (use_diamond) UIManager::ShowDiamondNotEnoughDialog();
    return;
  }
  CloseWorkMarker();
  const int next = FirstQueuedProduct();
  if (next != 0) return ShowProduction(next);
  CloseEffectWorking();
  Announce(Name() + Texts::Get("FinishProdce"));
}

// --- what the player sees and hears while the factory works ---

// Shows that the factory is working: with a marker, an effect and a sound. Does nothing if `product_id` is 0.
void BuildingFactory::ShowProduction(int product_id) {
  if (product_id <= 0 || !IsRecordIdle()) return;  // IsRecordIdle is also true while the factory produces goods
  if (const ProductData* product = DataBank().GetProductData(ProductID())) ShowWorkMarker(product->ID, product->Icon);
  PlayEffectWorking();
  PlaySoundByName(AudioOnStartProduce);
  OnBuildingFactoryResourceChange();
}

void BuildingFactory::PlayEffectWorking() {
  Building::PlayEffectWorking();
  if (CurMoveStep() == MoveStep::None) PlayAnimation("Work");
}

void BuildingFactory::CloseEffectWorking() {
  Building::CloseEffectWorking();
  if (CurMoveStep() == MoveStep::None) PlayAnimation("Idle");
}

// --- finished goods ---

// Moves the finished goods from the building's stock to the tribe's stock.
void BuildingFactory::OnBuildingStorageUpdate() {
  constexpr int WholeStack = 0;
  if (m_is_gathering || !HomeManager::Instance || !Common::CheckCurrentMyTribe()) return;
  // GatherStorageToTribe raises an event that calls this function again. m_is_gathering makes the inner call return
  // immediately.
  m_is_gathering = true;
  for (const StorageInst* stack : MyInst->Products()) {
    if (stack->ProtoID <= 0 || stack->Count <= 0 || !CanSend()) continue;
    const int moved_count = MyInst->GatherStorageToTribe(stack->ProtoID, WholeStack);
    if (moved_count > 0) BuildingMessages::SubmitGatherStorage2Tribe(InstID, {{stack->ProtoID, WholeStack}});
  }
  m_is_gathering = false;
}

void BuildingFactory::OnGatherBuildingStorageData(const ProductStacks& products) {
  Building::OnGatherBuildingStorageData(products);
  OnBuildingFactoryResourceChange();
}
