#pragma once

#include <cstddef>

class UnitList;

// Each unit has a UnitSeat as a member, which stores the unit's place in its UnitList. The unit has to call Moved()
// after each change of its position. When the unit is destroyed, its UnitSeat removes it from the list.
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
