#pragma once

#include <vector>

#include "app/openers/WarriorOpeners.h"
#include "data/ProductStack.h"
#include "platform/base/DateTime.h"

class UIAvatarRecruit;

// The warriors among rewards. Who was in the tribe before the deed comes as what his product row names.
class Newcomers {
 public:
  Newcomers();  // by a deed that the server has just answered
  explicit Newcomers(DateTime begin_of_deed);

  ProductStack Receive(const ProductStack& reward);  // gives what has come
  // The same, and presents the warrior. Null for any other reward.
  UIAvatarRecruit* Present(ProductStack& reward, RecruitView view);

 private:
  bool Joins(int warrior_proto_id);

  DateTime m_begin_of_deed;
  bool m_is_asked_for = true;  // who is presented next, by the finger that did the deed or has sent off the last
  std::vector<int> m_joined;   // the next of their kind finds them there
};
