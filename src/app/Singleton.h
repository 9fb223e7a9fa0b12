#pragma once

#include "platform/base/Log.h"
#include "platform/scene/Component.h"

// Base of services that exist only once and survive changes of the scene. SceneController creates those that all scenes
// need. A second copy of a service destroys itself.
template <class Kind>
class Singleton : public Component {
 public:
  static inline Ref<Kind> Instance;

 protected:
  // Derived classes call this first in their function Created. Returns false for a second copy, which must then do
  // nothing more.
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
