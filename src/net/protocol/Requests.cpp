#include "net/protocol/Requests.h"

#include <algorithm>
#include <cassert>
#include <map>

#include "model/base/RecordKind.h"
#include "net/transport/QoNetworkManager.h"
#include "platform/base/DateTime.h"
#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"

// What is known of a request until its answer has come.
struct RequestCall : QoNetwork::QoToken {
  NetProtocol Id;
  std::vector<std::uint8_t> Frame;
  double SentAt = 0;
  long SentIn = 0;  // a frame
  bool HasLocalChange = false, IsByPlayer = false, ChangesNothing = false;
  bool WasReported = false;  // why nothing comes of it
  bool IsOver = false;       // answered or given up
  bool IsToGame = false;
  int Number = 0;  // in the order in which they went out
  std::function<void()> Granted, Lost, Outdated;
  std::vector<std::function<void()>> Consequences;  // once it is granted
};

PendingRequest::operator bool() const {
  const auto call = m_call.lock();
  return call && !call->IsOver;
}

void PendingRequest::OnConfirmed(std::function<void()> tell) const {
  if (const auto call = m_call.lock()) call->Granted = std::move(tell);
}

void PendingRequest::OnLost(std::function<void()> take_back) const {
  if (const auto call = m_call.lock()) call->Lost = std::move(take_back);
}

void PendingRequest::OnOutdated(std::function<void()> tell) const {
  if (const auto call = m_call.lock()) call->Outdated = std::move(tell);
}

namespace {

std::vector<std::weak_ptr<RequestCall>> calls;     // the oldest first
std::vector<std::shared_ptr<RequestCall>> unsent;  // what could not go out, though the model may count on it
std::vector<std::function<void()>> consequences;   // of a deed whose request has yet to go out
std::weak_ptr<RequestCall> latest_deed;            // of this frame
int last_sent = 0, last_answered = 0;              // their numbers; the game server answers in that order, if at all
// Of the reply being handled.
bool is_replying = false, says_no = false;
bool has_news = false;  // was anything read that may have changed the model

using HandlerTable = std::map<std::pair<Requests::Server, int>, ReplyHandler>;

HandlerTable& Handlers() {
  static HandlerTable table;
  return table;
}

NetProtocol IdOf(const QoNwkPacket& packet) { return NetProtocol(static_cast<int>(packet.GetPacketID())); }

// The same request, which the server is still busy with.
std::shared_ptr<RequestCall> FindUnderWay(std::span<const std::uint8_t> frame) {
  for (const auto& each : calls) {
    const auto call = each.lock();
    if (call && !call->IsOver && std::ranges::equal(call->Frame, frame)) return call;
  }
  return nullptr;
}

void Fail(const RequestCall& call, bool is_answered, DBRetType code = DBRetType(0)) {
  Requests::OnRequestFailed(call.Id, {.Code = code,
                                      .IsAnswered = is_answered,
                                      .HasLocalChange = call.HasLocalChange,
                                      .ChangesNothing = call.ChangesNothing,
                                      .IsByPlayer = call.IsByPlayer,
                                      .WasReported = call.WasReported,
                                      .Frame = call.SentIn});
}

void Lose(RequestCall& call) {
  if (std::exchange(call.IsOver, true)) return;
  call.Consequences.clear();  // the transport keeps the call, and who waits for one of them would wait for ever
  if (call.Lost) call.Lost();
  Fail(call, false);
  call.WasReported = true;  // should the answer come after all
}

// The model has booked it, and no server has answered yet.
bool IsAhead(const std::shared_ptr<RequestCall>& call) {
  return call && call->HasLocalChange && !call->IsOver && call->Number > last_answered;
}

bool WasOvertaken(const RequestCall& call) { return call.IsToGame && call.Number < last_answered; }

void GiveUpOldCalls() {
  for (const auto& call : std::exchange(unsent, {})) Lose(*call);
  std::erase_if(calls, [](const auto& each) { return each.expired(); });
  for (const auto& each : std::vector(calls)) {
    const auto call = each.lock();
    if (!call || call->IsOver) continue;
    const double age = Clock::SecondsSinceStart() - call->SentAt;
    if (age >= Requests::AnswerTimeout || (WasOvertaken(*call) && age >= Requests::TimeoutOnceOvertaken)) Lose(*call);
  }
}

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

bool CanSend(Guard guard) {
  switch (guard) {
    case Guard::Login:
      return Requests::LoginLink.IsConnected();
    case Guard::Game:
      return Requests::CheckGameServerConnect();
    case Guard::OwnTribe:
      if (!Requests::CheckGameServerConnect()) return false;
      if (Requests::IsOwnTribeShown && Requests::IsOwnTribeShown()) return true;
      if (!is_replying)
        Requests::OnBlockedWhileVisiting();  // what only follows from another request has to wait, without a word
      return false;
    case Guard::GameWithoutReconnect:
      return Requests::GameLink.IsConnected();
  }
  return false;
}

PendingRequest Requests::SendPacket(Guard guard, QoNwkPacket packet, Change change) {
  const bool is_booked = change == Change::AppliedLocally;
  const bool can_send = CanSend(guard);
  if (!can_send && !is_booked) return {};
  if (const auto same = change == Change::ByServer ? FindUnderWay(packet.GetData()) : nullptr) {
    same->IsByPlayer |= Touches::IsHandling();  // now he waits for it, too
    return PendingRequest(same);
  }
  const auto call = std::make_shared<RequestCall>();
  call->Id = IdOf(packet);
  call->Frame.assign(packet.GetData().begin(), packet.GetData().end());
  call->SentAt = Clock::SecondsSinceStart();
  call->SentIn = Engine::FrameNumber();
  call->HasLocalChange = is_booked;
  call->ChangesNothing = change == Change::None;
  call->WasReported = !can_send;
  call->IsByPlayer = Touches::IsHandling();
  call->IsToGame = guard != Guard::Login;
  call->Number = ++last_sent;
  if (is_booked) {
    call->Consequences = std::exchange(consequences, {});
    latest_deed = call;
  }
  calls.push_back(call);
  const bool awaits_answer = packet.GetPacketType() == QoNwkPacket::NPT_REQUEST;
  const bool is_sent = can_send && (guard == Guard::Login ? LoginLink : GameLink).Send(std::move(packet), call);
  if (awaits_answer && !is_sent) unsent.push_back(call);
  return can_send ? PendingRequest(call) : PendingRequest();
}

void Requests::OnceLocalChangeIsConfirmed(std::function<void()> then) { consequences.push_back(std::move(then)); }

void Requests::Dispatch() {
  // Those that were told only when the deed had been asked for
  const auto deed = std::exchange(latest_deed, {}).lock();
  if (deed) OnModelChanged();
  for (auto& each : std::exchange(consequences, {})) deed ? deed->Consequences.push_back(std::move(each)) : each();
  LoginLink.Dispatch({[](QoNwkPacket& packet) { HandlePacket(Server::Login, packet); }, HandleLostRequest});
  GameLink.Dispatch({[](QoNwkPacket& packet) { HandlePacket(Server::Game, packet); }, HandleLostRequest});
  GiveUpOldCalls();
  if (std::exchange(has_news, false)) OnModelChanged();
}

void Requests::HandleLostRequest(const QoNetwork::QoNetworkManager::RequestAndToken& lost) {
  Lose(*std::static_pointer_cast<RequestCall>(lost.m_Token));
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
  const auto call = std::static_pointer_cast<RequestCall>(std::move(answered->m_Token));
  if (from == Server::Game) last_answered = call->Number;
  // Too late to count what it brings, as the tribe's record may have it by now.
  if (std::exchange(call->IsOver, true)) return Fail(*call, false);

  QoNwkPacket& request = answered->m_Request;
  const bool belongs = request.ChannelID == packet.ChannelID && request.GetPacketID() == packet.GetPacketID();
  if (!belongs) return Fail(*call, false);
  if (result != 0) {
    OnError(result, call->Id);
    return Fail(*call, true, result);
  }
  if (call->Outdated && HasUnconfirmedOrQueuedChanges()) return call->Outdated();
  says_no = false;
  {
    const Touches::Echo player(call->IsByPlayer);  // who also stands behind what comes of it
    is_replying = true;
    HandleReply(from, packet, &request);
    if (!says_no) {
      if (call->Granted) call->Granted();
      for (const auto& each : call->Consequences) each();
      OnRequestConfirmed(call->Id);
    }
    is_replying = false;
  }
  if (says_no) Fail(*call, true);
}

bool Requests::HandleReply(Server from, QoNwkPacket& reply, QoNwkPacket* request) {
  has_news = true;  // also without a handler: the server agrees with the model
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

void Requests::TreatAsRefused() { says_no = true; }

bool Requests::HasUnconfirmedChanges() {
  return std::ranges::any_of(calls, [](const auto& each) { return IsAhead(each.lock()); });
}

bool Requests::HasUnconfirmedChangesOf(RecordKind kind) {
  return std::ranges::any_of(calls, [kind](const auto& each) {
    const auto call = each.lock();
    return IsAhead(call) &&
           (kind == RecordKind::MissionInst || call->Id != NetProtocol::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT);
  });
}

bool Requests::HasUnconfirmedOrQueuedChanges() { return HasUnconfirmedChanges() || !consequences.empty(); }
