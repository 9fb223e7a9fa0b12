#pragma once

#include "platform/scene/Component.h"

// Signs the player in to the game service of his iPhone. If his account is bound to an id at that service, checks that
// he has signed in with this id. Accounts should also be bound here, so that he finds his tribe again on another phone,
// but that does not work at present: the requests for it are never sent, because the connection to the login server has
// ended by then.
class GameCenterSignIn : public Component {
 private:
  void Created() override;
  void OnAccountValidateLoginToken();
  void OnSignedIn(bool success);
  void OnCheckAccountBySDK(bool has_bind, bool same_account);
  void OnChangeAccountBySDK(bool ret, bool use_local);
};
