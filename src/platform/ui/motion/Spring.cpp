/*
 * Each step shrinks the distance to the target by the factor from Rest, until the object snaps
 * there and the spring turns itself off.
 */
#include "platform/ui/motion/Spring.h"

#include <algorithm>
#include <cmath>

#include "platform/scene/Engine.h"

COMPONENT(Spring)

namespace {

constexpr float Near = 0.5f;  // when the object is nearer to the target than this, it jumps there

}  // namespace

Spring& Spring::Begin(SceneObject& object, const Vec3& target, float strength) {
  Spring& spring = object.GetOrAdd<Spring>();
  spring.Target = target;
  spring.Strength = strength;
  spring.OnEnd.Clear();
  spring.SetOn(true);
  return spring;
}

float Spring::Rest(float strength, float seconds) {
  // Strength 10 gives 0.99 here, so after 0.1 seconds 0.99 to the power of 100, about 0.37, is
  // left.
  const float left_after_millisecond = 1 - std::clamp(strength, 0.0f, 1000.0f) * 0.001f;
  return std::pow(left_after_millisecond, std::round(std::min(seconds, 1.0f) * 1000));
}

void Spring::Step(float) {
  const Vec3 rest = (Target - Object().Position) * Rest(Strength, Engine::RealFrameTime());
  Object().Position = Target - rest;
  if (rest.Length() >= Near) return;
  Object().Position = Target;
  // Comes before OnEnd, so that a handler can turn the spring on again.
  SetOn(false);
  OnEnd();
}
