#include "net/protocol/Requests.h"

#include <algorithm>
#include <cassert>
#include <map>

#include "model/base/RecordKind.h"
#include "net/transport/QoNetworkManager.h"
#include "platform/base/DateTime.h"
#include "platform/scene/Engine.h"
#include "platform/ui/touch/Touches.h"

// Everything known about a request until its answer has come.
struct RequestState : QoNetwork::QoToken {
  NetProtocol Id;
  std::vector<std::uint8_t> Content;  // the bytes of the packet
  double SentAt = 0;                  // seconds since the start of the program
  long SentInFrame = 0;
  int Number = 0;  // requests are numbered in the order in which they were sent
  bool IsToGameServer = false;
  bool IsOver = false;  // answered or given up
  // See Requests::Failure.
  bool HasLocalChange = false, IsByPlayer = false, MayFailSilently = false, WasReported = false;
  std::function<void()> OnConfirmed, OnLost, OnOutdated;      // see PendingRequest
  std::vector<std::function<void()>> CallbacksOnceConfirmed;  // from Requests::OnceLocalChangeIsConfirmed
};

PendingRequest::operator bool() const {
  const auto state = m_state.lock();
  return state && !state->IsOver;
}

void PendingRequest::OnConfirmed(std::function<void()> callback) const {
  if (const auto state = m_state.lock()) state->OnConfirmed = std::move(callback);
}

void PendingRequest::OnLost(std::function<void()> callback) const {
  if (const auto state = m_state.lock()) state->OnLost = std::move(callback);
}

void PendingRequest::OnOutdated(std::function<void()> callback) const {
  if (const auto state = m_state.lock()) state->OnOutdated = std::move(callback);
}

namespace {

std::vector<std::weak_ptr<RequestState>> pending_requests;   // the oldest first; also contains unsent_requests
std::vector<std::shared_ptr<RequestState>> unsent_requests;  // could not be sent, and fail with the next Dispatch

// Callbacks passed to OnceLocalChangeIsConfirmed that do not belong to a request yet.
std::vector<std::function<void()>> queued_callbacks;

// The latest request about a change that the client has already made in its own records. Each Dispatch resets this.
std::weak_ptr<RequestState> request_of_latest_change;

// The game server answers requests in the order in which they were sent. If it skips one, the answer is probably lost.
int last_sent_number = 0, last_answered_number = 0;

bool is_handling_reply = false;
bool is_reply_refusal = false;    // the handler of the current reply has called TreatAsRefused
bool has_read_any_reply = false;  // in this frame; Dispatch then raises OnModelChanged

using HandlerTable = std::map<std::pair<Requests::Server, int>, ReplyHandler>;

HandlerTable& Handlers() {
  static HandlerTable table;
  return table;
}

NetProtocol IdOf(const QoNwkPacket& packet) { return NetProtocol(static_cast<int>(packet.GetPacketID())); }
DBRetType ErrorOf(const QoNwkPacket& packet) { return DBRetType(static_cast<int>(packet.GetPacketResult())); }

// Finds a pending request with exactly the same content.
std::shared_ptr<RequestState> FindPending(std::span<const std::uint8_t> content) {
  for (const auto& each : pending_requests) {
    const auto request = each.lock();
    if (request && !request->IsOver && std::ranges::equal(request->Content, content)) return request;
  }
  return nullptr;
}

// Stores what is needed later to handle the answer to a request, or to report its failure.
std::shared_ptr<RequestState> MakeState(const QoNwkPacket& packet, Guard guard, Requests::Change change) {
  const auto request = std::make_shared<RequestState>();
  request->Id = IdOf(packet);
  request->Content.assign(packet.GetData().begin(), packet.GetData().end());
  request->SentAt = Clock::SecondsSinceStart();
  request->SentInFrame = Engine::FrameNumber();
  request->HasLocalChange = change == Requests::Change::AppliedLocally;
  request->MayFailSilently = change == Requests::Change::None;
  request->IsByPlayer = Touches::IsByPlayer();
  request->IsToGameServer = guard != Guard::Login;  // only requests with Guard::Login go to the login server
  request->Number = ++last_sent_number;
  return request;
}

void ReportFailure(const RequestState& request, bool is_answered, DBRetType code = DBRetType(0)) {
  Requests::OnRequestFailed(request.Id, {.Code = code,
                                         .IsAnswered = is_answered,
                                         .HasLocalChange = request.HasLocalChange,
                                         .MayFailSilently = request.MayFailSilently,
                                         .IsByPlayer = request.IsByPlayer,
                                         .WasReported = request.WasReported,
                                         .Frame = request.SentInFrame});
}

// Gives up a request that could not be sent or to which no answer has come.
void GiveUp(RequestState& request) {
  if (request.IsOver) return;
  request.IsOver = true;
  // The player cannot claim a mission's reward while the mission's callback waits, so the callbacks are deleted.
  request.CallbacksOnceConfirmed.clear();
  if (request.OnLost) request.OnLost();
  ReportFailure(request, /*is_answered=*/false);
  request.WasReported = true;  // if the answer comes after all, the player is not warned again
}

bool IsUnconfirmedChange(const std::shared_ptr<RequestState>& request) {
  return request && request->HasLocalChange && !request->IsOver && request->Number > last_answered_number;
}

// How many seconds a request waits for its answer: less if the server has already answered a later request.
double TimeoutOf(const RequestState& request) {
  const bool was_overtaken = request.IsToGameServer && request.Number < last_answered_number;
  if (!was_overtaken) return Requests::AnswerTimeout;
  return std::min(Requests::AnswerTimeout, Requests::TimeoutOnceOvertaken);
}

// Gives up requests that could not be sent or have waited too long.
void GiveUpOldRequests() {
  const auto failed_requests = std::exchange(unsent_requests, {});
  for (const auto& request : failed_requests) GiveUp(*request);
  std::erase_if(pending_requests, [](const auto& each) { return each.expired(); });
  const auto candidates = pending_requests;  // a copy, because listeners may send new requests
  for (const auto& each : candidates) {
    const auto request = each.lock();
    if (!request || request->IsOver) continue;
    const double waiting_time = Clock::SecondsSinceStart() - request->SentAt;
    if (waiting_time >= TimeoutOf(*request)) GiveUp(*request);
  }
}

// Handles a reply without an error code. Its content can still say that the server has refused the request.
void HandleSuccessfulReply(Requests::Server from, QoNwkPacket& reply, QoNwkPacket& request, const RequestState& state) {
  is_reply_refusal = false;
  {
    // In this block, Touches::IsByPlayer returns whether the player has caused the request.
    const Touches::ByPlayer scope(state.IsByPlayer);
    is_handling_reply = true;  // CanSend then does not warn the player
    // RunHandler sets is_reply_refusal if the content of the reply says that the server has refused the request.
    Requests::RunHandler(from, reply, &request);
    if (!is_reply_refusal) {
      if (state.OnConfirmed) state.OnConfirmed();                            // set by the sender of the request
      for (const auto& callback : state.CallbacksOnceConfirmed) callback();  // from OnceLocalChangeIsConfirmed
      Requests::OnRequestConfirmed(state.Id);                                // an event for requests of all kinds
    }
    is_handling_reply = false;
  }
  if (is_reply_refusal) ReportFailure(state, /*is_answered=*/true);
}

// Handles the answer to a request: runs the handler of the reply, or reports why the request has failed.
void HandleAnswer(Requests::Server from, QoNwkPacket& answer, QoNetwork::QoNetworkManager::RequestAndToken& sent) {
  const auto state = std::static_pointer_cast<RequestState>(std::move(sent.m_Token));
  if (from == Requests::Server::Game) last_answered_number = state->Number;
  // A late reply is not read: the client may have fetched the tribe since, and its records may contain the change.
  const bool is_too_late = state->IsOver;
  if (is_too_late) return ReportFailure(*state, /*is_answered=*/false);
  state->IsOver = true;

  QoNwkPacket& request = sent.m_Request;
  const bool has_matching_ids = request.ChannelID == answer.ChannelID && request.GetPacketID() == answer.GetPacketID();
  if (!has_matching_ids) return ReportFailure(*state, /*is_answered=*/false);
  const DBRetType error = ErrorOf(answer);
  if (error != 0) {
    Requests::OnError(error, state->Id);
    return ReportFailure(*state, /*is_answered=*/true, error);
  }
  // The reply may lack the client's latest changes. The sender of the request then decides what to do.
  const bool is_outdated = state->OnOutdated && Requests::HasUnconfirmedOrQueuedChanges();
  if (is_outdated) return state->OnOutdated();
  HandleSuccessfulReply(from, answer, request, *state);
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

// Whether the condition `guard` for sending a request is met now.
bool CanSend(Guard guard) {
  switch (guard) {
    case Guard::Login:
      return Requests::LoginLink.IsConnected();
    case Guard::Game:
      return Requests::CheckGameServerConnect();  // without a connection, also makes the client reconnect
    case Guard::OwnTribe:
      if (!Requests::CheckGameServerConnect()) return false;
      if (Requests::IsOwnTribeShown && Requests::IsOwnTribeShown()) return true;
      // The player gets no warning about requests that the game sends by itself while it handles a reply.
      if (!is_handling_reply) Requests::OnBlockedWhileVisiting();
      return false;
    case Guard::GameWithoutReconnect:
      return Requests::GameLink.IsConnected();
  }
  return false;
}

// Returns an empty PendingRequest if CanSend does not allow the request.
PendingRequest Requests::SendPacket(Guard guard, QoNwkPacket packet, Change change) {
  const bool has_local_change = change == Change::AppliedLocally;  // the client has already changed its own records
  const bool can_send = CanSend(guard);
  if (!can_send && !has_local_change) return {};
  // If the player taps a button twice, the second request is not sent.
  const auto first_request = change == Change::ByServer ? FindPending(packet.GetData()) : nullptr;
  if (first_request) {
    if (Touches::IsByPlayer()) first_request->IsByPlayer = true;  // the player gets a warning if it fails
    return PendingRequest(first_request);
  }

  const auto request = MakeState(packet, guard, change);
  request->WasReported = !can_send;
  if (has_local_change) {
    // The callbacks in the queue run when the server has confirmed this request.
    request->CallbacksOnceConfirmed = std::exchange(queued_callbacks, {});
    request_of_latest_change = request;
  }
  pending_requests.push_back(request);

  const bool expects_answer = packet.GetPacketType() == QoNwkPacket::NPT_REQUEST;
  ServerLink& link = guard == Guard::Login ? LoginLink : GameLink;
  const bool is_sent = can_send && link.Send(std::move(packet), request);
  if (expects_answer && !is_sent) unsent_requests.push_back(request);
  return can_send ? PendingRequest(request) : PendingRequest();
}

void Requests::OnceLocalChangeIsConfirmed(std::function<void()> callback) {
  queued_callbacks.push_back(std::move(callback));
}

// Runs once a frame. Handles what has come from the servers, and gives up requests that have waited too long.
void Requests::Dispatch() {
  const auto change_request = request_of_latest_change.lock();
  request_of_latest_change.reset();
  // This event must be raised before queued_callbacks is emptied, because its listeners may add callbacks.
  if (change_request) OnModelChanged();
  // If the client has just reported a change to the server, the callbacks wait until the server has confirmed it.
  // Otherwise, they run now.
  auto new_callbacks = std::exchange(queued_callbacks, {});
  for (auto& callback : new_callbacks) {
    if (change_request) {
      change_request->CallbacksOnceConfirmed.push_back(std::move(callback));
    } else {
      callback();
    }
  }
  LoginLink.Dispatch({[](QoNwkPacket& packet) { HandlePacket(Server::Login, packet); }, HandleLostRequest});
  GameLink.Dispatch({[](QoNwkPacket& packet) { HandlePacket(Server::Game, packet); }, HandleLostRequest});
  GiveUpOldRequests();
  if (has_read_any_reply) {
    has_read_any_reply = false;
    OnModelChanged();  // the packets from the servers may have changed the client's records
  }
}

void Requests::HandleLostRequest(const QoNetwork::QoNetworkManager::RequestAndToken& lost) {
  GiveUp(*std::static_pointer_cast<RequestState>(lost.m_Token));
}

// Handles a packet from a server: the answer to a request, or a message that the server has sent by itself.
void Requests::HandlePacket(Server from, QoNwkPacket& packet) {
  const bool is_answer = packet.GetPacketType() == QoNwkPacket::NPT_ACK;
  if (is_answer) {
    auto sent_request = QoNetwork::QoNetworkManager::GetInstance().RemoveSendRequest(packet.GetPacketToken());
    if (sent_request) HandleAnswer(from, packet, *sent_request);
    return;
  }
  const DBRetType error = ErrorOf(packet);
  if (error != 0) return OnError(error, IdOf(packet));
  RunHandler(from, packet, /*request=*/nullptr);
}

// Runs the handler for a reply, or for a message that the server has sent by itself. Returns false if there is none.
bool Requests::RunHandler(Server from, QoNwkPacket& reply, QoNwkPacket* request) {
  // Makes Dispatch raise OnModelChanged. Even a reply without a handler may confirm a change.
  has_read_any_reply = true;
  const auto found = Handlers().find({from, IdOf(reply)});
  if (found == Handlers().end()) return false;
  const ReplyHandler& handler = found->second;
  if (handler.Read) {
    handler.Read(reply);
    return true;
  }
  if (!request) return false;
  request->SetReadOffset(request->GetDataPos());  // the handler reads the request from its first field on
  handler.ReadWithRequest(reply, *request);
  return true;
}

std::vector<std::pair<Requests::Server, NetProtocol>> Requests::AllHandled() {
  std::vector<std::pair<Server, NetProtocol>> all;
  for (const auto& [key, handler] : Handlers()) all.emplace_back(key.first, NetProtocol(key.second));
  return all;
}

void Requests::TreatAsRefused() { is_reply_refusal = true; }

bool Requests::HasUnconfirmedChanges() {
  return std::ranges::any_of(pending_requests, [](const auto& each) { return IsUnconfirmedChange(each.lock()); });
}

bool Requests::HasUnconfirmedChangesOf(RecordKind kind) {
  return std::ranges::any_of(pending_requests, [kind](const auto& each) {
    const auto request = each.lock();
    if (!IsUnconfirmedChange(request)) return false;
    const bool only_changes_mission = request->Id == NetProtocol::EVENT_MGS_ADD_MISSIONINST_FINISHCOUNT;
    return !only_changes_mission || kind == RecordKind::MissionInst;
  });
}

bool Requests::HasUnconfirmedOrQueuedChanges() { return HasUnconfirmedChanges() || !queued_callbacks.empty(); }
