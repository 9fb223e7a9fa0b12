#pragma once

#include <string>

#include "data/ProductStack.h"
#include "platform/base/Event.h"

// Each of these events is raised by the replies to several kinds of requests.
struct ReplyEvents {
  static inline Event<const std::string& /*text*/> OnWarning;  // a short message for the player
  static inline Event<const ProductStacks&> OnRewards;         // rewards to show in a pop-up; never empty

  static inline Event<> OnGetBalance;           // the tribe's diamonds or power may have changed
  static inline Event<> OnUpDateEquipInstData;  // the equipment of an avatar may have changed
};
