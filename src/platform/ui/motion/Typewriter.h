#pragma once

#include "platform/scene/BoundEvent.h"
#include "platform/scene/Component.h"

// Types out the text of its object's label letter by letter. Starts when the object is first shown.
class Typewriter : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  float LettersPerSecond = 20;
  BoundEvent<> OnEnd;

  void Restart();  // begins again with the first letter
  void Finish();   // shows the whole text at once
  bool IsTyping() const { return IsOn(); }

 private:
  void Start() override { Restart(); }
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }

  float m_letters = 0;
  FIELDS(Typewriter, LettersPerSecond, OnEnd)
};
