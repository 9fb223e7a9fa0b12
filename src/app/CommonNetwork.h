#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "app/Singleton.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/ServerInfo.h"
#include "platform/base/Enum.h"
#include "platform/base/Event.h"
#include "platform/base/Math.h"
#include "platform/scene/Template.h"

class ConnectingDlg;
class TribeInst;
class WarningDlg;

// Leads the player from the login to the game and back: logs in, enters a game server, finds a lost connection again,
// fetches the tribe and opens the first scene. It also says on the screen how the network is doing.
class CommonNetwork : public Singleton<CommonNetwork> {
 public:
  ENUM(ConnectState, Prepare, ConnectToLogin, ConnectToGame)

  ConnectState CurConnectState() const { return m_connect_state; }

  // With the name and password of AccountInfo::CacheAccountInfo. Both connect first when they have to.
  void LoginAccount();
  void RegNewAccount(bool random);  // random: the server makes up name and password

  void TryGetMyTribe();                              // or creates it
  void DoFinishGetTribeData(TribeInst& tribe_inst);  // opens the first scene
  void ReturnToLogin();
  void SafetyDisconnectGameServer();

  bool IsReconnectingGame() const { return m_is_reconnecting_game; }
  void SetIsReconnectingGame(bool reconnecting);

  // The services below may be called at any time; without a controller or a scene they do nothing.

  // A text that floats up and fades.
  static WarningDlg* BeginWarning(const std::string& text);
  static WarningDlg* BeginWarning(const std::string& text, const Color& color);
  static WarningDlg* BeginWarning(const std::string& text, const Color& color, float show_time);

  // Covers the screen until CloseConnecting. There is one at most, and the first text stays.
  static ConnectingDlg* ShowConnecting(const std::string& tips = "");
  static void CloseConnecting();

  // The answer of the payment service, which always comes.
  static inline Event<bool /*success*/, const std::string& /*msg*/> OnPayOrderResult;

 private:
  void Created() override;

  ConnectState m_connect_state;
  bool m_is_reconnecting_game = false;

  Template<ConnectingDlg> PrefabUIConnecting;
  Template<WarningDlg> PrefabUIWarningDlg;

  FIELDS(CommonNetwork, PrefabUIConnecting, PrefabUIWarningDlg)
};
