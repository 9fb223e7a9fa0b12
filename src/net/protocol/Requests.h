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

// The road of every request and reply. Most operations of the servers are one line to ask and a few to answer:
//
//   PendingRequest BuildingMessages::SubmitMakeNewItem(int product_id) {
//     return Requests::Send(Guard::Game, Id::EVENT_MGS_MAKE_NEW_ITEM, product_id);
//   }
//   void OnParseMakeNewItemData(QoNwkPacket& reply, QoNwkPacket& request) {
//     const int product_id = request.ReadInt32();  // what was asked, again from its first field on
//     ...
//   }
//   const ReplyHandlers building_handlers{Server::Game, {{Id::EVENT_MGS_MAKE_NEW_ITEM, OnParseMakeNewItemData}}};
//
// A reply that says nothing of use has no handler: it only ends its request, and only an error refuses that.
//
// What the server counts is sent with Send, and asked for once however often the player taps. What the model has
// counted ahead is told with SendLocalChange:
//
//   if (!CanSend() || !tribe->BuyHorse(horse, use_res)) return;
//   AvatarMessages::SubmitBuyHorseByTH(tribe->ID, horse, use_res).OnConfirmed([] { Warn("BuyNewHorse"); });
//
// Nobody has to look after a "no", or a request that cannot go out: OnRequestFailed brings the tribe back to what the
// server holds, and tells the player. CanSend only saves him the way there and back.
class Requests {
 public:
  enum class Server { Login, Game };

  static inline ServerLink LoginLink{NetworkDefine::LoginServer};
  static inline ServerLink GameLink{NetworkDefine::GameServer};

  struct Failure {
    DBRetType Code;       // of the server; 0 where it gave none
    bool IsAnswered;      // refused; or else lost, and the server may have done what it was asked for
    bool HasLocalChange;  // the model had gone ahead
    bool ChangesNothing;
    bool IsByPlayer;   // a finger has asked for it, or for what it follows from
    bool WasReported;  // nothing is left to be said about it
    long Frame;        // in which it was asked for
  };

  // A server refused a request.
  static inline Event<DBRetType /*ret_code*/, NetProtocol /*msg_id*/> OnError;
  // A request has not done what it was for: it was refused, also by a "no" in a successful reply, or its answer has not
  // come in time or before the end of its connection. What the model has gone ahead with fails, too, when it cannot go
  // out at all.
  static inline Event<NetProtocol /*msg_id*/, const Failure&> OnRequestFailed;
  static inline Event<NetProtocol /*msg_id*/> OnRequestConfirmed;
  // What is for the own tribe only was asked for while another is shown.
  static inline Event<> OnBlockedWhileVisiting;
  // The model may say otherwise than before: a deed was booked in this frame, or replies were read. A handler tells
  // what follows from that with OnceLocalChangeIsConfirmed.
  static inline Event<> OnModelChanged;
  // A request needs the game server, and there is no connection.
  static inline Event<> OnGameServerMissing;
  // Whether the tribe on the screen is the player's own.
  static inline std::function<bool()> IsOwnTribeShown;
  static inline std::function<bool()> IsInBattle;
  // Whether the model may hold what no server has agreed to, so that each list of a record counts as it comes.
  static inline std::function<bool()> IsCorrecting;
  // Whether a harvest has failed since the tribe was last put right.
  static inline bool HasFailedHarvest = false;
  static inline double AnswerTimeout = 30;        // seconds for an answer
  static inline double TimeoutOnceOvertaken = 5;  // once a later request has its own: this one was lost

  static bool CheckGameServerConnect();

  // Each value is written as what it is: an int or an enumeration as 32 bits, a bool as one byte, a text as a text.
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
  enum class Change { ByServer, AppliedLocally, None };  // who counts first what a request changes
  static PendingRequest SendPacket(Guard guard, QoNwkPacket packet, Change change = Change::ByServer);

  // Handles all that has come from the servers. Once a frame.
  static void Dispatch();
  static void HandlePacket(Server from, QoNwkPacket& packet);
  static void HandleLostRequest(const QoNetwork::QoNetworkManager::RequestAndToken& lost);
  // Runs the handler of a successful reply. The request is null for what a server sends unasked. False when
  // there is no handler for it.
  static bool HandleReply(Server from, QoNwkPacket& reply, QoNwkPacket* request);
  // For what follows from a deed that the model is just booking, and whose own request goes out in this frame: it runs
  // once that is granted, and never after a refusal. Without such a request it runs with the next frame.
  static void OnceLocalChangeIsConfirmed(std::function<void()> then);
  // For the handler of a successful reply that says no.
  static void TreatAsRefused();
  // Whether the model has booked what no server has answered yet, so that a record that comes now cannot know of it.
  static bool HasUnconfirmedChanges();
  // The same for a record of that kind: what is counted for a goal changes only missions.
  static bool HasUnconfirmedChangesOf(RecordKind kind);
  // The same for a whole tribe: it also has the goals, and what the last reply counts for is told a frame later.
  static bool HasUnconfirmedOrQueuedChanges();
  static std::vector<std::pair<Server, NetProtocol>> AllHandled();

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

// Reads a successful reply, from its first field on. A handler that takes the request runs only for the acknowledgement
// of a request of its id; the other kind also for what a server sends unasked.
struct ReplyHandler {
  ReplyHandler(void (*read)(QoNwkPacket& reply)) : Read(read) {}
  ReplyHandler(void (*read)(QoNwkPacket& reply, QoNwkPacket& request)) : ReadWithRequest(read) {}

  void (*Read)(QoNwkPacket&) = nullptr;
  void (*ReadWithRequest)(QoNwkPacket&, QoNwkPacket&) = nullptr;
};

// Adds handlers for what comes from one server, each id once.
struct ReplyHandlers {
  ReplyHandlers(Requests::Server from, std::initializer_list<std::pair<NetProtocol, ReplyHandler>> handlers);
};

// Reads a list: a count, and so many items. It ends where the data does, whatever the count says.
template <class ReadItem>
void ReadItems(QoNwkPacket& packet, const ReadItem& read_item) {
  constexpr int SmallestItem = 4;
  for (int count = packet.ReadInt32(); count > 0 && packet.GetUnreadSize() >= SmallestItem; --count) read_item();
}
