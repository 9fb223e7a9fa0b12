#pragma once

#include <functional>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class GameBehaviour;
class UIPriceItem;

// Breaks eggs for the player, with one request at a time. The rewards are shown when the effect is over and the server
// has answered. MineEggBlock::OnMineEggBlockBombing is raised at the beginning and at the end, also if the request
// fails.
class EggBreak : public Listener {
 public:
  static constexpr int GroupSize = 10;
  static constexpr int EggsIn(int breaks, bool are_groups) { return are_groups ? GroupSize * breaks : breaks; }

  // Which eggs the player wants to break, and how he pays for that.
  struct Order {
    int HammerID = 0;      // product ID of the bomb (or hammer) for the eggs, such as SmallBombProtoID
    bool UseItem = false;  // pay with a bomb from the tribe's store, not with money or diamonds
    bool Group = false;    // break groups of ten eggs
    int Count = 1;         // 1, 10 or 100
  };

  ~EggBreak() override;

  // Calls go_on if the order is free or the player can pay for it. Otherwise says that the player has too few diamonds
  // or, for the small bomb, offers a single break for diamonds.
  static void CheckPrice(GameBehaviour& owner, Order order, std::function<void(Order)> go_on);

  // Shows a price on the button for breaking eggs. If it costs diamonds, the button may need a second tap: see
  // Terms::NeedsSecondTap.
  static void ShowPrice(UIPriceItem& chip, const ProductStack& price, bool is_free = false);

  bool Begin(const Order& order);  // returns false if another order is running, or if the request could not be sent
  void EndEffect();                // call it when the effect of breaking is over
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
