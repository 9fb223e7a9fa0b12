#pragma once

#include <vector>

class ActionInst;
class CombatInst;
class TribeInst;

// The data for replays of battles.

bool HasReport(const CombatInst& combat);  // whether the tribes get a report with a replay

// Replays use copies of the tribes, so that a client does not overwrite the real ones.
void SaveAction(const CombatInst& combat, const ActionInst& action);
// Simulates the battle if its actions were not saved. The list may be empty.
std::vector<ActionInst*> ActionsForReplay(CombatInst& combat);
TribeInst* CopyForReplay(const CombatInst& combat, int tribe_id);  // null if the server does not know the tribe
