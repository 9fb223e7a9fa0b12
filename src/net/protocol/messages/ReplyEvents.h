#pragma once

#include <string>

#include "data/ProductStack.h"
#include "platform/base/Event.h"

// What replies of all families tell. In every event of a reply, a list that did not come is an empty one.
struct ReplyEvents {
  static inline Event<const std::string& /*text*/> OnWarning;  // to float up on the screen
  static inline Event<const ProductStacks&> OnRewards;         // to be shown in the pop-up; never empty

  static inline Event<> OnGetBalance;           // how many diamonds, or how much power, the player has
  static inline Event<> OnUpDateEquipInstData;  // an avatar has come with its equipment, or a piece has changed
};
