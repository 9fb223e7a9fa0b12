#pragma once

#include <span>
#include <vector>

#include "model/tribe/TribeInfo.h"
#include "sandbox/ClientView.h"
#include "sandbox/Node.h"
#include "sandbox/Packets.h"

class GameServer;

// A request from a player who has a tribe. With the reply, the server sends changes of the tribe that the client does
// not know yet.
class TribeRequest : public ClientView {
 public:
  TribeRequest(GameServer& server, Call& call, TribeInst& tribe)
      : ClientView(tribe), Server(server), Tribe(tribe), Packet(call.Request), m_call(call) {}

  GameServer& Server;
  TribeInst& Tribe;
  QoNwkPacket& Packet;

  // Reads the next parameters of the request.
  template <class... Values>
  auto Read() {
    return Packet.Read<Values...>();
  }

  // Returns the record with this id, or null if it does not belong to the player's tribe.
  template <class Record>
  Record* OwnRecord(int id) const {
    Record* record = Record::Collection::GetInst(id);
    return record && record->TribeInstID == Tribe.ID ? record : nullptr;
  }

  // Adds values to the reply. If there are records among them, notes that the client has them now.
  template <class... Values>
  void Reply(const Values&... values) {
    ((Put(m_call.Reply, values), MarkRecords(values)), ...);
  }
  // Answers with 0, which means "no record" or "an empty list", depending on the request.
  void ReplyNone() { Reply(0); }
  // Writes the flag with which many replies begin: whether the request was successful. If not, nothing follows:
  //   if (!request.ReplySuccess(is_paid)) return;
  bool ReplySuccess(bool is_success) {
    Reply(is_success);
    return is_success;
  }
  // Answers a request for a change that the client has already made itself. The client looks only at the error code,
  // not at the content of the reply.
  void ConfirmLocalChange(bool is_done) {
    if (is_done) {
      Reply(0);
    } else {
      m_call.Refuse();
    }
  }
  void ReplyDiamonds() {
    Reply(Tribe.Diamond);
    AssumeClientKnowsDiamonds();
  }
  QoNwkPacket& ReplyPacket() { return m_call.Reply; }
  void PushAfterReply(QoNwkPacket message) { m_call.MessagesAfterReply.push_back(std::move(message)); }

 private:
  void MarkRecords(const auto&) {}
  template <std::derived_from<BaseInst> Record>
  void MarkRecords(Record* record) {
    if (record) MarkAsSent(*record);
  }
  template <class Item>
  void MarkRecords(const std::vector<Item>& list) {
    for (const Item& each : list) MarkRecords(each);
  }

  Call& m_call;
};

// How the server answers one kind of request.
struct Answer {
  // Whether the server sends changes of the tribe before or after the reply.
  enum PushTime {
    PushChangesBeforeReply,  // so that panels show the new values when the reply arrives
    PushChangesAfterReply    // needed if the reply makes the client add or subtract goods itself
  };

  NetProtocol Request;
  void (*Handle)(TribeRequest& request);
  PushTime When = PushChangesBeforeReply;
};

// Each of these functions lists the requests of one area, with the functions that answer them.
std::span<const Answer> BuildingAnswers();
std::span<const Answer> StoreAnswers();
std::span<const Answer> BattleAnswers();
std::span<const Answer> AvatarAnswers();
std::span<const Answer> TaskAnswers();
std::span<const Answer> SocialAnswers();
std::span<const Answer> ActivityAnswers();

inline std::vector<Answer> AllAnswers() {
  std::vector<Answer> all;
  for (const auto family :
       {BuildingAnswers, StoreAnswers, BattleAnswers, AvatarAnswers, TaskAnswers, SocialAnswers, ActivityAnswers}) {
    all.insert(all.end(), family().begin(), family().end());
  }
  return all;
}

// Reads a list of products as pairs of an id and a count.
inline ProductStacks ReadProducts(QoNwkPacket& packet) {
  ProductStacks products;
  ReadItems(packet, [&] {
    const auto [product_id, count] = packet.Read<int, int>();
    products.push_back({product_id, count});
  });
  return products;
}

// Prepares a tribe to be sent with only its buildings and avatars. Returns the same tribe.
inline TribeInst* AsSeenByOthers(TribeInst* tribe) {
  if (tribe) tribe->TotalDatas = false;
  return tribe;
}
