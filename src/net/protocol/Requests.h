#pragma once

#include <functional>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <utility>

#include "net/protocol/NetProtocol.h"
#include "net/protocol/ServerLink.h"
#include "net/transport/QoNwkPacket.h"
#include "platform/base/Event.h"

using QoNetwork::QoNwkPacket;

// The road of every request and reply. Most operations of the servers are one line to ask and a few to answer:
//
//   void BuildingMessages::SubmitBuildingUpgradeNow(int building) {
//     Send(Guard::OwnTribe, NetProtocol::EVENT_MGS_FINISH_BUILDINGUPGRADING2, building);
//   }
//   void OnParseBuildingUpgradeNow(QoNwkPacket& reply, QoNwkPacket& request) {
//     const int building = request.ReadInt32();  // what was asked, again from its first field on
//     ...
//   }
//   const ReplyHandlers handlers{{NetProtocol::EVENT_MGS_FINISH_BUILDINGUPGRADING2, OnParseBuildingUpgradeNow}};
class Requests {
 public:
  // What has to hold, or else the request is dropped.
  enum class Guard {
    Login,     // the connection to the login server
    Game,      // that to the game server; without it the client begins to reconnect
    OwnTribe,  // and the tribe on the screen is the player's own
    IfInGame,  // the connection to the game server; without it nothing more happens
  };

  static inline ServerLink LoginLink{NetworkDefine::LoginServer};
  static inline ServerLink GameLink{NetworkDefine::GameServer};

  // A server refused a request.
  static inline Event<DBRetType /*ret_code*/, NetProtocol /*msg_id*/> OnError;
  // A request needs the game server, and there is no connection.
  static inline Event<> OnGameServerMissing;
  // Whether the tribe on the screen is the player's own.
  static inline std::function<bool()> IsOwnTribeShown;

  static bool CheckGameServerConnect();

  // Each value is written as what it is: an int as 32 bits, a bool as one byte, a text as a text.
  template <class... Values>
  static bool Send(Guard guard, NetProtocol id, const Values&... values) {
    return SendPacket(guard, MakePacket(QoNwkPacket::NPT_REQUEST, id, values...));
  }
  // A message gets no answer.
  template <class... Values>
  static bool SendMessage(Guard guard, NetProtocol id, const Values&... values) {
    return SendPacket(guard, MakePacket(QoNwkPacket::NPT_MESSAGE, id, values...));
  }
  static bool SendPacket(Guard guard, QoNwkPacket packet);

  // Handles all that has come from the servers. Once a frame.
  static void Dispatch();
  static void HandlePacket(QoNwkPacket& packet);

 private:
  template <class... Values>
  static QoNwkPacket MakePacket(QoNwkPacket::QoNwkPacketType type, NetProtocol id, const Values&... values) {
    QoNwkPacket packet(type);
    packet.SetPacketID(static_cast<std::uint32_t>(id));
    (packet.Write(values), ...);
    return packet;
  }
};

// Reads a successful reply, from its first field on. The request that it answers is empty for what a server sends
// unasked; reading from it gives 0, false and "".
using ReplyHandler = void (*)(QoNwkPacket& reply, QoNwkPacket& request);

// Reads a list: a count, and so many items. It ends where the data does, whatever the count says.
template <class ReadItem>
void ReadItems(QoNwkPacket& packet, const ReadItem& read_item) {
  constexpr int SmallestItem = 4;
  for (int count = packet.ReadInt32(); count > 0 && packet.GetUnreadSize() >= SmallestItem; --count) read_item();
}

// Adds the handlers to the table, each id once.
struct ReplyHandlers {
  ReplyHandlers(std::initializer_list<std::pair<NetProtocol, ReplyHandler>> handlers);
};
