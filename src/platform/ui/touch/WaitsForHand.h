#pragma once

#include <functional>

#include "platform/scene/Component.h"
#include "platform/ui/touch/HandRested.h"

// On the top of a panel that has just come up. A hand may still tap at something else, so until that has rested no
// touch is meant for the panel.
class WaitsForHand : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // What has brought it up.
  enum class Cause {
    Nobody,  // who plays, so that neither its buttons nor an Invitation are there before
    Answer,  // to what he has asked for: he only has to see it
    Touch,   // of his: the same, and only where he has touched, as he may know what comes and go on elsewhere
  };
  Cause By = Cause::Nobody;

  // Whether something that has to be closed first lies over it, so that the player has yet to see it.
  static inline std::function<bool(const SceneObject&)> IsCovered;

  // Of the object, or of the panel that it belongs to.
  static bool Holds(const SceneObject& object);

 private:
  void Step(float seconds) override;
  void TakeStage(Stage& stage) override;

  bool Holds() const;

  HandRest m_rest;
  Vec2 m_place = Touches::Position();
  bool m_is_over = false;
  float m_alpha = 0;  // of the buttons
};

// For words that tell the player to tap. They come with the buttons.
class Invitation : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void TakeStage(Stage& stage) override;
};
