#pragma once

#include "platform/scene/Component.h"

// Binds the account to the player's identity at the game service of the phone, so that he finds his tribe again on
// another phone. Does this only on iPhones. So far it only checks an account that is bound already: the other requests
// need the login server, whose connection has ended by then, so they are never sent.
class GameCenterSignIn : public Component {
 private:
  void Created() override;
  void OnAccountValidateLoginToken();
  void OnSignedIn(bool success);
  void OnCheckAccountBySDK(bool has_bind, bool same_account);
  void OnChangeAccountBySDK(bool ret, bool use_local);
};
