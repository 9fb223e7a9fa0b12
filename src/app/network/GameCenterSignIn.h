#pragma once

#include "platform/scene/Component.h"

// Signs the player in to the game service of his iPhone. If his account is bound to an id at that service, checks that
// he has signed in with this id.
//
// This class should also bind accounts to such ids, so that a player finds his tribe again on another phone. That does
// not work at present: it needs the login server, but the game disconnects from the login server before the player
// signs in to the game service.
class GameCenterSignIn : public Component {
 private:
  void Created() override;
  void OnAccountValidateLoginToken();
  void OnSignedIn(bool success);
  void OnCheckAccountBySDK(bool has_bind, bool same_account);
  void OnChangeAccountBySDK(bool ret, bool use_local);
};
