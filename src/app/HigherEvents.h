#pragma once

#include "platform/base/Event.h"

class SceneObject;

// What services and panels have to hear from folders that they do not know. The class named in the comment inherits
// the events and raises them.

struct HomeEvents {                             // HomeManager
  static inline Event<> OnHomeLoadTribeFinish;  // a tribe stands on the home strip
};

struct DragEvents {  // DragController, on the objects of the world
  static inline Event<SceneObject* /*clicked*/> OnDragControlClick;
  static inline Event<SceneObject* /*dragged*/> OnDragControlDrag;
};

struct ShakeEvents {  // CameraShake
  static inline Event<> OnCameraShakeFinished;
};

struct StoreEvents {                               // UIStoreItem
  static inline Event<> OnUIStoreItemTryPurchase;  // with real money
};
