#pragma once

#include "platform/scene/Component.h"

// Ends its object when the player drags the world, or a panel opens.
class UIOnDragClose : public Component {
 private:
  void Start() override;
};
