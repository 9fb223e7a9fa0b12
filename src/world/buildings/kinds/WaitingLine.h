#pragma once

#include <vector>

#include "platform/scene/Ref.h"

class Avatar;
class Building;

// Those who wait to the left of a building. When one leaves, the others keep their places.
class WaitingLine {
 public:
  void Join(Avatar& avatar, Building& building, float y);
  void Leave(Avatar& avatar);

 private:
  std::vector<Ref<Avatar>> m_waiting;
};
