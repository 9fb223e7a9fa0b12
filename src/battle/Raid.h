#pragma once

#include "battle/TargetQueries.h"

// A fight in the village, where no BattleManager exists. While a Raid object exists, towers, fighters and projectiles
// find their targets through it. Its owner adds the raiders to the list Raiders(), and regularly lets the towers and
// fighters look for enemies (UpdateBattleStatus), which in a battle happens by itself.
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
