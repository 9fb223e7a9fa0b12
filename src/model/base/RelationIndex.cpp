#include "model/base/RelationIndex.h"

void RelationIndex::Add(RecordKind kind, int proto_id, int id) {
  const auto [entry, is_new] = m_slots.try_emplace(KeyOf(kind, id), NoChild);
  if (is_new) {
    entry->second = AddNewChild(kind, proto_id, id);
  } else {
    ChangeProtoID(kind, entry->second, proto_id);
  }
}

int RelationIndex::AddNewChild(RecordKind kind, int proto_id, int id) {
  const int slot = TakeFreeSlot();
  m_children[slot].ID = id;
  m_children[slot].ProtoID = proto_id;
  Append(KeyOf(kind), ByKind, slot);
  Append(KeyOf(kind, proto_id), ByProto, slot);
  return slot;
}

int RelationIndex::TakeFreeSlot() {
  if (m_free_slots.empty()) {
    m_children.emplace_back();
    return static_cast<int>(m_children.size()) - 1;
  }
  const int slot = m_free_slots.back();
  m_free_slots.pop_back();
  return slot;
}

// If the proto id of a child has changed, moves the child to the list of the new proto id.
void RelationIndex::ChangeProtoID(RecordKind kind, int slot, int proto_id) {
  const int old_proto_id = m_children[slot].ProtoID;
  if (old_proto_id == proto_id) return;
  Unlink(KeyOf(kind, old_proto_id), ByProto, slot);
  m_children[slot].ProtoID = proto_id;
  Append(KeyOf(kind, proto_id), ByProto, slot);
}

// Takes a child out of the two lists that contain it: the list of its kind, and the list of its proto id. Also frees
// its slot in m_children.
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

int RelationIndex::CountOf(std::uint64_t list_key) const {
  const auto found = m_lists.find(list_key);
  return found == m_lists.end() ? 0 : found->second.Count;
}

// Appends the child in `slot` to a linked list. Each child is in two lists: `type` says which of its links to use.
void RelationIndex::Append(std::uint64_t list_key, ListType type, int slot) {
  List& list = m_lists[list_key];
  const int previous = list.Last;
  m_children[slot].Links[type] = {.Next = NoChild, .Previous = previous};
  if (previous == NoChild) {
    list.First = slot;
  } else {
    m_children[previous].Links[type].Next = slot;
  }
  list.Last = slot;
  ++list.Count;
}

// Takes the child in `slot` out of a linked list, and removes the list when it is empty.
void RelationIndex::Unlink(std::uint64_t list_key, ListType type, int slot) {
  const auto entry = m_lists.find(list_key);
  List& list = entry->second;
  const auto [next, previous] = m_children[slot].Links[type];
  if (previous == NoChild) {
    list.First = next;
  } else {
    m_children[previous].Links[type].Next = next;
  }
  if (next == NoChild) {
    list.Last = previous;
  } else {
    m_children[next].Links[type].Previous = previous;
  }
  --list.Count;
  if (list.Count == 0) m_lists.erase(entry);
}
