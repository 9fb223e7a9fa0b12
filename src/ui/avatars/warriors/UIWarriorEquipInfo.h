#pragma once

#include "model/base/RecordPtr.h"
#include "ui/common/UIProductBase.h"

class AvatarInst;

// Describes a piece of a warrior's equipment. The player can upgrade it with a special kind of coins. The panel stays
// open for further upgrades.
class UIWarriorEquipInfo : public UIProductBase {
 public:
  void Create(AvatarInst& avatar_inst, int slot);
  void UpdateStatus() override;

  RecordPtr<AvatarInst> MyAvatarInst;
  Ref<Button> UIBtnUse;

 private:
  void Created() override;
  void OnClickUse();

  Ref<Sprite> IconSprite;
  Ref<Label> AttInfo;

  OPTIONAL_FIELDS(UIWarriorEquipInfo, UIBtnUse, IconSprite, AttInfo)
  OPERATIONS(UIWarriorEquipInfo, OnClickUse)
};
