#pragma once

#include "platform/scene/Component.h"

class Avatar;

// Base of what lets an avatar act by itself. It stands on a child of the avatar.
class AvatarAI : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void Create(Avatar& owner);
  bool IsEnable() const { return Object().IsShownSelf(); }
  virtual void SetEnable(bool enable);  // enabled, it begins anew
  virtual void ResetState() {}

 protected:
  Avatar* Owner = nullptr;  // its parent, which outlives it
};
