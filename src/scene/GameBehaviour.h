#pragma once

#include "platform/scene/Component.h"

// Base of all that lives and stands in the world: avatars, buildings, missiles, decorations. Panels of src/app/ know
// the one they belong to as a Component.
class GameBehaviour : public Component {
 public:
  int GameBehaviorID = 0;  // one of its own in each run
  int Team = 0;            // 0 is the player's side
};
