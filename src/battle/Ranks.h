#pragma once

class UnitList;

// Warriors may crowd on one spot. So that each can be seen, this draws them in ranks, one behind the other. It only
// sets how far aside a unit is drawn (GoalDrawOffset); its real position stays the same. Call it whenever the list was
// sorted.
void FormRanks(const UnitList& units);
