#pragma once

#include "model/base/RecordPtr.h"
#include "ui/common/UIProductBase.h"

class AvatarInst;

// Describes the item for one of a warrior's slots. A button puts it into the slot, or shows where to get it.
class UIWarriorItemInfo : public UIProductBase {
 public:
  void Create(AvatarInst& avatar_inst, int slot);
  void UpdateStatus() override;

  RecordPtr<AvatarInst> MyAvatarInst;
  Ref<Button> UIBtnUse;

 private:
  void Created() override;
  void OnClickUse();

  OPTIONAL_FIELDS(UIWarriorItemInfo, UIBtnUse)
  OPERATIONS(UIWarriorItemInfo, OnClickUse)
};
