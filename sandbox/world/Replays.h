#pragma once

#include <vector>

class ActionInst;
class CombatInst;
class TribeInst;

// The data for replays of battles.

bool HasReport(const CombatInst& combat);  // whether players can read a report of the battle

void SaveAction(const CombatInst& combat, const ActionInst& action);  // adds it to the log, if HasReport
// Returns the actions of a battle. If they were not saved, simulates the battle first. The list may be empty.
std::vector<ActionInst*> ActionsForReplay(CombatInst& combat);
// Copies a tribe and its defenders for a replay. Returns null if the tribe does not exist.
TribeInst* CopyForReplay(const CombatInst& combat, int tribe_id);
