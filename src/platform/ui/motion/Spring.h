#pragma once

#include "platform/scene/Component.h"

// Pulls its object to a local position, fast at first and ever slower. Real time. An object has one: a new target takes
// the place of the old.
class Spring : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // Forgets who listened to the end of the motion before.
  static Spring& Begin(SceneObject& object, const Vec3& target, float strength = 10);
  void Stop() { SetOn(false); }

  Vec3 Target;
  float Strength = 10;
  // When the object stands at the target; also when there was no way to go. Not before the next frame.
  Event<> OnEnd;

  // What is left of a distance, or of a speed, after so many seconds of this pull.
  static float Rest(float strength, float seconds);

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
};
