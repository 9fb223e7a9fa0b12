#include "data/KeyedTable.h"

#include <algorithm>
#include <bit>

// Adds a value to the hash table. If the slot for its key is taken, the value goes into the next free slot (linear
// probing).
void KeyIndex::Add(int key, void* value) {
  const bool is_too_full = 4 * (m_count + 1) > 3 * m_slots.size();
  if (is_too_full) Grow();
  std::size_t slot = PlaceOf(key);
  while (m_slots[slot].Value) slot = (slot + 1) & (m_slots.size() - 1);
  m_slots[slot] = {key, value};
  ++m_count;
}

// Doubles the number of slots. All values get new places, because these depend on the number of slots.
void KeyIndex::Grow() {
  const std::vector<Slot> old_slots = std::move(m_slots);
  m_slots = std::vector<Slot>(std::max<std::size_t>(4, 2 * old_slots.size()));
  m_shift = 64 - std::countr_zero(m_slots.size());
  m_count = 0;
  for (const Slot& slot : old_slots) {
    if (slot.Value) Add(slot.Key, slot.Value);
  }
}
