#pragma once

#include "model/base/RecordPtr.h"
#include "ui/common/UIProductBase.h"

class AvatarInst;

// Describes the item that a warrior needs in one of his slots. If the tribe has the item, a button puts it into the
// slot. Otherwise a button shows where to get it.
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
