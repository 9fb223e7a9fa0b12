#pragma once

#include "platform/base/Log.h"
#include "platform/scene/Component.h"

// Base of services that exist only once and survive changes of the scene.
template <class Kind>
class Singleton : public Component {
 public:
  static inline Ref<Kind> Instance;

 protected:
  // Makes this object the Instance of its class. If there is an Instance already, destroys this object and returns
  // false. To be called at the beginning of Created().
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
