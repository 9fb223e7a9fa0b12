#pragma once

#include "data/ProductStack.h"

class TribeInst;

// One more building of a kind, as the store offers it and as a server grants it. The first of each kind comes with the
// tribe's grade, the further ones are bought.
struct BuildingPlan {
  BuildingPlan(const TribeInst& tribe, int building_id);

  static bool IsEverBought(int building_id);  // by tribes that have grown enough
  bool IsAllowed() const { return Owned > 0 && Owned < Allowed; }

  int Owned = 0;      // with those that are still being built
  int Allowed = 0;    // at the tribe's grade
  int NextGrade = 0;  // of the tribe, at which there may be more; 0 for none
  float Seconds = 0;  // that it takes
  ProductStacks Price;
};
