#pragma once

#include <vector>

#include "app/openers/WarriorOpeners.h"
#include "data/ProductStack.h"
#include "platform/base/DateTime.h"

class UIAvatarRecruit;

// Finds the new warriors among the rewards of one player action, such as a battle. For a warrior that it
// already has, the tribe gets goods instead.
class Newcomers {
 public:
  // Warriors who joined the tribe before the player's action began are not new. The first constructor estimates when
  // the action began.
  Newcomers();
  explicit Newcomers(DateTime action_start);

  // Returns what the tribe gets: goods if the reward is a warrior that it already has, otherwise the reward itself.
  ProductStack Receive(const ProductStack& reward);
  // Opens the screen that presents a warrior. If the tribe already has him, sets `reward` to the goods that it gets
  // instead.
  UIAvatarRecruit* Present(ProductStack& reward, RecruitView view);

 private:
  bool IsNewInTribe(int warrior_proto_id);

  DateTime m_action_start;  // a warrior who joined the tribe before this time is not new
  // If false, the next screen that presents a warrior ignores taps until the player has had time to see it.
  bool m_is_opened_by_player = true;
  std::vector<int> m_joined;  // row IDs of the new warriors among the rewards so far
};
