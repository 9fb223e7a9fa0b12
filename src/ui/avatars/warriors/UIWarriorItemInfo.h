#pragma once

#include "model/base/RecordPtr.h"
#include "ui/common/UIProductBase.h"

class AvatarInst;

// The item that a slot of a warrior asks for: puts it in, or tells how to come by it.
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
