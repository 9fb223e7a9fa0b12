#pragma once

#include <vector>

#include "platform/scene/Component.h"

// Shakes the world: the background and the avatars copy the movement of this object, which a TweenPosition moves.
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
