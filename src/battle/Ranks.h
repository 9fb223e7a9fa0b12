#pragma once

class UnitList;

// Arranges warriors who crowd on one spot in ranks, so that they cover each other less. This only changes where they
// are drawn (GoalDrawOffset), not where they are.
void FormRanks(const UnitList& units);
