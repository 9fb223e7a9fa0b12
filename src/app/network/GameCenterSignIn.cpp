#include "app/network/GameCenterSignIn.h"

#include <string>
#include <vector>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/ConfirmDlg.h"
#include "model/account/AccountInfo.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/base/Log.h"
#include "platform/base/Texts.h"
#include "platform/device/Device.h"
#include "platform/device/Kits.h"

COMPONENT(GameCenterSignIn)

namespace {

const std::string Service = "ios";

GameService& Players() { return *Kits::Current().Players; }

}  // namespace

void GameCenterSignIn::Created() {
  if (Device::Kind() != DeviceKind::IPhone) return;
  Listen(TribeMessages::OnValidateLoginToken, &GameCenterSignIn::OnAccountValidateLoginToken);
  Listen(LoginMessages::OnCheckAccountBySDK, &GameCenterSignIn::OnCheckAccountBySDK);
  Listen(LoginMessages::OnChangeAccountBySDK, &GameCenterSignIn::OnChangeAccountBySDK);
}

void GameCenterSignIn::OnAccountValidateLoginToken() {
  Log::Write(LogLevel::Log, "Signing in to the game service");
  Players().SignIn([self = Ref<GameCenterSignIn>(this)](bool success) {
    if (self) self->OnSignedIn(success);
  });
}

// Asks the server whether an account belongs to the player's identity, if this account is not bound to one yet.
void GameCenterSignIn::OnSignedIn(bool success) {
  if (!success) {
    Warn("GameCenterLoginFailed");
  } else if (AccountInfo::ChannelUid.empty()) {
    LoginMessages::SubmitCheckAccountBySDK(Service, Players().PlayerId());
  } else if (AccountInfo::ChannelUid == Players().PlayerId()) {
    Players().LoadFriends([](const std::vector<std::string>& names) {
      Log::Write(LogLevel::Log, "Friends at the game service: " + std::to_string(names.size()));
    });
  } else {
    Warn("GameCenterIDNotMatch");
  }
}

// If the identity is bound to another account already, the player chooses which of the two to keep.
void GameCenterSignIn::OnCheckAccountBySDK(bool has_bind, bool same_account) {
  if (!has_bind) {
    LoginMessages::SubmitBindDeviceWithUid(Service, Players().PlayerId(), Device::UniqueId());
    return;
  }
  if (same_account) return;
  ConfirmDlg* question =
      Common::CreateConfirmDialog(Texts::Get("BindGameCenterTitle"), Texts::Get("BindGameCenterTips"), "",
                                  Texts::Get("BindCurrentDeviceToServer"), Texts::Get("UpdateCurrentDeviceFromServer"));
  if (!question) return;
  Listen(question->OnDlgConfirm, [](bool use_local) {
    LoginMessages::SubmitChangeAccountBySDK(Service, Players().PlayerId(), Device::UniqueId(), use_local);
  });
}

// If the player has chosen the server's account instead of this phone's, he has to log in again.
void GameCenterSignIn::OnChangeAccountBySDK(bool ret, bool use_local) {
  if (ret && !use_local) CommonNetwork::Instance->ReturnToLogin();
}
