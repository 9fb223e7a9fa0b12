#pragma once

#include <string>
#include <vector>

#include "platform/base/Event.h"

class TribeInst;

// Other players: whom there is, and what is said and shared among them.
class SocialMessages {
 public:
  // Some tribes whose name is, or begins like, the text.
  static void SubmitSearchTribeInstsByName(bool fullname, const std::string& tribe_name, int count);

  static inline Event<const std::vector<TribeInst*>&> OnSearchTribeInstsByNameData;
};
