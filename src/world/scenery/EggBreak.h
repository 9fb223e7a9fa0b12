#pragma once

#include <functional>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class GameBehaviour;
class UIPriceItem;

// Breaks eggs for the player. Shows the rewards when the server has answered and the effect, such as an explosion, is
// over.
class EggBreak : public Listener {
 public:
  static constexpr int GroupSize = 10;
  static constexpr int EggsIn(int breaks, bool are_groups) { return are_groups ? GroupSize * breaks : breaks; }

  // How many eggs the player wants to break, with which bomb, and how he pays for it.
  struct Order {
    int BombID = 0;        // the bomb that breaks the eggs: its product ID, such as SmallBombProtoID
    bool UseItem = false;  // use a bomb that the tribe has in stock, instead of paying with money or diamonds
    bool Group = false;    // break groups of ten eggs, not single eggs
    int Count = 1;         // the number of eggs or, if Group is set, the number of groups: 1, 10 or 100
  };

  ~EggBreak() override;

  // Calls go_on if the player can pay for the order. If he lacks money, offers to break one egg, or one group of ten
  // eggs, for diamonds.
  static void CheckPrice(GameBehaviour& owner, Order order, std::function<void(Order)> go_on);

  // Shows the price on a button for breaking eggs, or hides the price if is_free is set.
  static void ShowPrice(UIPriceItem& chip, const ProductStack& price, bool is_free = false);

  bool Begin(const Order& order);  // returns false if another order is running, or if the request could not be sent
  void EndEffect();                // call it when the effect of breaking the eggs is over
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
