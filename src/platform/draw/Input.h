#pragma once

#include <string>

#include "platform/base/Math.h"

enum class KeyCode {
  None,
  Back,
  Enter,
  Backspace,
  Delete,
  Left,
  Right,
  WordLeft,
  WordRight,
  Home,
  End,
  Tab,
  Copy,
  Cut,
  Paste,
  SelectAll,
};

// An input of the player, such as a touch or a key, or a change of the window.
struct InputEvent {
  enum class Kind {
    Press,    // a finger touched the screen, or the left mouse button was pressed
    Move,     // a finger moved, or the mouse, with or without a button pressed
    Release,  // a finger or the left mouse button was lifted
    Scroll,   // the mouse wheel turned by Steps; up is positive
    Key,      // a key was pressed, or repeats while it is held
    KeyUp,    // a key was released
    Text,     // text was typed, or chosen from an input method
    Compose,  // the text that an input method is composing has changed; Text is empty when the composition has ended
    Leave,    // the window lost the keyboard focus
    Pause,    // the window was minimised, or the application left the screen
    Resume,   // the window or the application is visible again
    Resize,   // the window has another size
    Close,    // the player wants to close the window
  };

  Kind What = Kind::Move;
  int Finger = 0;   // 0 for the mouse and for the first finger
  Vec2 Position;    // in pixels from the lower left corner of the screen
  float Steps = 0;  // of the mouse wheel
  KeyCode Key = KeyCode::None;
  bool Repeated = false;  // SDL reports that the key is still being held
  bool WithShift = false;
  std::string Text = {};
};
