/*
 * Sets up the pause menu and handles its buttons. Created picks buttons and texts from the device
 * and the battle, Start puts the battle into BattleStage::Pause, and Destroyed reverts that
 * status, so a handler only has to call Close to end the pause. BattleManager::Instance may be
 * null, and is checked before use. After Close, the handlers touch only global objects, not the
 * menu's own members.
 */
#include "ui/battle/hud/UIBattlePause.h"

#include "app/BGMusic.h"
#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/Opened.h"
#include "battle/BattleManager.h"
#include "model/account/AccountInfo.h"
#include "platform/base/Log.h"

COMPONENT(UIBattlePause)

void UIBattlePause::Created() {
  for (const Ref<Button>& each : {UIBtnLogin, UIBtnExit, UIBtnTrick}) SetShown(each, !Common::IsMobileDevice());
  SetShown(UIBtnShare, false);
  const BattleManager* battle = BattleManager::Instance.Get();
  const bool is_replay = battle && battle->IsReplay();
  // Quitting is offered only during a battle that is not the first one. A replay keeps the button,
  // but with the text "PauseEndReplay" instead of "PauseGiveUp".
  SetShown(UIBtnQuitBattle, battle && !battle->IsFirstBattle());
  SetText(UILabelContinue, Texts::Get(is_replay ? "PauseContinueReplay" : "PauseContinue"));
  SetText(UILabelQuitBattle, Texts::Get(is_replay ? "PauseEndReplay" : "PauseGiveUp"));
}

void UIBattlePause::Start() {
  Common::ShowMask(Object());
  Opened::Add(*this, [this] { Close(); });
  if (BattleManager::Instance) BattleManager::Instance->ChangeBattleStatus(BattleStage::Pause);
  UpdateSoundStatus();
}

// Undoes what Start did: both the mask and the pause status must be taken back here, or they would
// outlast the menu.
void UIBattlePause::Destroyed() {
  Common::CloseMask(Object());
  if (BattleManager::Instance) BattleManager::Instance->RevertBattleStatus();
}

void UIBattlePause::UpdateSoundStatus() {
  const UserOption& option = AccountInfo::Option();
  // The labels name what a tap will do, not the present state: while sound is on, the text is
  // "DisableSound".
  SetText(UILabelSound, Texts::Get(option.EnableSound() ? "DisableSound" : "EnableSound"));
  SetText(UILabelMusic, Texts::Get(option.EnableMusic() ? "DisableMusic" : "EnableMusic"));
}

void UIBattlePause::OnClickMusic() {
  // The new value is stored before the labels are renewed, because UpdateSoundStatus reads it back
  // from the option.
  AccountInfo::Option().SetEnableMusic(!AccountInfo::Option().EnableMusic());
  if (BGMusic::Instance) BGMusic::Instance->PlayBGM();
  UpdateSoundStatus();
}

void UIBattlePause::OnClickSound() {
  AccountInfo::Option().SetEnableSound(!AccountInfo::Option().EnableSound());
  UpdateSoundStatus();
}

void UIBattlePause::OnClickQuit() {
  Close();
  if (BattleManager::Instance) BattleManager::Instance->DoQuit();
}

void UIBattlePause::OnClickReturnLogin() {
  Close();
  CommonNetwork::Instance->ReturnToLogin();
}

void UIBattlePause::OnClickExit() {
  CommonNetwork::Instance->SafetyDisconnectGameServer();
  Common::QuitApplication();
}

void UIBattlePause::OnClickShare() {
  LogLine("OnClickShare()");
  Close();
}

void UIBattlePause::OnClickTest() {
  Close();
  if (!BattleManager::Instance) return;
  BattleManager::Instance->SetFinishStars(BattleManager::AllStars);
  BattleManager::Instance->GameOver();
}

void UIBattlePause::OnClickPoint() { Warn("NotOpened"); }
