/*
 * Files each action under its battle, which holds the log in place of this collection; an action
 * whose battle does not exist is refused.
 */
#include "model/tasks/ActionInst.h"

#include "model/base/CommonManager.h"
#include "model/tasks/CombatInst.h"

CombatInst* ActionInst::MyCombatInst() const { return CombatInfo::GetInst(CombatInstID); }

bool ActionInfo::UpdateInst(ActionInst& inst) {
  CombatInst* combat = inst.MyCombatInst();
  return combat && combat->UpdateObjectRelations(inst);
}

bool ActionInfo::RemoveInst(ActionInst& inst, bool delete_db) {
  if (CombatInst* combat = inst.MyCombatInst()) combat->RemoveObjectRelations(inst, delete_db);
  return BaseInfo::RemoveInst(inst, delete_db);
}

bool ActionInfo::GenerateActionInst(ActionInst& inst) {
  if (!inst.MyCombatInst()) return false;
  inst.ID = CommonManager::GetTmpInstID();
  inst.IsNew = true;
  // The action joins its battle before the event, so that listeners can already find it there.
  UpdateInst(inst);
  OnCreateActionInst(inst);
  return true;
}
