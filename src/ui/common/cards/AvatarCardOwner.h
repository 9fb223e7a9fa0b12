#pragma once

#include "app/panels/UIGameBehavier.h"

class AvatarInst;

// Base of the panels in which the player can drag copies of avatar cards. The panels send a dropped copy to its final
// place with ResetDragCopyStatus.
class AvatarCardOwner : public UIGameBehavier {
 public:
  virtual bool CanDrag(const AvatarInst& avatar) const = 0;
  virtual SceneObject* DragRoot() const = 0;  // the parent object for the copy that follows the player's finger
  virtual void OnRecruited(AvatarInst&) {}    // an avatar on one of the cards has joined the tribe
};
