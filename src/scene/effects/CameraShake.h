#pragma once

#include <vector>

#include "platform/scene/Component.h"

// Shakes the background and the figures of the world. They follow the movement of the TweenPosition on the same object.
class CameraShake : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  static inline Event<> OnCameraShakeFinished;

 private:
  struct Layer {
    Ref<SceneObject> Root;
    Vec3 Position;
  };

  void Created() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder + 1; }  // after its tween
  void Disabled() override;
  void Destroyed() override;
  void Move(Vec3 offset);

  std::vector<Layer> m_layers;
  Ref<SceneObject> m_scenery;
};
