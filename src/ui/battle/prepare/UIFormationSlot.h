#pragma once

#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class UIAvatarItem;

// A position of a formation: shows the card of its warrior, or its number if it is free.
class UIFormationSlot : public Component {
 public:
  Event<UIFormationSlot&> OnUIFormationSlotRemove;

  void Create(AvatarInst* inst, int position);  // `position` counts from 0
  void PlayTweenRotation(bool play);            // lets the slot wiggle while the player can put a warrior there

  RecordPtr<AvatarInst> MyInst;
  int CurIndex = -1;
  Ref<UIAvatarItem> MyAvatarItem;

 private:
  void OnClickRemove() { OnUIFormationSlotRemove(*this); }

  Ref<Label> UILabelNumber, UILabelTotalCost;
  std::vector<Ref<Sprite>> UISpriteNumList;
  Ref<TweenRotation> TweenRotationUI;

  OPTIONAL_FIELDS(UIFormationSlot, MyAvatarItem, UILabelNumber, UILabelTotalCost, UISpriteNumList, TweenRotationUI)
  OPERATIONS(UIFormationSlot, OnClickRemove)
};
