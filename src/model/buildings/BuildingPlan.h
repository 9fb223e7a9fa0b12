#pragma once

#include "data/ProductStack.h"

class TribeInst;

// Tells whether a tribe may buy another building of a kind, and for what price. The first of each kind is free.
struct BuildingPlan {
  BuildingPlan(const TribeInst& tribe, int building_id);

  // Whether a tribe can ever have more than one building of this kind. The first is free, only the others are for sale.
  static bool IsEverForSale(int building_id);
  bool IsAllowed() const { return Owned > 0 && Owned < Allowed; }

  int Owned = 0;      // buildings of this kind that the tribe has, including those under construction
  int Allowed = 0;    // buildings of this kind that the tribe may have at its current grade
  int NextGrade = 0;  // the next tribe grade that allows more of these buildings; 0 if there is none
  float Seconds = 0;  // how long construction takes
  ProductStacks Price;
};
