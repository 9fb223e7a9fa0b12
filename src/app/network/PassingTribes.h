#pragma once

#include <map>
#include <string>

#include "platform/scene/Component.h"

// Each arrival at home searches for ten more tribes to suggest, and each comes with a hundred records. Those that
// nothing but a search has brought leave at the next arrival.
class PassingTribes : public Component {
  void Created() override;
  void Forget(const std::string& scene);

  std::map<int, int> m_other_arrivals;  // by tribe: how often it came, less the times that a search had found it
};
