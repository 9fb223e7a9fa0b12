#include "model/tasks/CombatReport.h"

#include "data/LocalDataManager.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"

// For a report that the player has not seen yet, the server sends a LastCheckTime in the future.
bool IsNews(const CombatInst& combat) {
  return !combat.IsMine() && combat.LastCheckTime() > CommonManager::CurDateTime();
}

// Finds the pirates of a battle through their box. If the box no longer exists, for example after a victory, returns
// the first pirates of the table.
const TribeData* PiratesOf(const CombatInst& combat) {
  if (combat.MyType() != CombatType::Pirate) return nullptr;
  const BoxInst* box = BoxInfo::GetInst(combat.BindID);
  if (const TribeData* row = box ? DataBank().GetTribeData(box->BindTargetID) : nullptr) return row;
  const auto& rows = DataBank().GetTribesByType(TribeType::Pirate);
  return rows.empty() ? nullptr : rows.front();
}
