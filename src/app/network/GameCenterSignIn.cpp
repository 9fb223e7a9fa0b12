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

GameService& ServiceOfPhone() { return *Kits::Current().Players; }

}  // namespace

void GameCenterSignIn::Created() {
  if (Device::Kind() != DeviceKind::IPhone) return;
  Listen(TribeMessages::OnValidateLoginToken, &GameCenterSignIn::OnAccountValidateLoginToken);
  Listen(LoginMessages::OnCheckAccountBySDK, &GameCenterSignIn::OnCheckAccountBySDK);
  Listen(LoginMessages::OnChangeAccountBySDK, &GameCenterSignIn::OnChangeAccountBySDK);
}

void GameCenterSignIn::OnAccountValidateLoginToken() {
  Log::Write(LogLevel::Log, "Signing in to the game service");
  ServiceOfPhone().SignIn([self = Ref<GameCenterSignIn>(this)](bool success) {
    if (self) self->OnSignedIn(success);
  });
}

// Checks whether the player's id at the phone's game service belongs to his account.
void GameCenterSignIn::OnSignedIn(bool success) {
  if (!success) return Warn("GameCenterLoginFailed");
  const std::string id = ServiceOfPhone().PlayerId();
  const std::string& id_of_account = AccountInfo::ChannelUid;
  if (id_of_account.empty()) {
    // The client has already disconnected from the login server, so this request is not sent.
    LoginMessages::SubmitCheckAccountBySDK(Service, id);
  } else if (id_of_account == id) {
    // The friends are only counted for the log. The game has no other use for them.
    ServiceOfPhone().LoadFriends([](const std::vector<std::string>& names) {
      Log::Write(LogLevel::Log, "Friends at the game service: " + std::to_string(names.size()));
    });
  } else {
    Warn("GameCenterIDNotMatch");
  }
}

// Links the player's id at the game service to his account. If the id is already linked to another account, he chooses
// between the progress of the two accounts.
void GameCenterSignIn::OnCheckAccountBySDK(bool has_bind, bool same_account) {
  if (!has_bind) {
    LoginMessages::SubmitBindDeviceWithUid(Service, ServiceOfPhone().PlayerId(), Device::UniqueId());
    return;
  }
  if (same_account) return;
  ConfirmDlg* question =
      Common::CreateConfirmDialog(Texts::Get("BindGameCenterTitle"), Texts::Get("BindGameCenterTips"), "",
                                  Texts::Get("BindCurrentDeviceToServer"), Texts::Get("UpdateCurrentDeviceFromServer"));
  if (!question) return;
  Listen(question->OnDlgConfirm, [](bool keeps_account_of_phone) {
    LoginMessages::SubmitChangeAccountBySDK(Service, ServiceOfPhone().PlayerId(), Device::UniqueId(),
                                            keeps_account_of_phone);
  });
}

// If the player has chosen the progress on the server instead of the one on this phone, he has to log in again.
void GameCenterSignIn::OnChangeAccountBySDK(bool ret, bool use_local) {
  if (ret && !use_local) CommonNetwork::Instance->ReturnToLogin();
}
