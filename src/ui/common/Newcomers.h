#pragma once

#include <vector>

#include "app/openers/WarriorOpeners.h"
#include "data/ProductStack.h"
#include "platform/base/DateTime.h"

class UIAvatarRecruit;

// Handles the warriors among the rewards of one player action, such as a battle. For a warrior that it already has, the
// tribe gets his price instead, usually spirits. The server adds new warriors to the tribe before the rewards are
// shown, so the time at which a warrior joined tells whether he is new.
class Newcomers {
 public:
  Newcomers();  // for rewards that have just arrived; estimates when the player did what brought them
  explicit Newcomers(DateTime action_start);

  // Returns the reward. If it is a warrior that the tribe already has, returns his price instead.
  ProductStack Receive(const ProductStack& reward);
  // If the reward is a warrior, opens the screen that presents him, and replaces the reward by his price if the tribe
  // already has him. Returns null for any other reward.
  UIAvatarRecruit* Present(ProductStack& reward, RecruitView view);

 private:
  bool IsNewInTribe(int warrior_proto_id);

  DateTime m_action_start;
  bool m_is_asked_for = true;  // false if the next screen opens by itself
  std::vector<int> m_joined;   // the kinds of warriors that this action has brought; a second one is not new
};
