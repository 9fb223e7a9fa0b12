#pragma once

#include "battle/TargetQueries.h"

// A fight in the village, where no battle runs: towers, fighters and projectiles find their targets here for as long
// as it lives. Whoever makes it lists the raiders, and has the fighters think.
class Raid : public TargetQueries {
 public:
  static constexpr int Team = 2;  // of the raiders

  Raid();
  ~Raid();
  UnitList& Raiders() { return TotalAvatarList[1]; }

 private:
  friend const TargetQueries* CurrentField();
  static inline const Raid* Current = nullptr;
};

// The battle or the raid; null in peace.
const TargetQueries* CurrentField();
