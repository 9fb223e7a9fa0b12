#pragma once

#include <functional>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class GameBehaviour;
class UIPriceItem;

// The breaking of eggs, one at a time. The rewards are shown when both the effect has ended and the answer has come.
// MineEggBlock::OnMineEggBlockBombing tells of the beginning and of the end, however it ends.
class EggBreak : public Listener {
 public:
  static constexpr int GroupSize = 10;
  static constexpr int EggsIn(int breaks, bool are_groups) { return are_groups ? GroupSize * breaks : breaks; }

  struct Order {
    int HammerID = 0;
    bool UseItem = false;  // a hammer from the store
    bool Group = false;
    int Count = 1;  // 1, 10 or 100
  };

  ~EggBreak() override;

  // Goes on with the order if it is free or can be paid. For the small bomb, diamonds are offered in place of its
  // price: then one egg is broken.
  static void Afford(GameBehaviour& owner, Order order, std::function<void(Order)> go_on);

  // On the button of an order. Once that is neither free nor costs a hammer, it waits for a hand that breaks on and on.
  static void ShowPrice(UIPriceItem& chip, const ProductStack& price, bool is_free = false);

  bool Begin(const Order& order);  // false during another, and when nothing could be sent
  void EndEffect();
  bool IsShowingEffect() const { return m_is_showing_effect; }

 private:
  void OnDoBreakEggData(int hammer_id, bool group, const ProductStacks& rewards);
  void TryFinish();

  bool m_is_running = false;
  bool m_is_showing_effect = false;
  PendingRequest m_request;
  Order m_order;
  ProductStacks m_reward_list;
};
