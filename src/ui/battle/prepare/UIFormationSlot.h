#pragma once

#include <vector>

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class UIAvatarItem;

// A seat of a formation: the card of who stands there, or else its number.
class UIFormationSlot : public Component {
 public:
  Event<UIFormationSlot&> OnUIFormationSlotRemove;

  void Create(AvatarInst* inst, int idx);
  void PlayTweenRotation(bool play);  // it wiggles, to invite a card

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
