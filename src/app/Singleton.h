#pragma once

#include "platform/base/Log.h"
#include "platform/scene/Component.h"

// A component that lives through all scenes, one of its kind. Each scene that needs it makes it when it is missing, so
// that any of them can be the first; a copy that comes later destroys itself.
template <class Kind>
class Singleton : public Component {
 public:
  static inline Ref<Kind> Instance;

 protected:
  // To be called first in Created. False for a copy, which then does nothing more.
  bool Register() {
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
