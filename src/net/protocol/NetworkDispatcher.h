#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "data/ProductStack.h"
#include "net/protocol/ServerInfo.h"
#include "platform/scene/Component.h"

// Opens and closes the connections to the login server and the game server. The requests themselves are in messages/.
class NetworkDispatcher : public Component {
 public:
  static inline Ref<NetworkDispatcher> Instance;

  // Address of the login server. The options of the program can change it.
  static inline std::string LoginServerIP = "127.0.0.1";
  static inline int LoginServerPort = 21000;

  // Returns whether missions currently count the goods that the tribe gains. False during battles and visits to other
  // tribes.
  static inline std::function<bool()> AreMissionsCounting;

  static void ConnectLoginServer();
  static void DisconnectLoginServer();
  // Returns false if no server is given, or if a connection exists or is being opened.
  static bool ConnectGameServer(const std::optional<ServerInfo::GameServerInfo>& server_info);
  static void DisconnectGameServer();

  static std::string CurLoginURL() { return "http://" + LoginServerIP; }
  static std::string CurGameURL();  // "" if no server is chosen

 private:
  void Created() override;
  void Step(float) override;
  // In each frame, handles the servers' replies before the other components run.
  int StepOrder() const override { return -1000; }

  void RaiseGains();

  // Gained goods for which no event was raised yet, by the id of the tribe. Kept here, because a login replaces the
  // records of the tribe.
  std::map<int, ProductStacks> m_unreported_gains;
};
