#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "net/transport/QoNwkPacket.h"

class BaseInst;
class BuildingInst;
class TribeInst;

// Finds out which changes of a tribe its client does not know yet. Create it before the server changes the tribe. Mark
// what the client learns or does itself, then send the result of Changes:
//
//   const ClientView client(tribe);
//   Grant(tribe, rewards);
//   for (QoNwkPacket& change : client.Changes()) server.Push(tribe, std::move(change));
class ClientView {
 public:
  explicit ClientView(TribeInst& tribe);

  // The client changes these values itself by the same rule, or the reply contains them.
  void AssumeClientKnowsBalance();
  void AssumeClientKnowsDiamonds();
  // The client gets this record, with everything that belongs to it.
  void MarkAsSent(const BaseInst& record);
  // The client may have had another number of this product before the change, so the number is sent in any case.
  void AssumeClientMayDiffer(int product_id);

  // Messages that tell the client about everything that it does not know yet.
  std::vector<QoNetwork::QoNwkPacket> Changes() const;

 private:
  // Values that are fields of the tribe's record and not products in its store.
  struct Balance {
    int Diamond, Star, Friendship, Power, MasterInstID;
    std::string Name;
    bool operator==(const Balance&) const = default;
  };
  Balance CurrentBalance() const;
  void MarkStacksAsSent(const BuildingInst& building);
  template <class Record>
  std::vector<Record*> UnknownRecords() const;

  TribeInst& m_tribe;
  // What the client knows:
  Balance m_balance;
  std::pair<int, int> m_grade_and_exp;
  std::map<int, int> m_counts;             // number of products, by the id of the stack
  std::map<int, int> m_avatars_in_places;  // id of the avatar in each place of the formations
  std::map<int, int> m_hero_grades;
  std::set<std::pair<int, int>> m_records;  // kind and id of each record
};
