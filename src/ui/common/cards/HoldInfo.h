#pragma once

#include <string>

#include "platform/scene/Component.h"

// Shows a pop-up with a name and a description while the player presses a card or a skill. It closes when the player
// lifts or moves the finger.
class HoldInfo {
 public:
  void Press(Component& owner, std::string name, std::string info);
  void Release();
  void End();  // closes the pop-up; the owner has to call this in its function Destroyed

  bool LastReleasePress = false;  // set by Release: true if the press was a long one, false if it was a tap

 private:
  TimedCall m_watch;
  double m_pressed_at = -1;  // game time in seconds; -1 if nothing is pressed
  Ref<Component> m_pop_info;
};
