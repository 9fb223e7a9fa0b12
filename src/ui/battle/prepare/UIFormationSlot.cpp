#include "ui/battle/prepare/UIFormationSlot.h"

#include "app/widgets/Looks.h"
#include "model/avatars/AvatarInst.h"
#include "platform/base/Number.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIFormationSlot)

// Shows the warrior on this position, with the number of his units and their total cost. Without a warrior (null),
// shows the number of the position.
void UIFormationSlot::Create(AvatarInst* inst, int idx) {
  constexpr Color NotProduced{0.1f, 0.1f, 0.1f};
  MyInst = inst;
  CurIndex = idx;
  SetShown(MyAvatarItem, inst != nullptr);
  if (MyAvatarItem) MyAvatarItem->Create(nullptr, nullptr, inst);
  SetShown(UILabelNumber, !inst);
  SetText(UILabelNumber, idx + 1);
  PlayTweenRotation(false);

  for (int i = 0; i < std::ssize(UISpriteNumList); ++i) {
    SetColor(UISpriteNumList[i], inst && i < inst->ProducedCount ? Palette::White : NotProduced);
  }
  if (inst) SetText(UILabelTotalCost, MultiplySaturating(inst->ProducedCount, inst->CurCost()));
}

void UIFormationSlot::PlayTweenRotation(bool play) {
  if (!TweenRotationUI) return;
  if (play) return TweenRotationUI->Restart();
  TweenRotationUI->Stop();
  TweenRotationUI->Object().Rotation = 0;
}
