#pragma once

#include "platform/scene/Component.h"

// Moves its object to a local position, fast at first and then slower and slower. The speed of the game
// (Engine::TimeScale) does not change this motion. An object has only one spring, so a new motion replaces the old one.
class Spring : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // Starts a motion. Ends all subscriptions to OnEnd from the motion before.
  static Spring& Begin(SceneObject& object, const Vec3& target, float strength = 10);
  void Stop() { SetOn(false); }

  Vec3 Target;
  float Strength = 10;  // the higher, the faster: each millisecond takes Strength / 1000 of the remaining distance away
  // Raised when the object has reached the target, but never within Begin, even if it is there already.
  Event<> OnEnd;

  // Returns the part of a distance or a speed that is left after `seconds`: 1 for all of it, 0 for nothing. Times above
  // 1 s count as 1 s.
  static float Rest(float strength, float seconds);

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
};
