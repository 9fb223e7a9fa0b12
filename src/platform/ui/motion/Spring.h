#pragma once

#include "platform/scene/Component.h"

// Moves its object to a local position, fast at first and then slower and slower. The speed of the game
// (Engine::TimeScale) does not change this motion. An object has only one spring, so a new motion replaces the old one.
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
  // Raised when the object has reached the target. If the object is already there when Begin is called, OnEnd is raised
  // in the next Step, and not by Begin itself.
  Event<> OnEnd;

  // For other classes, such as ScrollView, whose motions slow down in the same way as the motion of a Spring. Returns
  // which part of a distance or a speed is left after `seconds`: 1 for all of it, 0 for nothing. In each millisecond,
  // `strength` / 1000 of what is left disappears. Times above 1 s count as 1 s.
  static float Rest(float strength, float seconds);

 private:
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }
};
