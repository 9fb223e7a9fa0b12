#pragma once

#include "model/base/RecordPtr.h"
#include "platform/ui/Ui.h"

class AvatarInst;

// Base of the pages that list the chief's equipment or skills.
class UIHeroContentBase : public Component {
 public:
  RecordPtr<AvatarInst> MyInst;

 protected:
  Ref<Label> UILabelLockTips;
  OPTIONAL_FIELDS(UIHeroContentBase, UILabelLockTips)
};
