#pragma once

#include "app/panels/UIGameBehavier.h"

class AvatarInst;

// Base of the panels in which the player can drag the cards of avatars.
class AvatarCardOwner : public UIGameBehavier {
 public:
  virtual bool CanDrag(const AvatarInst& avatar) const = 0;
  // While the player drags a card, a copy of the card follows his finger. Returns the parent object for this copy.
  virtual SceneObject* DragRoot() const = 0;
  virtual void OnRecruited(AvatarInst&) {}  // an avatar on one of the cards has joined the tribe
};
