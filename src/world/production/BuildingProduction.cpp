#include "world/production/BuildingProduction.h"

#include "app/Common.h"
#include "app/openers/BuildingOpeners.h"
#include "model/base/CommonManager.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"
#include "world/production/BuildingProductItem.h"

COMPONENT(BuildingProduction)

namespace {

constexpr int NoPicture = 0, PictureOfStock = 1;  // see ShowProductPicture

}  // namespace

void BuildingProduction::RegDelegates() {
  Building::RegDelegates();
  ListenForOwnRecord(BuildingInfo::OnBuildingStorageUpdate, &BuildingProduction::ShowStock);
  // The stock also changes when the server sends a stack of goods. OnBuildingStorageUpdate is not raised then.
  Listen(BuildingMessages::OnGetStorageInstData, [this](const StorageInst& stack) {
    if (IsOwn(stack.BuildingInstID)) ShowStock();
  });
}

void BuildingProduction::OnStartInHome() {
  const std::string who = Name() + ", TribeID = " + std::to_string(MyInst->TribeInstID);
  CommonManager::DebugLog("OnStartInHome = " + who);
  if (!IsIdle()) return;
  TryProducingProducts();
  ShowStock();
  CommonManager::DebugLog("BuildingIdleState = " + who);
}

void BuildingProduction::OnUpdateInHome() {
  constexpr float Interval = 5;
  Building::OnUpdateInHome();
  m_cur_tick_time += m_update_inteval;
  if (m_cur_tick_time < Interval) return;
  m_cur_tick_time = 0;
  if (IsIdle()) TryProducingProducts();
}

// Adds to the building's stock what the building has made since products were last added.
void BuildingProduction::TryProducingProducts() {
  if (!CanSend(Guard::GameWithoutReconnect) || !Common::CheckCurrentMyTribe()) return;
  if (MyInst->TryProduceWithMine() <= 0) return;
  BuildingMessages::SubmitBuildingTryMine(InstID);
  PlaySoundByName(AudioOnFinishProduce);
}

void BuildingProduction::UpdateIdleState() {
  Building::UpdateIdleState();
  UpdateWorkers(CommonManager::WorkerProtoID);
  ShowStock();
}

// A worker has arrived, and now works for this building.
void BuildingProduction::OnCheckInHome(Avatar& avatar) {
  Building::OnCheckInHome(avatar);
  AvatarAIWorker* worker = avatar.CurAIWorker();
  if (!worker || !IsIdle()) return;
  worker->CurBindTarget = this;
  WorkTime = MyInst->GetProduceTime(ProductID());
}

// Lets a worker take a short walk and then return, unless the building gets its goods from a mine.
void BuildingProduction::OnCheckOutHome(Avatar& avatar) {
  const bool works_here = MyData()->MineBuildingID == 0 && IsIdle() && IsWorker(avatar);
  Building::OnCheckOutHome(avatar);
  AvatarAIWorker* worker = works_here ? avatar.CurAIWorker() : nullptr;
  if (!worker) return;
  worker->BackToHome();
  worker->RandomWalk(CurPos().x - WalkExtendLeft, CurPos().x + WalkExtendRight);
}

// While the building has goods in stock, shows the bubble with which the player collects them, and their picture if the
// template names one.
void BuildingProduction::ShowStock() {
  const int product_id = MyData()->ProductID;
  // A building becomes a building site again if the server refuses to finish it. Its stock is not shown then.
  const bool is_site = MyInst->MyState() == BuildingInstState::InBuild;
  const bool has_stock = !is_site && MyInst->GetStorageByProductID(product_id) > 0;
  ShowProductPicture(has_stock ? PictureOfStock : NoPicture);
  const bool has_bubble = m_cur_product_item && !m_cur_product_item->IsDying();
  if (!has_bubble) {
    const bool can_collect = IsIdle() && HomeManager::Instance && Common::CheckCurrentMyTribe();
    if (has_stock && can_collect) m_cur_product_item = UIManager::ShowGatherProductItem(*this, product_id);
  } else if (has_stock) {
    m_cur_product_item->Refresh();
  } else {
    m_cur_product_item->Object().Destroy();
  }
}

// Selects the picture of the product that is shown on the building: PictureOfStock or NoPicture.
void BuildingProduction::ShowProductPicture(int number) {
  if (number == NoPicture) {
    if (m_product_picture) m_product_picture->Destroy();
    m_product_picture = nullptr;
    return;
  }
  if (!m_product_picture) m_product_picture = PrefabProductMakeup.Create(ProductRootPoint.Get());
  Sprite* sprite = m_product_picture ? m_product_picture->GetBelow<Sprite>() : nullptr;
  if (!sprite || sprite->SpriteName().empty()) return;
  // The name of a picture ends with its number, a single digit.
  const std::string name_without_number = sprite->SpriteName().substr(0, sprite->SpriteName().size() - 1);
  sprite->SetSprite(name_without_number + std::to_string(number));
  sprite->TakeNaturalSize();
}
