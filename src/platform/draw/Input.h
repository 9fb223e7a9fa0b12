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

// What the player did with fingers, mouse and keys, as it came from the device.
struct InputEvent {
  enum class Kind {
    Press,  // of a finger, or of the mouse's left button
    Move,   // of a finger, or of the mouse, pressed or not
    Release,
    Scroll,  // of the mouse wheel, by Steps; up is positive
    Key,     // went down, or repeats while it is held
    KeyUp,
    Text,     // typed, or chosen from an input method
    Compose,  // typed into an input method and not yet chosen; empty when that is over
    Leave,    // another window takes the keyboard, with which an input method drops what it composes
    Pause,    // the window was minimised, or the application left the screen
    Resume,
    Resize,
    Close,
  };

  Kind What = Kind::Move;
  int Finger = 0;  // 0 is the mouse or the first finger
  Vec2 Position;   // in pixels from the lower left corner of the screen
  float Steps = 0;
  KeyCode Key = KeyCode::None;
  bool Repeated = false;
  bool WithShift = false;
  std::string Text = {};
};
