#pragma once

#include "platform/base/Log.h"
#include "platform/scene/Component.h"

// Base of services that exist only once and survive changes of the scene.
template <class Kind>
class Singleton : public Component {
 public:
  static inline Ref<Kind> Instance;

 protected:
  // Registers the only object of a class. Created has to call this first, and return at once if the result is false.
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
