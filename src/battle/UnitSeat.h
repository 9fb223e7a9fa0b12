#pragma once

#include <cstddef>

class UnitList;

// Stores in which UnitList a unit is, and at which index. The unit calls Moved() after each move on the field, so that
// searches in the list find it at its new place.
class UnitSeat {
 public:
  UnitSeat() = default;
  UnitSeat(const UnitSeat&) = delete;
  UnitSeat& operator=(const UnitSeat&) = delete;
  ~UnitSeat() { Leave(); }

  void Moved() const;

 private:
  friend class UnitList;
  void Leave();

  UnitList* m_list = nullptr;
  std::size_t m_index = 0;
};
