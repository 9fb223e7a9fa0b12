#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "model/base/RecordKind.h"

// Lists the ids of a record's children, in the order in which they were added. The children can be visited by kind, or
// by kind and proto id. Adding and removing takes constant time: each child is a node of two doubly linked lists, one
// of all children of its kind and one of those with its proto id.
class RelationIndex {
 public:
  // Adding a child again with another proto id moves it to the list of that proto id. Its place among its kind stays.
  void Add(RecordKind kind, int proto_id, int id);
  void Remove(RecordKind kind, int id);

  int Count(RecordKind kind) const;
  int Count(RecordKind kind, int proto_id) const;

  // Calls visit(id) for each child until it returns false. The visitor may remove children but not add any.
  template <class Visitor>
  void ForEach(RecordKind kind, Visitor&& visit) const {
    Walk(KeyOf(kind), ByKind, visit);
  }
  template <class Visitor>
  void ForEach(RecordKind kind, int proto_id, Visitor&& visit) const {
    Walk(KeyOf(kind, proto_id), ByProto, visit);
  }

 private:
  enum Order { ByKind, ByProto, OrderCount };  // the two lists that each child is in
  static constexpr int None = -1;              // a slot number that stands for "no child"

  struct Link {
    int Next = None, Previous = None;  // slots of the neighbours in one list
  };
  struct Child {
    int ID = 0;
    int ProtoID = 0;  // when the child was added; the record's own proto id may have changed since
    Link Links[OrderCount];
  };
  struct List {
    int First = None, Last = None, Count = 0;
  };

  // The first function returns the key of the list of all children of a kind. The second returns the key of the list of
  // children with one proto id (`id`) in m_lists, or the key of one child (`id`) in m_slots.
  static std::uint64_t KeyOf(RecordKind kind) { return std::uint64_t{1} << 40 | static_cast<unsigned>(kind); }
  static std::uint64_t KeyOf(RecordKind kind, int id) {
    return std::uint64_t{static_cast<std::uint32_t>(id)} << 8 | static_cast<unsigned>(kind);
  }

  void Append(std::uint64_t list, Order order, int slot);
  void Unlink(std::uint64_t list, Order order, int slot);
  int CountOf(std::uint64_t list) const;

  template <class Visitor>
  void Walk(std::uint64_t list, Order order, Visitor& visit) const {
    const auto found = m_lists.find(list);
    if (found == m_lists.end()) return;
    // The loop can go on after the visitor has removed the current child: its free slot keeps its links until reused.
    for (int slot = found->second.First; slot != None; slot = m_children[slot].Links[order].Next) {
      if (!visit(m_children[slot].ID)) return;
    }
  }

  std::vector<Child> m_children;  // by slot; some slots may be free
  std::vector<int> m_free_slots;
  std::unordered_map<std::uint64_t, int> m_slots;   // index into m_children, by kind and child id
  std::unordered_map<std::uint64_t, List> m_lists;  // lists without children are removed
};
