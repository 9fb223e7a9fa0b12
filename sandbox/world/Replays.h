#pragma once

#include <vector>

class ActionInst;
class CombatInst;
class TribeInst;

// What is kept of a battle, so that it can be looked at again.

bool IsReported(const CombatInst& combat);  // to the tribes that fought, who can look at it again

// Replays show copies of the tribes, so that a client does not overwrite the living ones.
void KeepAction(const CombatInst& combat, const ActionInst& action);
std::vector<ActionInst*> ActionsForReplay(CombatInst& combat);     // imagined where there is no log; none if that fails
TribeInst* CopyForReplay(const CombatInst& combat, int tribe_id);  // null for a tribe that only the client knew
