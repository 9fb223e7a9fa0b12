#pragma once

#include "app/panels/UIGameBehavier.h"

class AvatarInst;

// Base of the panels whose cards can be dragged. Such a panel listens to the drag events of its cards, and sends each
// copy on its last way with UIAvatarItem::ResetDragCopyStatus.
class AvatarCardOwner : public UIGameBehavier {
 public:
  virtual bool CanDrag(const AvatarInst& avatar) const = 0;
  virtual SceneObject* DragRoot() const = 0;  // where the copy that follows the finger is made
  virtual void OnRecruited(AvatarInst&) {}    // one of whom a card showed only the row
};
