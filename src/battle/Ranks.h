#pragma once

class UnitList;

// Spreads out the figures of warriors who crowd on one spot. Only changes where they are drawn (GoalDrawOffset).
void FormRanks(const UnitList& units);
