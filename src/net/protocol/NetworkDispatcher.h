#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "data/ProductStack.h"
#include "net/protocol/ServerInfo.h"
#include "platform/scene/Component.h"

// The way to the servers: it makes and ends the connections, and hands on what has come from the network. What can be
// asked, and what is answered, stands in the families of messages/. One component for the whole run.
class NetworkDispatcher : public Component {
 public:
  static inline Ref<NetworkDispatcher> Instance;

  // Where the login server listens: a setting of the deployment.
  static inline std::string LoginServerIP = "127.0.0.1";
  static inline int LoginServerPort = 21000;

  // Whether somebody counts what the tribe gains. There are no goals in a battle, and on a visit they sleep.
  static inline std::function<bool()> AreMissionsCounting;

  static void ConnectLoginServer();
  static void DisconnectLoginServer();
  // False when there is no server, or a connection stands or is being made.
  static bool ConnectGameServer(const std::optional<ServerInfo::GameServerInfo>& server_info);
  static void DisconnectGameServer();

  static std::string CurLoginURL() { return "http://" + LoginServerIP; }
  static std::string CurGameURL();  // empty while no server is chosen

 private:
  void Created() override;
  void Step(float) override;
  int StepOrder() const override { return -1000; }  // everybody else sees the answers in the same frame

  void TellGains();

  std::map<int, ProductStacks> m_untold_gains;  // by tribe: its records go with each login
};
