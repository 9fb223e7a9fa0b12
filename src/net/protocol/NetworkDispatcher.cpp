#include "net/protocol/NetworkDispatcher.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/Requests.h"
#include "platform/base/Log.h"

COMPONENT(NetworkDispatcher)

void NetworkDispatcher::Created() {
  if (Instance) return;
  Instance = this;
  Object().SurviveSceneChange();
  Listen(Requests::OnModelChanged, &NetworkDispatcher::RaiseGains);
}

void NetworkDispatcher::Step(float) { Requests::Dispatch(); }

// Raises TribeInfo::OnTribeGain for the goods that the tribe has gained, so that missions count them.
void NetworkDispatcher::RaiseGains() {
  TribeInst* tribe = AccountInfo::MyTribe();
  // True while the client fetches the tribe again to correct its own records.
  const bool is_correcting = Requests::IsCorrecting && Requests::IsCorrecting();
  // The server may still refuse unconfirmed changes, so missions do not count the gains yet.
  if (!tribe || is_correcting || Requests::HasUnconfirmedChanges()) return;
  ProductStacks& gains = m_unreported_gains[tribe->ID];
  std::ranges::copy(tribe->TakeGains(), std::back_inserter(gains));
  // During a visit to another tribe, missions count no gains. The gains then wait in m_unreported_gains.
  const bool are_missions_counting = AreMissionsCounting && AreMissionsCounting();
  if (!are_missions_counting) return;
  const ProductStacks sums = CommonManager::ConvertStorageListToDict(gains);  // one stack for each product
  gains.clear();
  for (const ProductStack& gain : sums) TribeInfo::OnTribeGain(*tribe, gain.ProtoID, gain.Count);
}

// Begins to connect to the login server. Ends the connection to the game server, because the next login chooses a game
// server again.
void NetworkDispatcher::ConnectLoginServer() {
  const bool is_connecting_or_connected = Requests::LoginLink.GetState() != ServerLink::State::Idle;
  if (is_connecting_or_connected) {
    Log::WritePlain(LogLevel::Log, "ConnectLoginServer, m_connecter_login != null || m_login_connect_info != null");
    return;
  }
  ServerInfo::GameServerCurrent.reset();
  Requests::GameLink.Disconnect();
  Log::Write(LogLevel::Log, "ConnectLoginServer = " + LoginServerIP + ":" + std::to_string(LoginServerPort));
  Requests::LoginLink.Connect(LoginServerIP, LoginServerPort);
}

void NetworkDispatcher::DisconnectLoginServer() {
  if (!Requests::LoginLink.IsConnected()) {
    Log::WritePlain(LogLevel::Log, "DisconnectLoginServer, m_login_connect_info == null");
  }
  Requests::LoginLink.Disconnect();  // also stops an attempt to connect
}

bool NetworkDispatcher::ConnectGameServer(const std::optional<ServerInfo::GameServerInfo>& server_info) {
  if (!server_info || Requests::GameLink.GetState() != ServerLink::State::Idle) return false;
  Log::Write(LogLevel::Log, "Try ConnectGameServer = " + server_info->IP + ":" + std::to_string(server_info->Port));
  ServerInfo::GameServerCurrent = server_info;
  return Requests::GameLink.Connect(server_info->IP, server_info->Port);
}

void NetworkDispatcher::DisconnectGameServer() { Requests::GameLink.Disconnect(); }

std::string NetworkDispatcher::CurGameURL() {
  return ServerInfo::GameServerCurrent ? "http://" + ServerInfo::GameServerCurrent->IP : "";
}
