#pragma once

#include <vector>

#include "app/openers/WarriorOpeners.h"
#include "data/ProductStack.h"
#include "platform/base/DateTime.h"

class UIAvatarRecruit;

// Handles the warriors among the rewards of one player action, such as a battle. If the tribe already has a warrior, it
// gets the goods that he costs instead, usually spirits. The server adds new warriors to the tribe before the client
// shows the rewards. So a warrior is new if he has joined the tribe since the action began.
class Newcomers {
 public:
  // Use this constructor if you do not know when the player began the action that has brought the rewards, such as
  // opening an egg. It estimates the time when the action began.
  Newcomers();
  explicit Newcomers(DateTime action_start);  // for the rewards of an action that began at this time

  // Returns what the tribe gets for this reward: the reward itself or, for a warrior that the tribe already has, the
  // goods that he costs. Does not add them to the tribe's stock.
  ProductStack Receive(const ProductStack& reward);
  // If the reward is a warrior, opens the screen that presents him. If the tribe already has this warrior, also changes
  // `reward` to the goods that he costs, which the tribe gets instead. Returns null if the reward is no warrior.
  UIAvatarRecruit* Present(ProductStack& reward, RecruitView view);

 private:
  bool IsNewInTribe(int warrior_proto_id);

  DateTime m_action_start;  // a warrior who joined the tribe before this time is not new
  // Whether the next screen that presents a warrior counts as opened by the player. If not, the screen ignores taps
  // until the player has had the time to see it.
  bool m_is_asked_for = true;
  // The new warriors among the rewards so far, by the IDs of their table rows. If these rewards contain the same
  // warrior again, the tribe gets the goods that he costs instead.
  std::vector<int> m_joined;
};
