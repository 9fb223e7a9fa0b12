#pragma once

class UnitList;

// Draws warriors who crowd on one spot in ranks, one behind the other, so that they cover each other less. This only
// sets how far from its real position a unit is drawn (GoalDrawOffset).
void FormRanks(const UnitList& units);
