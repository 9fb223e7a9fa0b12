#pragma once

#include "platform/scene/Component.h"

class Avatar;

// Base of the AIs, which let an avatar act by itself. The component is on a child object of the avatar.
class AvatarAI : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Create(Avatar& owner);
  bool IsEnable() const { return Object().IsShownSelf(); }
  virtual void SetEnable(bool enable);  // enabling also resets the state
  virtual void ResetState() {}

 protected:
  Avatar* Owner = nullptr;  // the parent object, which outlives this one
};
