#pragma once

#include <cstddef>

class UnitList;

// A unit's place in the list of its team. The unit keeps it, and tells it of every move.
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
