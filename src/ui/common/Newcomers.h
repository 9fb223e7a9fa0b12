#pragma once

#include <vector>

#include "app/openers/WarriorOpeners.h"
#include "data/ProductStack.h"
#include "platform/base/DateTime.h"

class UIAvatarRecruit;

// Handles the warriors among a player's rewards. A warrior that his tribe already has is replaced by goods.
class Newcomers {
 public:
  Newcomers();                                // for rewards that the player has just earned
  explicit Newcomers(DateTime action_start);  // warriors who have joined the tribe since this time are new

  // Computes what the tribe gets: goods if `reward` is a warrior that the tribe already has, otherwise `reward` itself.
  ProductStack Receive(const ProductStack& reward);
  // Opens the screen that presents a warrior. If the tribe already has him, sets `reward` to the goods that it gets
  // instead.
  UIAvatarRecruit* Present(ProductStack& reward, RecruitView view);

 private:
  bool IsNewInTribe(int warrior_proto_id);

  DateTime m_action_start;  // a warrior who joined the tribe before this time is not new
  // Whether the player himself opens the next screen that presents a warrior. If not, the screen ignores taps at first.
  bool m_is_opened_by_player = true;
  std::vector<int> m_joined;  // row IDs of the new warriors among the rewards so far
};
