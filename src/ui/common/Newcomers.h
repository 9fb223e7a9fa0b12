#pragma once

#include <vector>

#include "app/openers/WarriorOpeners.h"
#include "data/ProductStack.h"
#include "platform/base/DateTime.h"

class UIAvatarRecruit;

// Finds the new warriors among the rewards of one player action, such as a battle. If the tribe already
// has a warrior, it gets goods instead.
class Newcomers {
 public:
  // Estimates when the player began the action that has brought the rewards.
  Newcomers();
  explicit Newcomers(DateTime action_start);  // for the rewards of an action that began at this time

  // Returns the reward or, for a warrior that the tribe already has, the goods that he costs. Adds nothing to the
  // stock.
  ProductStack Receive(const ProductStack& reward);
  // Opens the screen that presents a warrior. If the tribe already has him, sets `reward` to the goods that it gets
  // instead.
  UIAvatarRecruit* Present(ProductStack& reward, RecruitView view);

 private:
  bool IsNewInTribe(int warrior_proto_id);

  DateTime m_action_start;  // a warrior who joined the tribe before this time is not new
  // Whether the next screen that presents a warrior counts as opened by the player. If not, the screen ignores taps
  // until the player has had the time to see it.
  bool m_is_asked_for = true;
  std::vector<int> m_joined;  // row IDs of the new warriors among the rewards so far
};
