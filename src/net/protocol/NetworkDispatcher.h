#pragma once

#include "net/protocol/Requests.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/scene/Component.h"

// The client's gateway to the servers: what can be asked and what they answer, family by family. The component, one for
// the whole run, hands on what has come from the network.
class NetworkDispatcher : public Component,
                          public Requests,
                          public RecordEvents,
                          public ReplyEvents,
                          public LoginMessages,
                          public TribeMessages,
                          public BuildingMessages,
                          public StoreMessages,
                          public BattleMessages,
                          public AvatarMessages,
                          public TaskMessages,
                          public SocialMessages,
                          public ActivityMessages {
 public:
  static inline Ref<NetworkDispatcher> Instance;

  // Where the login server listens: a setting of the deployment.
  static inline std::string LoginServerIP = "127.0.0.1";
  static inline int LoginServerPort = 21000;

  static void ConnectLoginServer();
  static void DisconnectLoginServer();
  // False when there is no server, or a connection stands or is being made.
  static bool ConnectGameServer(const std::optional<ServerInfo::GameServerInfo>& server_info);
  static void DisconnectGameServer() { GameLink.Disconnect(); }

  static std::string CurLoginURL() { return "http://" + LoginServerIP; }
  static std::string CurGameURL();  // empty while no server is chosen

 private:
  void Created() override;
  void Step(float) override { Requests::Dispatch(); }
  int StepOrder() const override { return -1000; }  // everybody else sees the answers in the same frame
};
