#pragma once

#include <map>
#include <string>

#include "platform/scene/Component.h"

// Frees the memory of tribes that the client has received only as results of a search.
class PassingTribes : public Component {
  void Created() override;
  void RemoveFoundTribes(const std::string& scene);

  // For each tribe, by its id: how often the server has sent the tribe's data, not counting the results of searches
  std::map<int, int> m_other_arrivals;
};
