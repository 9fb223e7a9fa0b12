#include "model/base/RelationIndex.h"

void RelationIndex::Add(RecordKind kind, int proto_id, int id) {
  const auto [entry, is_new] = m_slots.try_emplace(KeyOf(kind, id), None);
  if (is_new) {
    if (m_free_slots.empty()) {
      entry->second = static_cast<int>(m_children.size());
      m_children.emplace_back();
    } else {
      entry->second = m_free_slots.back();
      m_free_slots.pop_back();
    }
    m_children[entry->second].ID = id;
    Append(KeyOf(kind), ByKind, entry->second);
  } else if (m_children[entry->second].ProtoID == proto_id) {
    return;
  } else {
    TakeOut(KeyOf(kind, m_children[entry->second].ProtoID), ByProto, entry->second);
  }
  m_children[entry->second].ProtoID = proto_id;
  Append(KeyOf(kind, proto_id), ByProto, entry->second);
}

void RelationIndex::Remove(RecordKind kind, int id) {
  const auto found = m_slots.find(KeyOf(kind, id));
  if (found == m_slots.end()) return;
  const int slot = found->second;
  TakeOut(KeyOf(kind), ByKind, slot);
  TakeOut(KeyOf(kind, m_children[slot].ProtoID), ByProto, slot);
  m_slots.erase(found);
  m_free_slots.push_back(slot);
}

int RelationIndex::Count(RecordKind kind) const { return CountOf(KeyOf(kind)); }
int RelationIndex::Count(RecordKind kind, int proto_id) const { return CountOf(KeyOf(kind, proto_id)); }

int RelationIndex::CountOf(std::uint64_t list) const {
  const auto found = m_lists.find(list);
  return found == m_lists.end() ? 0 : found->second.Count;
}

void RelationIndex::Append(std::uint64_t list, Order order, int slot) {
  List& target = m_lists[list];
  m_children[slot].Links[order] = {None, target.Last};
  (target.Last == None ? target.First : m_children[target.Last].Links[order].Next) = slot;
  target.Last = slot;
  ++target.Count;
}

void RelationIndex::TakeOut(std::uint64_t list, Order order, int slot) {
  const auto found = m_lists.find(list);
  List& source = found->second;
  const Link link = m_children[slot].Links[order];
  (link.Previous == None ? source.First : m_children[link.Previous].Links[order].Next) = link.Next;
  (link.Next == None ? source.Last : m_children[link.Next].Links[order].Previous) = link.Previous;
  if (--source.Count == 0) m_lists.erase(found);
}
