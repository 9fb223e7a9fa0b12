#include "ui/battle/prepare/UIFormationSlot.h"

#include "app/widgets/Looks.h"
#include "model/avatars/AvatarInst.h"
#include "platform/base/Number.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIFormationSlot)

// Shows the warrior on this position or, without a warrior (null), the number of the position. If the slot was wiggling
// because the player had to choose a position, it stops.
void UIFormationSlot::Create(AvatarInst* inst, int position) {
  constexpr Color Dark{0.1f, 0.1f, 0.1f};
  MyInst = inst;
  CurIndex = position;
  SetShown(MyAvatarItem, inst != nullptr);
  if (MyAvatarItem) MyAvatarItem->Create(/*building=*/nullptr, /*owner_ui=*/nullptr, inst);
  SetShown(UILabelNumber, !inst);
  SetText(UILabelNumber, position + 1);
  PlayTweenRotation(/*play=*/false);

  // Unused: no layout file contains the widgets for ProducedCount and the total cost.
  const int produced_count = inst ? inst->ProducedCount : 0;
  for (int i = 0; i < std::ssize(UISpriteNumList); ++i) {
    SetColor(UISpriteNumList[i], i < produced_count ? Palette::White : Dark);
  }
  if (inst) SetText(UILabelTotalCost, MultiplySaturating(produced_count, inst->CurCost()));
}

void UIFormationSlot::PlayTweenRotation(bool play) {
  if (!TweenRotationUI) return;
  if (play) return TweenRotationUI->Restart();
  TweenRotationUI->Stop();
  TweenRotationUI->Object().Rotation = 0;
}
