#pragma once

#include <cstdint>
#include <list>
#include <tuple>
#include <utility>
#include <vector>

// A hash map from integers to pointers, made for fast look-ups.
class KeyIndex {
 public:
  void* Find(int key) const {
    if (m_slots.empty()) return nullptr;
    std::size_t at = PlaceOf(key);
    while (m_slots[at].Value && m_slots[at].Key != key) at = (at + 1) & (m_slots.size() - 1);
    return m_slots[at].Value;
  }
  void Add(int key, void* value);  // the key must be new

 private:
  void Grow();

  struct Slot {
    int Key = 0;
    void* Value = nullptr;  // null for a free slot
  };
  std::size_t PlaceOf(int key) const {
    return (static_cast<std::uint32_t>(key) * std::uint64_t{0x9E3779B97F4A7C15}) >> m_shift;
  }

  std::vector<Slot> m_slots;  // their number is a power of two; at most three quarters are in use
  std::size_t m_count = 0;
  int m_shift = 64;  // shifts a 64-bit hash to the right, so that its highest bits become the index of a slot
};

// A map from integers to values. Its elements stay in the order in which they were added, and pointers to them stay
// valid.
template <class Value>
class KeyedTable {
 public:
  KeyedTable() = default;
  KeyedTable(KeyedTable&&) = default;
  KeyedTable& operator=(KeyedTable&&) = default;

  // Returns null if there is no such key.
  Value* Find(int key) { return static_cast<Value*>(m_index.Find(key)); }
  const Value* Find(int key) const { return static_cast<const Value*>(m_index.Find(key)); }

  // Returns null and changes nothing if the key exists.
  Value* Add(int key) { return Find(key) ? nullptr : &Append(key); }
  Value* Add(int key, Value value) {
    Value* added = Add(key);
    if (added) *added = std::move(value);
    return added;
  }
  Value& FindOrAdd(int key) {
    Value* found = Find(key);
    return found ? *found : Append(key);
  }

  std::size_t size() const { return m_entries.size(); }
  bool empty() const { return m_entries.empty(); }
  auto begin() { return m_entries.begin(); }
  auto end() { return m_entries.end(); }
  auto begin() const { return m_entries.begin(); }
  auto end() const { return m_entries.end(); }

 private:
  Value& Append(int key) {
    Value& added = m_entries.emplace_back(std::piecewise_construct, std::tuple(key), std::tuple()).second;
    m_index.Add(key, &added);
    return added;
  }

  std::list<std::pair<const int, Value>> m_entries;
  KeyIndex m_index;
};
