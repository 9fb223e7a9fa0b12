/*
 * Declares a settings panel and a separate sound button, which share the stored sound setting but
 * not their display. Except for OnClickExit, which quits the program, the panel's ways out all go
 * through CloseUI.
 */
#pragma once

#include "platform/ui/Ui.h"

// The player's settings for music and sound, and the buttons for leaving the game
class UIOption : public Component {
 public:
  // Destroying the object also leads to Destroyed, which removes the mask.
  void CloseUI() { Object().Destroy(); }

 private:
  void Created() override;
  void Start() override;
  void Destroyed() override;
  void UpdateOptionStatus();

  void OnClickMusic();
  void OnClickSound();
  void OnClickClose() { CloseUI(); }
  void OnClickContinue() { CloseUI(); }
  void OnClickShare();
  void OnClickReturnLogin();
  void OnClickExit();

  // UIBtnSound is a plain Button here, and inside this class the name hides the component
  // UIBtnSound declared below.
  Ref<Button> UIBtnMusic, UIBtnSound, UIBtnLogin, UIBtnExit;
  Ref<Label> UILabelMusic, UILabelSound;
  FIELDS(UIOption, UIBtnMusic, UIBtnSound, UIBtnLogin, UIBtnExit, UILabelMusic, UILabelSound)
  OPERATIONS(UIOption, OnClickMusic, OnClickSound, OnClickClose, OnClickContinue, OnClickShare, OnClickReturnLogin,
             OnClickExit)
};

// Turns the sound on and off.
class UIBtnSound : public Component {
 private:
  void Created() override { UpdateStatus(); }
  void OnClickIcon();
  void UpdateStatus();

  Ref<Button> UIBtnIcon;
  Ref<Label> UILabelTitle;
  FIELDS(UIBtnSound, UIBtnIcon, UILabelTitle)
  OPERATIONS(UIBtnSound, OnClickIcon)
};
