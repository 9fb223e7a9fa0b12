#pragma once

#include <vector>

#include "platform/scene/Ref.h"

class Avatar;
class Building;

// Avatars that wait in a line to the left of a building. When one of them leaves, the others do not move up.
class WaitingLine {
 public:
  void Join(Avatar& avatar, Building& building, float y);
  void Leave(Avatar& avatar);

 private:
  std::vector<Ref<Avatar>> m_waiting;
};
