#pragma once

#include "platform/scene/Component.h"

// Hears the touches of the world.
class DragController : public Component {
 public:
  static inline Event<SceneObject* /*clicked*/> OnDragControlClick;
  static inline Event<SceneObject* /*dragged*/> OnDragControlDrag;
};
