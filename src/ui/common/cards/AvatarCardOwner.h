#pragma once

#include "app/panels/UIGameBehavier.h"

class AvatarInst;

// Base of the panels in which the player can drag the cards of avatars. A copy of the dragged card follows his finger.
class AvatarCardOwner : public UIGameBehavier {
 public:
  virtual bool CanDrag(const AvatarInst& avatar) const = 0;
  virtual SceneObject* DragRoot() const = 0;  // becomes the parent of the dragged card's copy
  virtual void OnRecruited(AvatarInst&) {}    // an avatar on one of the cards has joined the tribe
};
