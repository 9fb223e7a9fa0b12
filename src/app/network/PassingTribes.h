#pragma once

#include <map>
#include <string>

#include "platform/scene/Component.h"

// Frees memory: each time the home scene shows a village, the client searches for ten tribes to suggest as friends, and
// each brings many records. When the scene is loaded the next time, this class removes the found tribes that the server
// has not sent for any other reason.
class PassingTribes : public Component {
  void Created() override;
  void RemoveFoundTribes(const std::string& scene);

  // By the id of the tribe: how often the server has sent it other than as the result of a search
  std::map<int, int> m_other_arrivals;
};
