#pragma once

#include "app/panels/UIGameBehavier.h"
#include "model/social/ShareInst.h"
#include "platform/ui/Ui.h"

// Describes the enemy against whom another player has asked for help. A button starts the battle.
class UIShareTribeInfo : public UIGameBehavier {
 public:
  void Create(ShareInst& share_inst);
  void OnNoPowerDlgConfirm(bool confirm) {
    if (confirm) OnClickBattle();
  }

 private:
  void OnClickBattle();

  Ref<Label> UILabelTitle, UILabelInfo, UILabelGrade;
  Ref<Sprite> UISpriteIcon;
  Ref<Button> UIBtnBattle;

  RecordPtr<ShareInst> m_share_inst;

  FIELDS(UIShareTribeInfo, UILabelTitle, UILabelInfo, UILabelGrade, UIBtnBattle)
  OPTIONAL_FIELDS(UIShareTribeInfo, UISpriteIcon)
  OPERATIONS(UIShareTribeInfo, OnClickBattle)
};
