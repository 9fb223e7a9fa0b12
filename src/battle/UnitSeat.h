#pragma once

#include <cstddef>

class UnitList;

// Stores in which UnitList a unit is, and at which index. The unit has to call Moved() after each change of its
// position.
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
