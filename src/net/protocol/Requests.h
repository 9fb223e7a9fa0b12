#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "net/protocol/CanSend.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/PendingRequest.h"
#include "net/protocol/ServerLink.h"
#include "net/transport/QoNwkPacket.h"
#include "platform/base/Event.h"

struct RecordKind;

using QoNetwork::QoNwkPacket;

// Sends requests to the servers, and hands their replies to handlers:
//
//   PendingRequest BuildingMessages::SubmitGatherThroneRewards(int throne_id) {
//     return Requests::Send(Guard::Game, Id::EVENT_MGS_GATHER_THRONE_REWARDS, throne_id);
//   }
//   const ReplyHandlers building_handlers{
//       Server::Game, {{Id::EVENT_MGS_GATHER_THRONE_REWARDS, OnParseGatherThroneRewardsData}}};
//
// Guard::Game means that the request needs a connection to the game server. If the client has already made the change
// in its own records, use SendLocalChange instead of Send.
//
// If a request fails and the client's records may be wrong now, TribeCorrection fetches the tribe from the server
// again.
class Requests {
 public:
  enum class Server { Login, Game };

  static inline ServerLink LoginLink{NetworkDefine::LoginServer};
  static inline ServerLink GameLink{NetworkDefine::GameServer};

  // Details about a failed request.
  struct Failure {
    DBRetType Code;        // error code of the server; 0 if the server gave none
    bool IsAnswered;       // the server has answered that it refuses the request
    bool HasLocalChange;   // the client had already made the change in its own records
    bool MayFailSilently;  // the failure can be ignored
    bool IsByPlayer;       // the player has caused the request, directly or through an earlier request
    bool WasReported;      // the player has already got a warning, or needs none
    long Frame;            // number of the frame in which the request was made
  };

  // A server has sent an error code.
  static inline Event<DBRetType /*ret_code*/, NetProtocol /*msg_id*/> OnError;
  // The server has refused a request, or no usable answer has come.
  static inline Event<NetProtocol /*msg_id*/, const Failure&> OnRequestFailed;
  static inline Event<NetProtocol /*msg_id*/> OnRequestConfirmed;
  // A request cannot be sent, because the screen does not show the player's own tribe (Guard::OwnTribe).
  static inline Event<> OnBlockedWhileVisiting;
  // The client's records may have changed, because a local change was sent or packets from a server were read.
  static inline Event<> OnModelChanged;
  // The game server is needed, but there is no connection.
  static inline Event<> OnGameServerMissing;

  // The protocol layer does not know the scenes, so it asks these functions. Classes of higher layers set them.
  static inline std::function<bool()> IsOwnTribeShown;  // whether the screen shows the player's own tribe now
  static inline std::function<bool()> IsInBattle;       // whether the player is in a battle now
  // Whether the client is fetching the player's tribe again, because the client's records may be wrong.
  static inline std::function<bool()> IsCorrecting;

  // Whether a request to gather goods from a building has failed. TribeCorrection resets this after it has fetched the
  // whole tribe from the server again.
  static inline bool HasFailedHarvest = false;
  static inline double AnswerTimeout = 30;        // seconds until a request without an answer counts as lost
  static inline double TimeoutOnceOvertaken = 5;  // seconds, if the server has already answered a later request

  // Raises OnGameServerMissing if there is no connection.
  static bool CheckGameServerConnect();

  // Sends the values in this order. Their types matter: an int takes four bytes in the packet, but a bool only one.
  template <class... Values>
  static PendingRequest Send(Guard guard, NetProtocol id, const Values&... values) {
    return SendPacket(guard, MakePacket(QoNwkPacket::NPT_REQUEST, id, values...));
  }
  template <class... Values>
  static PendingRequest SendLocalChange(Guard guard, NetProtocol id, const Values&... values) {
    return SendPacket(guard, MakePacket(QoNwkPacket::NPT_REQUEST, id, values...), Change::AppliedLocally);
  }
  // A message gets no answer.
  template <class... Values>
  static void SendMessage(Guard guard, NetProtocol id, const Values&... values) {
    SendPacket(guard, MakePacket(QoNwkPacket::NPT_MESSAGE, id, values...));
  }
  template <class... Values>
  static QoNwkPacket MakePacket(QoNwkPacket::QoNwkPacketType type, NetProtocol id, const Values&... values) {
    QoNwkPacket packet(type);
    packet.SetPacketID(static_cast<std::uint32_t>(id));
    (Put(packet, values), ...);
    return packet;
  }
  enum class Change {
    ByServer,        // the client changes its own records only when the server has confirmed the request
    AppliedLocally,  // the client has already made the change in its own records
    None             // if the request fails, the failure can be ignored
  };
  // A request with Change::ByServer is not sent while the same request is still pending.
  static PendingRequest SendPacket(Guard guard, QoNwkPacket packet, Change change = Change::ByServer);

  // Handles everything that has arrived from the servers. Called once a frame.
  static void Dispatch();
  static void HandlePacket(Server from, QoNwkPacket& packet);
  static void HandleLostRequest(const QoNetwork::QoNetworkManager::RequestAndToken& lost);
  // Runs the handler of a successful reply, or of a message from the server (then `request` is null). Returns false if
  // there is no such handler.
  static bool RunHandler(Server from, QoNwkPacket& reply, QoNwkPacket* request);

  // Runs the callback when the server has confirmed what the client has changed in this frame. If the client has
  // changed nothing, runs the callback in the next Dispatch. If the change fails, the callback never runs.
  static void OnceLocalChangeIsConfirmed(std::function<void()> callback);
  // Marks the current request as refused. Handlers call this if a reply has no error code, but its content says no.
  static void TreatAsRefused();

  // Whether there are local changes that the server has not answered yet. Until it has, the records that it sends may
  // be outdated.
  static bool HasUnconfirmedChanges();
  // Whether there are unconfirmed local changes that may concern records of this kind.
  static bool HasUnconfirmedChangesOf(RecordKind kind);
  // Like HasUnconfirmedChanges, but also true while callbacks of OnceLocalChangeIsConfirmed are waiting, because these
  // may send further changes.
  static bool HasUnconfirmedOrQueuedChanges();
  static std::vector<std::pair<Server, NetProtocol>> AllHandled();  // the packets that have a handler

 private:
  template <class Value>
  static void Put(QoNwkPacket& packet, const Value& value) {
    if constexpr (requires { typename Value::Values; }) {
      packet.Write(static_cast<std::int32_t>(value));
    } else {
      packet.Write(value);
    }
  }
};

// A function that reads packets from a server. If it has the parameter `request`, it is only called for replies.
struct ReplyHandler {
  ReplyHandler(void (*read)(QoNwkPacket& reply)) : Read(read) {}
  ReplyHandler(void (*read)(QoNwkPacket& reply, QoNwkPacket& request)) : ReadWithRequest(read) {}

  void (*Read)(QoNwkPacket&) = nullptr;
  void (*ReadWithRequest)(QoNwkPacket&, QoNwkPacket&) = nullptr;
};

// Registers the handlers for the packets that one of the servers sends. There may be only one handler for each type of
// packet (NetProtocol).
struct ReplyHandlers {
  ReplyHandlers(Requests::Server from, std::initializer_list<std::pair<NetProtocol, ReplyHandler>> handlers);
};

// Reads a list: the number of items, then the items. If the number is too high, stops at the end of the packet.
template <class ReadItem>
void ReadItems(QoNwkPacket& packet, const ReadItem& read_item) {
  constexpr int SmallestItem = 4;
  for (int count = packet.ReadInt32(); count > 0 && packet.GetUnreadSize() >= SmallestItem; --count) read_item();
}
