#include "net/protocol/Requests.h"

#include <cassert>
#include <unordered_map>

#include "net/transport/QoNetworkManager.h"

namespace {

std::unordered_map<std::uint32_t, ReplyHandler>& Handlers() {
  static std::unordered_map<std::uint32_t, ReplyHandler> handlers;
  return handlers;
}

}  // namespace

ReplyHandlers::ReplyHandlers(std::initializer_list<std::pair<NetProtocol, ReplyHandler>> handlers) {
  for (const auto& [id, handler] : handlers) {
    [[maybe_unused]] const bool is_new = Handlers().emplace(static_cast<std::uint32_t>(id), handler).second;
    assert(is_new);
  }
}

bool Requests::CheckGameServerConnect() {
  if (GameLink.IsConnected()) return true;
  OnGameServerMissing();
  return false;
}

bool Requests::SendPacket(Guard guard, QoNwkPacket packet) {
  switch (guard) {
    case Guard::Login:
      return LoginLink.Send(std::move(packet));
    case Guard::IfInGame:
      return GameLink.Send(std::move(packet));
    case Guard::OwnTribe:
      if (!CheckGameServerConnect() || !IsOwnTribeShown || !IsOwnTribeShown()) return false;
      return GameLink.Send(std::move(packet));
    case Guard::Game:
      return CheckGameServerConnect() && GameLink.Send(std::move(packet));
  }
  return false;
}

void Requests::Dispatch() {
  LoginLink.Dispatch(HandlePacket);
  GameLink.Dispatch(HandlePacket);
}

void Requests::HandlePacket(QoNwkPacket& packet) {
  QoNwkPacket request;
  if (packet.GetPacketType() == QoNwkPacket::NPT_ACK) {
    auto answered = QoNetwork::QoNetworkManager::GetInstance().RemoveSendRequest(packet.GetPacketToken());
    if (!answered) return;  // nobody asked
    request = std::move(answered->m_Request);
    request.SetReadOffset(request.GetDataPos());
  }
  if (packet.GetPacketResult() != 0) {
    OnError(DBRetType(static_cast<int>(packet.GetPacketResult())), NetProtocol(static_cast<int>(packet.GetPacketID())));
    return;
  }
  const auto handler = Handlers().find(packet.GetPacketID());
  if (handler != Handlers().end()) handler->second(packet, request);
}
