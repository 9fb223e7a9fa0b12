#pragma once

#include "platform/scene/Component.h"

// Signs the player in to the game service of his iPhone. Binding his account to that service does not work at present:
// the login server is disconnected too early.
class GameCenterSignIn : public Component {
 private:
  void Created() override;
  void OnAccountValidateLoginToken();
  void OnSignedIn(bool success);
  void OnCheckAccountBySDK(bool has_bind, bool same_account);
  void OnChangeAccountBySDK(bool ret, bool use_local);
};
