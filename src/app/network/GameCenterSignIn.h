#pragma once

#include "platform/scene/Component.h"

// Ties the account to the player's identity at the platform's game service, so that another phone finds it. Only where
// there is such a service: on the iPhone.
class GameCenterSignIn : public Component {
 private:
  void Created() override;
  void OnAccountValidateLoginToken();
  void OnSignedIn(bool success);
  void OnCheckAccountBySDK(bool has_bind, bool same_account);
  void OnChangeAccountBySDK(bool ret, bool use_local);
};
