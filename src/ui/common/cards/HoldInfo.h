#pragma once

#include <string>

#include "platform/scene/Component.h"

// The pop-up with a name and a description that stands over a card or a skill while a finger rests on it. It goes
// when the finger is lifted or moves away.
class HoldInfo {
 public:
  void Press(Component& owner, std::string name, std::string info);
  void Release();
  void End();  // for the owner to call when it is destroyed

  bool LastReleasePress = false;  // the last press was one to read, not a tap

 private:
  TimedCall m_watch;
  double m_pressed_at = -1;  // in game time
  Ref<Component> m_pop_info;
};
