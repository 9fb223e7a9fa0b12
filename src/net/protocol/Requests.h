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

// Sends requests to the login and the game server, and hands their replies to handlers. `Guard` says what a request
// needs so that it can be sent, and `Server` which server a reply comes from. Most requests are one line, and most
// replies a few:
//
//   PendingRequest BuildingMessages::SubmitGatherThroneRewards(int throne_id) {
//     return Requests::Send(Guard::Game, Id::EVENT_MGS_GATHER_THRONE_REWARDS, throne_id);
//   }
//   void OnParseGatherThroneRewardsData(QoNwkPacket& reply, QoNwkPacket& request) {
//     const int throne_id = request.ReadInt32();  // the request can be read again, from its first field on
//     ...
//   }
//   const ReplyHandlers building_handlers{
//       Server::Game, {{Id::EVENT_MGS_GATHER_THRONE_REWARDS, OnParseGatherThroneRewardsData}}};
//
// A reply without useful content needs no handler.
//
// Send is for changes that the client makes when the reply arrives. While such a request is pending, the same request
// is not sent again, however often the player taps.
//
// SendLocalChange is for local changes: those that the client has already made in its own records. In this example,
// BuyHorse changes the records, and SubmitBuyHorseByTH then calls SendLocalChange:
//
//   if (!CanSend() || !tribe->BuyHorse(horse, pay_with)) return;
//   AvatarMessages::SubmitBuyHorseByTH(tribe->ID, horse, pay_with).OnConfirmed([] { Warn("BuyNewHorse"); });
//
// Callers need not handle failures. OnRequestFailed is raised if a request is refused or lost, or if a local change
// cannot be sent. TribeCorrection then warns the player if he has caused the request, and fetches the tribe again if
// the client's records may be wrong.
class Requests {
 public:
  enum class Server { Login, Game };

  static inline ServerLink LoginLink{NetworkDefine::LoginServer};
  static inline ServerLink GameLink{NetworkDefine::GameServer};

  struct Failure {
    DBRetType Code;  // error code of the server; 0 if the server gave none
    // True: the server has answered, and refused the request. False: the server has not answered in time, its answer
    // was unusable, or the request could not be sent.
    bool IsAnswered;
    bool HasLocalChange;  // the client had already made the change in its own records
    bool ChangesNothing;  // the request changes nothing, or it does not matter if it fails (Change::None)
    // The player has caused the request by a touch or a key. Also true if the client has sent the request while it
    // handled the reply to an earlier request that the player had caused.
    bool IsByPlayer;
    bool WasReported;  // no warning should be shown, for example because the player has already got one
    long Frame;        // number of the frame in which the request was made
  };

  // A server has sent an error code.
  static inline Event<DBRetType /*ret_code*/, NetProtocol /*msg_id*/> OnError;
  // A request has failed: the server has refused it, no usable answer has come, or the request could not be sent.
  //
  // If CanSend does not allow a request, the event is usually not raised, because nothing has changed yet. The
  // exception is SendLocalChange: the client has then already made the change in its own records, so the event is
  // raised.
  static inline Event<NetProtocol /*msg_id*/, const Failure&> OnRequestFailed;
  static inline Event<NetProtocol /*msg_id*/> OnRequestConfirmed;
  // A request cannot be sent, because it is only allowed while the screen shows the player's own tribe
  // (Guard::OwnTribe). Now it shows another tribe, for example one that he is visiting, or none.
  static inline Event<> OnBlockedWhileVisiting;
  // The client's records may have changed, because a local change was sent or packets of a server were read since the
  // last frame. Listeners can use OnceLocalChangeIsConfirmed to wait for the server's confirmation.
  static inline Event<> OnModelChanged;
  // The game server is needed, but there is no connection.
  static inline Event<> OnGameServerMissing;

  // The protocol layer does not know the scenes, so it asks these functions. Classes of higher layers set them.
  static inline std::function<bool()> IsOwnTribeShown;  // whether the screen shows the player's own tribe now
  static inline std::function<bool()> IsInBattle;       // whether the player is in a battle now
  // Whether the client is fetching the player's tribe again at the moment, because its own records may be wrong.
  static inline std::function<bool()> IsCorrecting;

  // Whether a request to gather goods from a building has failed. TribeCorrection resets this after it has fetched the
  // whole tribe from the server again.
  static inline bool HasFailedHarvest = false;
  static inline double AnswerTimeout = 30;        // seconds until a request without an answer counts as lost
  static inline double TimeoutOnceOvertaken = 5;  // seconds, if the server has already answered a later request

  // Raises OnGameServerMissing if there is no connection.
  static bool CheckGameServerConnect();

  // Each value is written in its own size. An int takes 32 bits, and so does an enumeration that is declared with the
  // macro ENUM. A bool takes one byte, and so does an `enum class` that is based on bool, such as PayWith.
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
  // Who makes the change that a request is about: the server when it gets the request (ByServer), or the client in its
  // own records before it sends the request (AppliedLocally). None: the request changes nothing, or it does not matter
  // if it fails.
  enum class Change { ByServer, AppliedLocally, None };
  static PendingRequest SendPacket(Guard guard, QoNwkPacket packet, Change change = Change::ByServer);

  // Handles everything that has arrived from the servers. Called once a frame.
  static void Dispatch();
  static void HandlePacket(Server from, QoNwkPacket& packet);
  static void HandleLostRequest(const QoNetwork::QoNetworkManager::RequestAndToken& lost);
  // Runs the handler of a successful reply, or of a message from the server (then `request` is null). Returns false if
  // there is no such handler.
  static bool HandleReply(Server from, QoNwkPacket& reply, QoNwkPacket* request);

  // Runs the callback when the server has confirmed the local change (see SendLocalChange) that the client sends in the
  // same frame, before or after this call. If it sends several, the callback waits for the first one after this call
  // or, if there is none after it, for the last one before it. If the client sends no local change in this frame, the
  // next Dispatch runs the callback.
  //
  // If OnModelChanged is raised because of a local change, the callbacks that its listeners add wait for this change.
  //
  // If the server refuses the local change or does not answer, the callback never runs.
  static void OnceLocalChangeIsConfirmed(std::function<void()> callback);
  // Marks the current request as refused. Handlers call this if a reply has no error code, but its content says no.
  static void TreatAsRefused();

  // Whether there are local changes that the server has not answered yet. Until it has, the records that it sends may
  // be outdated.
  static bool HasUnconfirmedChanges();
  // Whether there are unconfirmed local changes that may concern records of this kind. If only the progress of missions
  // is unconfirmed, returns true only for mission records.
  static bool HasUnconfirmedChangesOf(RecordKind kind);
  // Like HasUnconfirmedChanges, but also true while callbacks of OnceLocalChangeIsConfirmed are waiting. Missions send
  // their progress in such callbacks, so the server may not know all progress until these have run.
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

// Reads the content of a packet from a server: everything after the header. Is not called for packets with an error
// code. A handler with two parameters also needs the request, so it runs only for replies. A handler with one parameter
// also runs for messages that the server sends by itself.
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
