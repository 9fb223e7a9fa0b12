#include "model/tribe/OrderInst.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/social/ShareInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Random.h"

ProductStacks OrderInst::Products() const { return MakeStacks(ProductIDs, ProductNums); }
std::optional<ProductStacks> OrderInst::Rewards() const {
  return RewardIDs && RewardNums ? std::optional(MakeStacks(*RewardIDs, *RewardNums)) : std::nullopt;
}

AvatarInst* OrderInst::MyAvatarInst() const {
  return MyType() == OrderType::Warrior ? LookUpOwner<AvatarInst>(OrderFromID) : nullptr;
}

// Orders come from the tribe's warriors or from other players. Only a warrior's order has a table row.
const OrderData* OrderInst::MyData() const {
  if (m_row || ProtoID <= 0) return m_row;
  const AvatarInst* avatar = MyAvatarInst();
  const auto* rows = avatar ? DataBank().OrderDB.Find(avatar->ProtoID) : nullptr;
  if (!rows) return nullptr;
  const auto row = std::ranges::find(*rows, ProtoID, &OrderData::ID);
  if (row != rows->end()) m_row = &*row;
  return m_row;
}

float OrderInst::RemainDeleteTime() const {
  return CommonManager::TimeLeft(CommonManager::MyCommonData().RejectOrderDeleteTime, RejectTime());
}
void OrderInst::SetRemainDeleteTime(float seconds) {
  RejectTimeOA = CommonManager::SecondsFromNow(seconds - CommonManager::MyCommonData().RejectOrderDeleteTime);
}

bool OrderInst::ChangeStatus(OrderState new_state) {
  if (State == new_state) return false;
  State = new_state;
  if (new_state != OrderState::None) RejectTimeOA = CommonManager::CurDateTimeOA();
  UpdateToDB();
  return true;
}

namespace {

// Raises the attributes of a warrior whose order is fulfilled. The order's row says which attributes, and by how much.
void Strengthen(AvatarInst& warrior, const OrderData& order) {
  for (const AttribType attribute :
       {AttribType::HP, AttribType::HPRecover, AttribType::MP, AttribType::MPRecover, AttribType::MoveSpeed,
        AttribType::AttSpeed, AttribType::AttPhysx, AttribType::AttMagic, AttribType::DefMagic, AttribType::DefPhysx,
        AttribType::DeDef, AttribType::Food, AttribType::FoodRecover, AttribType::Cost}) {
    const float gain = order.GetAttribValueByType(attribute);
    if (gain > 0) warrior.AddAttribInstValueByOrder(attribute, gain);
  }
  warrior.Convert1stTo2ndAttribs();  // updates the warrior's fighting values
}

// Ends another player's request for help, because the tribe `helper` has sent the goods.
void FinishRequest(int request_id, TribeInst& helper) {
  if (ShareInst* request = ShareInfo::GetInst(request_id)) {
    request->RemoveShareCount();  // the helper no longer works on the request
    request->TryFinishShare(helper.ID);
  }
  helper.RemoveIgnoreShares(request_id);
}

}  // namespace

// Completes an order after the tribe has delivered the goods. The tribe gets the rewards. If one of its warriors has
// placed the order, he becomes stronger.
bool OrderInst::FinishOrder(std::optional<ProductStacks>& reward_list) {
  reward_list = std::nullopt;
  TribeInst* tribe = MyTribeInst();
  const bool is_closed = State == OrderState::Finished || State == OrderState::Rejected;
  if (is_closed || !tribe || tribe->GetRemainOrderCount() < 1) return false;

  const OrderData* row = MyData();
  AvatarInst* warrior = MyAvatarInst();
  if (row && warrior) Strengthen(*warrior, *row);
  reward_list = Rewards();
  if (reward_list) tribe->AddStorage(*reward_list, DiamondEventType::OrderFinish);
  tribe->PlusFinishOrderCount();
  ChangeStatus(OrderState::Finished);
  if (MyType() == OrderType::HelpMe) FinishRequest(/*request_id=*/OrderFromID, *tribe);
  OnOrderInstFinish(*this);
  return true;
}

// Removes the order immediately. With `use_diamonds`, the tribe pays for the waiting time that is left; otherwise, it
// pays nothing.
bool OrderInst::DeleteOrder(bool use_diamonds) {
  const float seconds_to_wait = State == OrderState::Finished ? 0 : RemainDeleteTime();
  if (use_diamonds && seconds_to_wait > 0) {
    TribeInst* tribe = MyTribeInst();
    if (!tribe || !tribe->SkipWait(seconds_to_wait, DiamondEventType::OrderRemove)) return false;
  }
  if (!OrderInfo::RemoveInst(*this, /*delete_db=*/true)) return false;
  if (MyType() == OrderType::HelpMe) {  // the order was another player's request for help
    if (ShareInst* request = ShareInfo::GetInst(OrderFromID)) request->RemoveShareCount();
  }
  return true;
}

// Creates an order that comes from a warrior or from another player. Only a warrior's order has a table row
// (`proto_id`).
OrderInst* OrderInfo::GenerateOrderInst(OrderType otype, int tribe_inst_id, int order_from_id, int proto_id,
                                        const ProductStacks& product_list, const ProductStacks& reward_list) {
  const TribeInst* tribe = TribeInfo::GetInst(tribe_inst_id);
  if (!tribe || DataBank().GetValidProductsByHomeGrade(tribe->Grade).empty()) return nullptr;
  OrderInst* order = CreateNew(proto_id, tribe_inst_id);
  order->Type = otype;
  order->OrderFromID = order_from_id;
  order->CreateTimeOA = CommonManager::CurDateTimeOA();
  SplitStacks(product_list, order->ProductIDs, order->ProductNums);
  SplitStacks(reward_list, order->RewardIDs.emplace(), order->RewardNums.emplace());
  order->UpdateToDB();
  UpdateInst(*order);  // from now on, GetInst finds the order by its id
  return order;
}

ProductStack OrderInfo::GetRandomProduct(const OrderInst& inst, const ProductStacks& product_list) {
  if (product_list.empty()) return {};
  const int index = Random(inst.ID).Next(0, static_cast<int>(product_list.size()));
  return {product_list[static_cast<std::size_t>(index)].ProtoID, Random(inst.ID + 680000LL).Next(1, 6)};
}
