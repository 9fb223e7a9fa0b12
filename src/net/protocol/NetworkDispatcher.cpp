#include "net/protocol/NetworkDispatcher.h"

#include "platform/base/Log.h"

COMPONENT(NetworkDispatcher)

void NetworkDispatcher::Created() {
  if (Instance) return;
  Instance = this;
  Object().SurviveSceneChange();
}

void NetworkDispatcher::ConnectLoginServer() {
  if (LoginLink.GetState() != ServerLink::State::Idle) {
    Log::WritePlain(LogLevel::Log, "ConnectLoginServer, m_connecter_login != null || m_login_connect_info != null");
    return;
  }
  ServerInfo::GameServerCurrent.reset();
  GameLink.Disconnect();
  Log::Write(LogLevel::Log, "ConnectLoginServer = " + LoginServerIP + ":" + std::to_string(LoginServerPort));
  LoginLink.Connect(LoginServerIP, LoginServerPort);
}

void NetworkDispatcher::DisconnectLoginServer() {
  if (!LoginLink.IsConnected()) Log::WritePlain(LogLevel::Log, "DisconnectLoginServer, m_login_connect_info == null");
  LoginLink.Disconnect();  // also gives up an attempt
}

bool NetworkDispatcher::ConnectGameServer(const std::optional<ServerInfo::GameServerInfo>& server_info) {
  if (!server_info || GameLink.GetState() != ServerLink::State::Idle) return false;
  Log::Write(LogLevel::Log, "Try ConnectGameServer = " + server_info->IP + ":" + std::to_string(server_info->Port));
  ServerInfo::GameServerCurrent = server_info;
  return GameLink.Connect(server_info->IP, server_info->Port);
}

std::string NetworkDispatcher::CurGameURL() {
  return ServerInfo::GameServerCurrent ? "http://" + ServerInfo::GameServerCurrent->IP : "";
}
