#include "net/protocol/Requests.h"

#include <cassert>
#include <map>

#include "net/transport/QoNetworkManager.h"

namespace {

using HandlerTable = std::map<std::pair<Requests::Server, int>, ReplyHandler>;

HandlerTable& Handlers() {
  static HandlerTable table;
  return table;
}

NetProtocol IdOf(const QoNwkPacket& packet) { return NetProtocol(static_cast<int>(packet.GetPacketID())); }

void ReportLost(const QoNwkPacket& request) { Requests::OnRequestFailed(IdOf(request)); }

}  // namespace

ReplyHandlers::ReplyHandlers(Requests::Server from,
                             std::initializer_list<std::pair<NetProtocol, ReplyHandler>> handlers) {
  for (const auto& [id, handler] : handlers) {
    [[maybe_unused]] const bool is_new = Handlers().try_emplace({from, id}, handler).second;
    assert(is_new);
  }
}

bool Requests::CheckGameServerConnect() {
  if (GameLink.IsConnected()) return true;
  OnGameServerMissing();
  return false;
}

bool Requests::CanSend(Guard guard) {
  switch (guard) {
    case Guard::Login:
      return LoginLink.IsConnected();
    case Guard::Game:
      return CheckGameServerConnect();
    case Guard::OwnTribe:
      return CheckGameServerConnect() && IsOwnTribeShown && IsOwnTribeShown();
    case Guard::IfInGame:
      return GameLink.IsConnected();
  }
  return false;
}

RequestUnderWay Requests::SendPacket(Guard guard, QoNwkPacket packet) {
  if (!CanSend(guard)) return {};
  const auto token = std::make_shared<QoNetwork::QoToken>();
  (guard == Guard::Login ? LoginLink : GameLink).Send(std::move(packet), token);
  return RequestUnderWay(token);
}

void Requests::Dispatch() {
  LoginLink.Dispatch({[](QoNwkPacket& packet) { HandlePacket(Server::Login, packet); }, ReportLost});
  GameLink.Dispatch({[](QoNwkPacket& packet) { HandlePacket(Server::Game, packet); }, ReportLost});
}

void Requests::HandlePacket(Server from, QoNwkPacket& packet) {
  const DBRetType result(static_cast<int>(packet.GetPacketResult()));
  if (packet.GetPacketType() != QoNwkPacket::NPT_ACK) {
    if (result != 0) return OnError(result, IdOf(packet));
    HandleReply(from, packet, nullptr);
    return;
  }
  auto answered = QoNetwork::QoNetworkManager::GetInstance().RemoveSendRequest(packet.GetPacketToken());
  if (!answered) return;  // nobody asked
  answered->m_Token.reset();
  QoNwkPacket& request = answered->m_Request;
  const bool belongs = request.ChannelID == packet.ChannelID && request.GetPacketID() == packet.GetPacketID();
  if (belongs && result == 0) {
    HandleReply(from, packet, &request);
    return;
  }
  if (belongs) OnError(result, IdOf(packet));
  OnRequestFailed(IdOf(request));
}

bool Requests::HandleReply(Server from, QoNwkPacket& reply, QoNwkPacket* request) {
  const auto found = Handlers().find({from, IdOf(reply)});
  if (found == Handlers().end()) return false;
  const ReplyHandler& handler = found->second;
  if (handler.Read) {
    handler.Read(reply);
    return true;
  }
  if (!request) return false;
  request->SetReadOffset(request->GetDataPos());
  handler.ReadWithRequest(reply, *request);
  return true;
}

std::vector<std::pair<Requests::Server, NetProtocol>> Requests::AllHandled() {
  std::vector<std::pair<Server, NetProtocol>> all;
  for (const auto& [key, handler] : Handlers()) all.emplace_back(key.first, NetProtocol(key.second));
  return all;
}
