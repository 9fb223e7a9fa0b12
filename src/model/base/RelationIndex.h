#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "model/base/RecordKind.h"

// The ids of a record's children, by their kind, and by their kind and proto id, in the order in which they came.
// Every operation takes the same time however many children there are.
class RelationIndex {
 public:
  // A child that comes again under another proto id moves to that one and keeps its place among its kind.
  void Add(RecordKind kind, int proto_id, int id);
  void Remove(RecordKind kind, int id);

  int Count(RecordKind kind) const;
  int Count(RecordKind kind, int proto_id) const;

  // visit(id) for each child until it returns false. The visitor may take children out, but not add any.
  template <class Visitor>
  void ForEach(RecordKind kind, Visitor&& visit) const {
    Walk(KeyOf(kind), ByKind, visit);
  }
  template <class Visitor>
  void ForEach(RecordKind kind, int proto_id, Visitor&& visit) const {
    Walk(KeyOf(kind, proto_id), ByProto, visit);
  }

 private:
  enum Order { ByKind, ByProto, OrderCount };
  static constexpr int None = -1;

  struct Link {
    int Next = None, Previous = None;
  };
  struct Child {
    int ID = 0;
    int ProtoID = 0;  // at the time it came; the record's own may change
    Link Links[OrderCount];
  };
  struct List {
    int First = None, Last = None, Count = 0;
  };

  static std::uint64_t KeyOf(RecordKind kind) { return std::uint64_t{1} << 40 | static_cast<unsigned>(kind); }
  static std::uint64_t KeyOf(RecordKind kind, int id) {
    return std::uint64_t{static_cast<std::uint32_t>(id)} << 8 | static_cast<unsigned>(kind);
  }

  void Append(std::uint64_t list, Order order, int slot);
  void TakeOut(std::uint64_t list, Order order, int slot);
  int CountOf(std::uint64_t list) const;

  template <class Visitor>
  void Walk(std::uint64_t list, Order order, Visitor& visit) const {
    const auto found = m_lists.find(list);
    if (found == m_lists.end()) return;
    // A slot that the visitor empties keeps its links until it is filled again.
    for (int slot = found->second.First; slot != None; slot = m_children[slot].Links[order].Next) {
      if (!visit(m_children[slot].ID)) return;
    }
  }

  std::vector<Child> m_children;
  std::vector<int> m_free_slots;
  std::unordered_map<std::uint64_t, int> m_slots;  // by kind and child id
  std::unordered_map<std::uint64_t, List> m_lists;
};
