#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "model/base/RecordKind.h"

// Stores the ids of a record's children. ForEach visits all of one kind, or only those with a certain proto id.
class RelationIndex {
 public:
  enum class Visit { Continue, Stop };  // what a visitor of ForEach returns: whether it wants to see the next child

  // Stores the id of a child. If the id is already stored, only updates the child's proto id.
  void Add(RecordKind kind, int proto_id, int id);
  void Remove(RecordKind kind, int id);

  int Count(RecordKind kind) const;
  int Count(RecordKind kind, int proto_id) const;

  // Calls visit(id) for each child until it returns Visit::Stop. The visitor may remove children but not add any.
  template <class Visitor>
  void ForEach(RecordKind kind, Visitor&& visit) const {
    Walk(KeyOf(kind), ByKind, visit);
  }
  template <class Visitor>
  void ForEach(RecordKind kind, int proto_id, Visitor&& visit) const {
    Walk(KeyOf(kind, proto_id), ByProto, visit);
  }

 private:
  // Each child is in two lists: one of all children of its kind, and one of those that also have its proto id.
  enum ListType { ByKind, ByProto, ListTypeCount };
  static constexpr int NoChild = -1;  // a slot number that stands for "no child"

  // The next and the previous child in a linked list, as indices into m_children.
  struct Link {
    int Next = NoChild, Previous = NoChild;
  };
  struct Child {
    int ID = 0;
    int ProtoID = 0;  // the proto id at the last call of Add; the record may have another one by now
    Link Links[ListTypeCount];
  };
  struct List {
    int First = NoChild, Last = NoChild, Count = 0;
  };

  // The key in m_lists for all children of one kind. Bit 40 is never set in keys that also contain an id.
  static std::uint64_t KeyOf(RecordKind kind) { return std::uint64_t{1} << 40 | static_cast<unsigned>(kind); }
  // Combines a kind with the id of a child, as a key for m_slots, or with a proto id, as a key for m_lists.
  static std::uint64_t KeyOf(RecordKind kind, int id) {
    return std::uint64_t{static_cast<std::uint32_t>(id)} << 8 | static_cast<unsigned>(kind);
  }

  int AddNewChild(RecordKind kind, int proto_id, int id);  // returns the child's slot
  int TakeFreeSlot();
  void ChangeProtoID(RecordKind kind, int slot, int proto_id);
  void Append(std::uint64_t list_key, ListType type, int slot);
  void Unlink(std::uint64_t list_key, ListType type, int slot);
  int CountOf(std::uint64_t list_key) const;

  template <class Visitor>
  void Walk(std::uint64_t list_key, ListType type, Visitor& visit) const {
    const auto found = m_lists.find(list_key);
    if (found == m_lists.end()) return;
    // The visitor may remove the current child. Its slot is then free, but keeps its links until it is used again, so
    // the loop can go on.
    for (int slot = found->second.First; slot != NoChild; slot = m_children[slot].Links[type].Next) {
      if (visit(m_children[slot].ID) == Visit::Stop) return;
    }
  }

  std::vector<Child> m_children;  // by slot; some slots may be free
  std::vector<int> m_free_slots;
  std::unordered_map<std::uint64_t, int> m_slots;   // a child's index in m_children, by KeyOf(kind, id)
  std::unordered_map<std::uint64_t, List> m_lists;  // lists without children are removed
};
