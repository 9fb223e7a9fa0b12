#include "world/scenery/TributeBoat.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "world/HomeManager.h"

COMPONENT(TributeBoat)

bool TributeBoat::IsTributeDue(const TribeInst& tribe, ProductType ptype) {
  return tribe.GetTotalIslandTribute(ptype) >= CommonManager::MyCommonData().MinGatherTributeCount;
}

// Sets what the boat brings, and its path to the shore.
void TributeBoat::Create(ProductType ptype, std::vector<Vec3> path) {
  m_product_type = ptype;
  m_path = std::move(path);
  if (!m_path.empty()) Object().Position = m_path.front();
  if (MyPriceIcon) MyPriceIcon->Create({ptype, 1});
  Listen(TaskMessages::OnGatherTotalIslandTributeData, &TributeBoat::OnGatherTotalIslandTributeData);
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) {
    if (tribe.IsMine() && !m_is_leaving && !IsTributeDue(tribe, m_product_type)) GoAway();
  });
}

void TributeBoat::Start() {
  if (!m_path.empty()) Sail(m_path);
}

// Lets the boat sail along the path, and returns the tween that moves it.
TweenPath& TributeBoat::Sail(std::vector<Vec3> path) {
  constexpr float SailingTime = 10, DelayBeforeStart = 1;
  if (Hull) Hull->Scale.x = path.back().x > Object().Position.x ? -1 : 1;
  TweenPath& voyage = TweenPath::Begin(Object(), SailingTime, std::move(path));
  voyage.Curve = TweenCurve::Linear;
  voyage.Delay = DelayBeforeStart;
  return voyage;
}

void TributeBoat::OnClick() {
  if (!m_is_leaving) TaskMessages::SubmitGatherTotalIslandRes(m_product_type);
}

// The server has answered: shows what the player has gained, or that his store is full.
void TributeBoat::OnGatherTotalIslandTributeData(int product_id, int count) {
  // The boat brings money or wood. For both, the product ID equals the ProductType.
  const bool is_for_this_boat = product_id == m_product_type;
  if (!is_for_this_boat || m_is_leaving) return;
  if (count <= 0) {
    Warn("WarehouseIsFull");
    return;
  }
  Common::PlaySound(m_product_type == ProductType::Money ? AudioClipGatherMoney : AudioClipGatherWoods);
  if (const ProductData* product = DataBank().GetProductData(product_id)) {
    // A text with the name and the amount rises from the boat.
    HomeManager::ShowGain(*Object().Parent(), Object().Position, product->Name, count);
  }
  // The product's icon flies from the boat to the product's counter on the heads-up display.
  if (HomeManager::Instance) HomeManager::Instance->ShowFloatUpResources(product_id, Object().WorldPosition());
  GoAway();
}

// Sails back along the path, and disappears at the end.
void TributeBoat::GoAway() {
  m_is_leaving = true;
  SetShown(MyPriceIcon, false);
  if (m_path.empty()) return Object().Destroy();
  // If the boat has not arrived yet, it sails back along the points that it has already passed.
  const float distance_to_start = (m_path.front() - Object().Position).Length();
  std::vector<Vec3> path(m_path.rbegin(), m_path.rend());
  std::erase_if(path, [&](const Vec3& each) { return (m_path.front() - each).Length() > distance_to_start; });
  ListenOnce(Sail(std::move(path)).OnEnd, [this] { Object().Destroy(); });
}
