#pragma once

class UnitList;

// Many fight on one spot. So that each of them is seen, those who came later are drawn behind the others: in ranks, and
// in rows by their lanes. Where they fight stays as it is. To be called whenever the list has been sorted.
void FormRanks(const UnitList& units);
