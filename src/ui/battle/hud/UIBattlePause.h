#pragma once

#include "platform/ui/Ui.h"

// The pause menu. The battle stands still while it is open.
class UIBattlePause : public Component {
 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;

  void Close() { Object().Destroy(); }
  void UpdateSoundStatus();
  void OnClickContinue() { Close(); }
  void OnClickClose() { Close(); }
  void OnClickMusic();
  void OnClickSound();
  void OnClickQuit();
  void OnClickReturnLogin();
  void OnClickExit();
  void OnClickShare();
  void OnClickTest();  // wins the battle at once, for development; the panel's XML file has no button for it
  void OnClickPoint();

  Ref<Button> UIBtnLogin, UIBtnExit, UIBtnShare, UIBtnTrick, UIBtnQuitBattle;
  Ref<Label> UILabelSound, UILabelMusic, UILabelContinue, UILabelQuitBattle;

  FIELDS(UIBattlePause, UILabelSound)
  OPTIONAL_FIELDS(UIBattlePause, UIBtnLogin, UIBtnExit, UIBtnShare, UIBtnTrick, UIBtnQuitBattle, UILabelMusic,
                  UILabelContinue, UILabelQuitBattle)
  OPERATIONS(UIBattlePause, OnClickContinue, OnClickClose, OnClickMusic, OnClickSound, OnClickQuit, OnClickReturnLogin,
             OnClickExit, OnClickShare, OnClickTest, OnClickPoint)
};
