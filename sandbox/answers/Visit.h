#pragma once

#include <span>
#include <vector>

#include "model/tribe/TribeInfo.h"
#include "sandbox/Ledger.h"
#include "sandbox/Node.h"
#include "sandbox/Packets.h"

class GameServer;

// One request of a player who has a tribe. An answer reads it, applies the rules and writes the reply; what else has
// changed of the tribe is then pushed by the ledger.
class Visit : public Ledger {
 public:
  Visit(GameServer& server, Call& call, TribeInst& tribe)
      : Ledger(tribe), Server(server), Tribe(tribe), Request(call.Request), m_call(call) {}

  GameServer& Server;
  TribeInst& Tribe;
  QoNwkPacket& Request;

  // The record of that id, if it is the caller's.
  template <class Record>
  Record* Own(int id) const {
    Record* record = Record::Collection::GetInst(id);
    return record && record->TribeInstID == Tribe.ID ? record : nullptr;
  }

  // Adds to the reply; see Put.
  template <class... Values>
  void Reply(const Values&... values) {
    ((Put(m_call.Reply, values), Note(values)), ...);
  }
  // The flag that most replies begin with. What follows a "no" is left out: if (!visit.Say(is_paid)) return;
  bool Say(bool yes) {
    Reply(yes);
    return yes;
  }
  // For what the client has done already, and whose reply it does not read: only an error tells it of a "no".
  void Confirm(bool is_done) { is_done ? Reply(0) : m_call.Refuse(); }
  void ReplyDiamonds() {
    Reply(Tribe.Diamond);
    AgreeOnDiamonds();
  }
  QoNwkPacket& ReplyPacket() { return m_call.Reply; }
  void PushAfterReply(QoNwkPacket message) { m_call.Afterwards.push_back(std::move(message)); }

 private:
  void Note(const auto&) {}
  template <std::derived_from<BaseInst> Record>
  void Note(Record* record) {
    if (record) Sent(*record);
  }
  template <class Item>
  void Note(const std::vector<Item>& list) {
    for (const Item& each : list) Note(each);
  }

  Call& m_call;
};

struct Answer {
  // When the changes are pushed. A stack carries its total: where the client applies a rule while it handles the
  // reply, an earlier push would count twice. Otherwise they come first, as screens redraw on the reply.
  enum Changes { BeforeReply, AfterReply };

  NetProtocol Request;
  void (*Give)(Visit& visit);
  Changes When = BeforeReply;
};

// One file for each family of messages.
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

// A list of products, each with its count.
inline ProductStacks ReadProducts(QoNwkPacket& request) {
  ProductStacks products;
  ReadItems(request, [&] {
    const auto [product_id, count] = request.Read<int, int>();
    products.push_back({product_id, count});
  });
  return products;
}

// Other tribes come without their total data.
inline TribeInst* AsSeenByOthers(TribeInst* tribe) {
  if (tribe) tribe->TotalDatas = false;
  return tribe;
}
