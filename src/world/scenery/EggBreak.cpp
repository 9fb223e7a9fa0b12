#include "world/scenery/EggBreak.h"

#include "app/openers/DialogOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "platform/ui/touch/Terms.h"
#include "world/scenery/MineEggBlock.h"

namespace {

// Whether breaking the eggs costs nothing, because the player uses a bomb from the tribe's stock or a free bomb.
bool IsFree(TribeInst& tribe, const EggBreak::Order& order) {
  if (order.UseItem) return true;
  if (order.Group || tribe.GetRemainFreeBombTime(order.BombID) > 0) return false;
  return order.BombID != CommonManager::SmallBombProtoID || tribe.GetRemainFreeSmallBombCountToday() > 0;
}

// Sends the order to the server. The protocol has a separate message for each possible Count: 1, 10 and 100.
PendingRequest Submit(const EggBreak::Order& order) {
  switch (order.Count) {
    case 1:
      return ActivityMessages::SubmitDoBreakEgg(order.BombID, order.UseItem, order.Group);
    case 10:
      return ActivityMessages::SubmitDoBreakEgg2(order.BombID, order.UseItem, order.Group);
    case 100:
      return ActivityMessages::SubmitDoBreakEgg3(order.BombID, order.UseItem, order.Group);
    default:
      return {};
  }
}

}  // namespace

EggBreak::~EggBreak() {
  if (m_is_running) MineEggBlock::OnMineEggBlockBombing(/*start=*/false);
}

// Calls go_on if the player can pay. Otherwise shows a dialog, which may offer to replace missing money by diamonds.
void EggBreak::CheckPrice(GameBehaviour& owner, Order order, std::function<void(Order)> go_on) {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const std::optional<ProductStack> price = tribe->GetBombPrice(order.BombID, order.Group, order.Count);
  const bool can_pay = price && tribe->ValidStorage(*price);
  if (IsFree(*tribe, order) || can_pay) return go_on(order);

  // If the player pays with diamonds instead of money, he can break only one egg or one group of eggs at a time.
  order.Count = 1;
  const std::optional<ProductStack> price_of_one = tribe->GetBombPrice(order.BombID, order.Group, order.Count);
  const bool is_small_bomb = order.BombID == CommonManager::SmallBombProtoID;  // costs money, others cost diamonds
  if (!is_small_bomb || !price_of_one) return UIManager::ShowDiamondNotEnoughDialog();
  UIDiamondInstead* offer = UIManager::Replace<UIDiamondInstead>(&owner, ProductStacks{*price_of_one});
  if (offer) owner.Listen(offer->OnPurchaseConfirm, [order, go_on = std::move(go_on)] { go_on(order); });
}

void EggBreak::ShowPrice(UIPriceItem& chip, const ProductStack& price, bool is_free) {
  chip.CreateCost(price);
  chip.Object().Show(!is_free);
  if (Terms* terms = chip.GetAbove<Terms>())
    terms->NeedsSecondTap = !is_free && price.ProtoID == CommonManager::DiamondProductID;
}

// Asks the server to break the eggs. Meanwhile, the caller has to show an effect, and to call EndEffect at its end.
bool EggBreak::Begin(const Order& order) {
  if (m_is_running) return false;
  m_request = Submit(order);
  if (!m_request) return false;
  m_order = order;
  m_is_running = m_is_showing_effect = true;
  Listen(ActivityMessages::OnDoBreakEggData, &EggBreak::OnDoBreakEggData);
  // If the request fails, OnDoBreakEggData is not raised. So TryFinish also checks in each frame whether the request is
  // over.
  Listen(Engine::OnFrameEnd, &EggBreak::TryFinish);
  MineEggBlock::OnMineEggBlockBombing(/*start=*/true);  // hides the heads-up display
  return true;
}

void EggBreak::EndEffect() {
  m_is_showing_effect = false;
  TryFinish();
}

void EggBreak::OnDoBreakEggData(int hammer_id, bool group, const ProductStacks& rewards) {
  m_order.BombID = hammer_id;
  m_order.Group = group;
  m_reward_list = rewards;
  TryFinish();
}

// Shows the rewards for the broken eggs, unless the effect or the request is still running.
void EggBreak::TryFinish() {
  constexpr std::size_t MaxShown = 10;  // 100 breaks can bring hundreds of rewards
  const bool is_waiting_for_server = static_cast<bool>(m_request);
  if (!m_is_running || m_is_showing_effect || is_waiting_for_server) return;
  m_is_running = false;
  StopListening();
  ProductStacks rewards = std::exchange(m_reward_list, {});
  const bool has_several_breaks = m_order.Count > 1;
  if (has_several_breaks && rewards.size() > MaxShown) rewards.resize(MaxShown);
  if (!rewards.empty()) UIManager::ShowUIGetRewardEgg(rewards, m_order.BombID, m_order.Group, m_order.Count);
  MineEggBlock::OnMineEggBlockBombing(/*start=*/false);  // lets the heads-up display appear again
}
