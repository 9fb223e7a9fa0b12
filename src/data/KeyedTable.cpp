#include "data/KeyedTable.h"

#include <algorithm>
#include <bit>

// Adds a value to the hash table. If the place of its key is taken, the value goes to the next free slot (linear
// probing).
void KeyIndex::Add(int key, void* value) {
  const bool is_too_full = 4 * (m_count + 1) > 3 * m_slots.size();
  if (is_too_full) {
    const std::vector<Slot> old = std::move(m_slots);
    m_slots = std::vector<Slot>(std::max<std::size_t>(4, 2 * old.size()));
    m_shift = 64 - std::countr_zero(m_slots.size());
    m_count = 0;
    for (const Slot& slot : old) {
      if (slot.Value) Add(slot.Key, slot.Value);
    }
  }
  std::size_t at = PlaceOf(key);
  while (m_slots[at].Value) at = (at + 1) & (m_slots.size() - 1);
  m_slots[at] = {key, value};
  ++m_count;
}
