#pragma once

#include "ui/common/UIBuilding.h"

// Shows the grade of the player's tribe, with a button that closes the panel.
class UITribeUpgraded : public UIBuilding {
 private:
  void Start() override;
  void OnClickConfirm() { OnClickBtnClose(); }

  Ref<Label> UILabelGrade;
  Ref<Button> UIBtnConfirm;

  FIELDS(UITribeUpgraded, UILabelGrade, UIBtnConfirm)
  OPERATIONS(UITribeUpgraded, OnClickConfirm)
};
