#pragma once

#include <functional>

#include "platform/scene/Component.h"
#include "platform/ui/touch/HandRested.h"

// On the top of a panel that has come up by itself. A hand may still tap at something else, so until that has rested no
// touch is meant for the panel: its buttons are dark, and an TapHint is not there yet. A hand that never rests is
// heard in the end, by what has Terms only if it taps on that alone.
class WaitsUntilSeen : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // So says the template of a message that any touch ends: when a finger has asked for it, it only has to be seen.
  bool IsAskedFor = false;
  HandRest::Length Length = HandRest::AfterPlay;

  // Whether something that has to be closed first lies over it, so that the player has yet to see it.
  static inline std::function<bool(const SceneObject&)> IsCovered;
  // The same for the curtain, which opens by itself: who taps on it a little early has rested behind it.
  static inline std::function<bool()> IsBehindCurtain;

  // Of the object, or of the panel that it belongs to.
  static bool Holds(const SceneObject& object);

 private:
  void Start() override { m_rest = {}; }  // what was hidden until now comes only now
  void Step(float seconds) override;
  void AddToStage(Stage& stage) override;

  HandRest m_rest;
  bool m_is_over = false;  // but for what has terms

  FIELDS(WaitsUntilSeen, IsAskedFor)
};

// For words that tell the player to tap. They come once he is heard.
class TapHint : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void AddToStage(Stage& stage) override;
};
