#pragma once

class UnitList;

// Draws warriors who crowd on one spot in ranks, one behind the other, so that the player can see each of them. This
// only sets how far aside a unit is drawn (GoalDrawOffset); its real position stays the same. Call it whenever the list
// was sorted.
void FormRanks(const UnitList& units);
