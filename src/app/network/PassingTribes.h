#pragma once

#include <map>
#include <string>

#include "platform/scene/Component.h"

// Frees the memory of tribes that the client has received only as results of a search.
class PassingTribes : public Component {
  void Created() override;
  void RemoveFoundTribes(const std::string& scene);

  // The key is the id of a tribe. The value is how often the server has sent the tribe, except as a search result.
  std::map<int, int> m_arrivals_besides_searches;
};
