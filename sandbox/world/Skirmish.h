#pragma once

class CombatInst;

// Writes the log of a fight that nobody has seen, for its replay: both sides send their warriors, who meet, strike and
// fall, and it ends as the combat has ended.
void ImagineFight(const CombatInst& combat);
