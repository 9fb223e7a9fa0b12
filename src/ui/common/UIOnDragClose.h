#pragma once

#include "platform/scene/Component.h"

// Destroys its object when the player drags the world or presses the Back key, or when a panel opens.
class UIOnDragClose : public Component {
 private:
  void Start() override;
};
