/*
 * Switches music and sound, and takes the player out of the game. Both components change the
 * shared AccountInfo::Option() and then redraw themselves from it, without a copy of their own.
 * Each redraws only itself, so a change made in one does not update the caption of the other.
 */
#include "app/login/UIOption.h"

#include "app/BGMusic.h"
#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/Opened.h"
#include "app/widgets/Looks.h"
#include "model/account/AccountInfo.h"

COMPONENT(UIOption)
COMPONENT(UIBtnSound)

namespace {

// The caption of the sound button says what a tap on it will do.
const std::string& SoundText() {
  return Texts::Get(AccountInfo::Option().EnableSound() ? "DisableSound" : "EnableSound");
}

}  // namespace

void UIOption::Created() {
  SetShown(UIBtnLogin, !Common::IsMobileDevice());
  SetShown(UIBtnExit, !Common::IsMobileDevice());
}

void UIOption::Start() {
  Common::ShowMask(Object());
  Opened::Add(*this, [this] { CloseUI(); });
  UpdateOptionStatus();
}

// Removes the mask here and not in CloseUI, so that it also goes when the panel is destroyed in
// another way.
void UIOption::Destroyed() { Common::CloseMask(Object()); }

void UIOption::UpdateOptionStatus() {
  // The caption names what a tap will do: while music is on, it is the text "DisableMusic".
  SetText(UILabelMusic, Texts::Get(AccountInfo::Option().EnableMusic() ? "DisableMusic" : "EnableMusic"));
  SetText(UILabelSound, SoundText());
}

void UIOption::OnClickMusic() {
  UserOption& option = AccountInfo::Option();
  option.SetEnableMusic(!option.EnableMusic());
  // Must follow SetEnableMusic, so that the new setting is in place; it is called for both on and
  // off.
  BGMusic::Instance->PlayBGM();
  UpdateOptionStatus();
}

void UIOption::OnClickSound() {
  UserOption& option = AccountInfo::Option();
  option.SetEnableSound(!option.EnableSound());
  UpdateOptionStatus();
}

void UIOption::OnClickShare() {
  LogLine("OnClickShare()");
  CloseUI();
}

void UIOption::OnClickReturnLogin() {
  CloseUI();
  CommonNetwork::Instance->ReturnToLogin();
}

void UIOption::OnClickExit() {
  // Tells the server that the player leaves, and clears m_is_in_game so that CommonNetwork does
  // not try to restore the connection. This has to come before the program quits.
  CommonNetwork::Instance->SafetyDisconnectGameServer();
  Common::QuitApplication();
}

void UIBtnSound::OnClickIcon() {
  UserOption& option = AccountInfo::Option();
  option.SetEnableSound(!option.EnableSound());
  UpdateStatus();
}

void UIBtnSound::UpdateStatus() {
  const bool is_on = AccountInfo::Option().EnableSound();
  if (UIBtnIcon) UIBtnIcon->SetColor(is_on ? Palette::White : Palette::Night);
  SetText(UILabelTitle, SoundText());
}
