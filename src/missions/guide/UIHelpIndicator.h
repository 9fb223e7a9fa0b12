#pragma once

#include "platform/scene/Component.h"

class GameBehaviour;

// A hand that points at something in the world until the player taps that.
class UIHelpIndicator : public Component {
 public:
  static inline Ref<UIHelpIndicator> Current;

  void Create(GameBehaviour& target);
  void SetBindCamera(float delay);  // the camera goes to the target in that time, and follows it
  void CloseUI() { Object().Destroy(); }

  Ref<GameBehaviour> MyTarget;
};
