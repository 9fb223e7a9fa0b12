#pragma once

#include "platform/base/Log.h"
#include "platform/scene/Component.h"

// Base of services that exist only once and survive changes of the scene. SceneController creates those that all scenes
// need. If a second object of the same service is created, it destroys itself.
template <class Kind>
class Singleton : public Component {
 public:
  static inline Ref<Kind> Instance;

 protected:
  // Derived classes call this first in their function Created. Only one object of the derived class may exist. If there
  // is one already, destroys the new object and returns false. Created must then return at once.
  bool RegisterOrDestroy() {
    if (Instance) {
      Log::Write(LogLevel::Log, Class().Name + ".Instance Alreay Exist!");
      Object().Destroy();
      return false;
    }
    Instance = static_cast<Kind*>(this);
    Object().SurviveSceneChange();
    return true;
  }
};
