#pragma once

#include <map>
#include <string>

#include "platform/scene/Component.h"

// Frees memory. Each time the home scene shows a village, the client searches for ten tribes to suggest as friends.
// Each of these tribes has many records. When the scene is loaded the next time, this class removes the found tribes
// that the server has not sent for any other reason.
class PassingTribes : public Component {
  void Created() override;
  void RemoveFoundTribes(const std::string& scene);

  // For each tribe, by its id: how often the server has sent the tribe's data, not counting the results of searches
  std::map<int, int> m_other_arrivals;
};
