#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "net/transport/QoNwkPacket.h"

class BaseInst;
class BuildingInst;
class TribeInst;

// What a client knows of its tribe. Made before the sandbox changes the tribe, it then finds what has to be pushed.
class Ledger {
 public:
  explicit Ledger(TribeInst& tribe);

  // The client comes to the present purse by itself, as it applies the same rule; or it has been told the diamonds.
  void AgreeOnPurse();
  void AgreeOnDiamonds();
  // It has been sent a record, with all that belongs to it.
  void Sent(const BaseInst& record);
  // It may have counted a product where the sandbox has not.
  void Doubt(int product_id);

  // The messages that bring it up to date: stacks, new records, seats, experience, and the rest of the purse.
  std::vector<QoNetwork::QoNwkPacket> Changes() const;

 private:
  // What the tribe has that is no stack.
  struct Purse {
    int Diamond, Star, Friendship, Power, MasterInstID;
    std::string Name;
    bool operator==(const Purse&) const = default;
  };
  Purse PresentPurse() const;
  void NoteStacks(const BuildingInst& building);
  template <class Record>
  std::vector<Record*> NewRecords() const;

  TribeInst& m_tribe;
  Purse m_purse;
  std::pair<int, int> m_grade_and_exp;
  std::map<int, int> m_counts;              // by stack
  std::map<int, int> m_seated;              // the avatar, by seat
  std::map<int, int> m_hero_grades;         // but for the chief, whom the client raises itself
  std::set<std::pair<int, int>> m_records;  // kind and id
};
