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

// The player has signed in to the phone's game service, or has failed to. If his account in this game is bound to an id
// at that service, checks that he has signed in with this id.
void GameCenterSignIn::OnSignedIn(bool success) {
  if (!success) return Warn("GameCenterLoginFailed");
  const std::string id = Players().PlayerId();
  const std::string& id_of_account = AccountInfo::ChannelUid;
  if (id_of_account.empty()) {
    // Asks the login server whether any account of this game is bound to `id`, the player's id at the game service. At
    // present, this call sends nothing, because the game has already disconnected from the login server (see
    // GameCenterSignIn.h).
    LoginMessages::SubmitCheckAccountBySDK(Service, id);
  } else if (id_of_account == id) {
    // The number of friends is only logged. Nothing else uses the friends.
    Players().LoadFriends([](const std::vector<std::string>& names) {
      Log::Write(LogLevel::Log, "Friends at the game service: " + std::to_string(names.size()));
    });
  } else {
    Warn("GameCenterIDNotMatch");
  }
}

// The server has answered whether an account is bound to the player's id at the game service. If no account is bound to
// this id, binds the account of this phone to it. If a different account is bound to it, the player chooses which of
// the two accounts to keep.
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
  Listen(question->OnDlgConfirm, [](bool keeps_account_of_phone) {
    LoginMessages::SubmitChangeAccountBySDK(Service, Players().PlayerId(), Device::UniqueId(), keeps_account_of_phone);
  });
}

// The player has chosen between two accounts (see OnCheckAccountBySDK): the one that is used on this phone, and the one
// that was already bound to his id at the game service. Now the server has answered. If it has accepted the choice
// (`ret`), and he has chosen the second account, he has to log in again.
void GameCenterSignIn::OnChangeAccountBySDK(bool ret, bool use_local) {
  if (ret && !use_local) CommonNetwork::Instance->ReturnToLogin();
}
