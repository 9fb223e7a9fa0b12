#pragma once

#include "platform/scene/Component.h"

// Moves its object to a local position, fast at first and then slower and slower. Ignores Engine::TimeScale.
class Spring : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // Starts to move the object to the position `target`. Removes the listeners that were added to OnEnd for an earlier
  // motion of this object.
  static Spring& Begin(SceneObject& object, const Vec3& target, float strength = 10);
  void Stop() { SetOn(false); }

  Vec3 Target;
  // The higher, the faster: in each millisecond, the remaining distance shrinks by Strength / 1000 of itself.
  float Strength = 10;
  Event<> OnEnd;  // raised when the object has reached the target

  // Returns the fraction of its way that a motion of this strength still has to go after `seconds`.
  static float Rest(float strength, float seconds);

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
};
