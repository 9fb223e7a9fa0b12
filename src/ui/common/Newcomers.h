#pragma once

#include <vector>

#include "app/openers/WarriorOpeners.h"
#include "data/ProductStack.h"
#include "platform/base/DateTime.h"

class UIAvatarRecruit;

// Handles the warriors among the rewards of one player action, such as a battle. A warrior that the tribe had before
// the action comes as souls instead. As the server adds new warriors to the tribe before the rewards are shown, the
// time at which a warrior joined tells which of the two is the case.
class Newcomers {
 public:
  Newcomers();  // for an action whose reply has just arrived
  explicit Newcomers(DateTime action_start);

  ProductStack Receive(const ProductStack& reward);  // returns the warrior, or the souls that come instead
  // Does the same and opens the screen that presents the warrior. Returns null for any other reward.
  UIAvatarRecruit* Present(ProductStack& reward, RecruitView view);

 private:
  bool IsNewInTribe(int warrior_proto_id);

  DateTime m_action_start;
  bool m_is_asked_for = true;  // the player has asked for the next screen: by the action, or by closing the last one
  std::vector<int> m_joined;   // the kinds of warriors that this action has brought; a second one comes as souls
};
