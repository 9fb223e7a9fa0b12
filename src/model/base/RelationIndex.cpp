#include "model/base/RelationIndex.h"

// Appends a child to the list of its kind and to the list of its proto id. A child that is already listed only moves to
// the list of its new proto id.
void RelationIndex::Add(RecordKind kind, int proto_id, int id) {
  const auto [entry, is_new] = m_slots.try_emplace(KeyOf(kind, id), None);
  int& slot = entry->second;
  if (is_new) {
    if (m_free_slots.empty()) {
      slot = static_cast<int>(m_children.size());
      m_children.emplace_back();
    } else {
      slot = m_free_slots.back();
      m_free_slots.pop_back();
    }
    m_children[slot].ID = id;
    Append(KeyOf(kind), ByKind, slot);
  } else {
    const int old_proto_id = m_children[slot].ProtoID;
    if (old_proto_id == proto_id) return;
    Unlink(KeyOf(kind, old_proto_id), ByProto, slot);
  }
  m_children[slot].ProtoID = proto_id;
  Append(KeyOf(kind, proto_id), ByProto, slot);
}

// Takes a child out of both of its lists, and frees its slot.
void RelationIndex::Remove(RecordKind kind, int id) {
  const auto found = m_slots.find(KeyOf(kind, id));
  if (found == m_slots.end()) return;
  const int slot = found->second;
  Unlink(KeyOf(kind), ByKind, slot);
  Unlink(KeyOf(kind, m_children[slot].ProtoID), ByProto, slot);
  m_slots.erase(found);
  m_free_slots.push_back(slot);
}

int RelationIndex::Count(RecordKind kind) const { return CountOf(KeyOf(kind)); }
int RelationIndex::Count(RecordKind kind, int proto_id) const { return CountOf(KeyOf(kind, proto_id)); }

int RelationIndex::CountOf(std::uint64_t list) const {
  const auto found = m_lists.find(list);
  return found == m_lists.end() ? 0 : found->second.Count;
}

// Adds the child in `slot` at the end of a doubly linked list.
void RelationIndex::Append(std::uint64_t list, Order order, int slot) {
  List& target = m_lists[list];
  m_children[slot].Links[order] = {.Next = None, .Previous = target.Last};
  if (target.Last == None) {
    target.First = slot;
  } else {
    m_children[target.Last].Links[order].Next = slot;
  }
  target.Last = slot;
  ++target.Count;
}

// Takes the child in `slot` out of a doubly linked list, and removes the list when it is empty.
void RelationIndex::Unlink(std::uint64_t list, Order order, int slot) {
  const auto found = m_lists.find(list);
  List& source = found->second;
  const Link link = m_children[slot].Links[order];
  if (link.Previous == None) {
    source.First = link.Next;
  } else {
    m_children[link.Previous].Links[order].Next = link.Next;
  }
  if (link.Next == None) {
    source.Last = link.Previous;
  } else {
    m_children[link.Next].Links[order].Previous = link.Previous;
  }
  if (--source.Count == 0) m_lists.erase(found);
}
