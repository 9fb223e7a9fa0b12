#pragma once

#include "battle/TargetQueries.h"

// A fight in the village, against the units in Raiders(). Whoever creates a Raid has to call UpdateBattleStatus of the
// towers and fighters regularly.
class Raid : public TargetQueries {
 public:
  static constexpr int Team = 2;  // the team of the raiders, whom all others in the village fight

  Raid();
  ~Raid();
  UnitList& Raiders() { return TotalAvatarList[DefendingTeam]; }

 private:
  friend const TargetQueries* CurrentField();
  static inline const Raid* Current = nullptr;
};

// Returns the battle or raid of this scene, or null if there is none.
const TargetQueries* CurrentField();
