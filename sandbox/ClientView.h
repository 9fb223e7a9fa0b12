#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "net/transport/QoNwkPacket.h"

class AvatarInst;
class BaseInst;
class BuildingInst;
class TribeInst;

// Finds changes of a tribe that the player's client does not know yet. Create a ClientView before you change the tribe:
//
//   const ClientView client(tribe);
//   Grant(tribe, rewards);
//   for (QoNwkPacket& change : client.Changes()) server.Push(tribe, std::move(change));
class ClientView {
 public:
  explicit ClientView(TribeInst& tribe);

  // Call these if the client already knows the new values, because the reply contains them or the client has made the
  // same change itself. Changes() then leaves them out.
  void AssumeClientKnowsBalance();  // diamonds, stars, friendship points, power, chief and name of the tribe
  void AssumeClientKnowsDiamonds();
  // Call this for a record that is being sent to the client. If it is the tribe itself, also marks its buildings,
  // avatars, formations, tasks, orders and missions.
  void MarkAsSent(const BaseInst& record);
  // Call this if the client's stock of this product may differ from the server's. Changes() then returns the stock even
  // if it has not changed on the server.
  void AssumeClientMayDiffer(int product_id);

  // Returns messages about what the client does not know yet, such as goods, new tasks and experience, but not about
  // buildings.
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
  void MarkContentOfTribeAsSent();
  template <class Record>
  std::vector<Record*> UnknownRecords() const;  // the tribe's records of this kind that the client does not have yet
  std::vector<AvatarInst*> UpgradedHeroes() const;

  TribeInst& m_tribe;
  // What the client knows about the tribe:
  Balance m_balance;
  std::pair<int, int> m_grade_and_exp;
  // How many goods are in each StorageInst, by its id. A StorageInst is the stock of one product in one building.
  std::map<int, int> m_counts;
  std::map<int, int> m_avatars_in_places;   // key: id of a place in a formation; value: id of its avatar
  std::map<int, int> m_hero_grades;         // grade of each hero, by the id of its record
  std::set<std::pair<int, int>> m_records;  // kinds and ids of records that the client has
};
