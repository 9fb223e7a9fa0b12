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

// Returns the table row of the pirates in this battle, or of any pirates if their record no longer exists.
const TribeData* PiratesOf(const CombatInst& combat) {
  if (combat.MyType() != CombatType::Pirate) return nullptr;
  const BoxInst* pirates = BoxInfo::GetInst(combat.BindID);
  if (const TribeData* row = pirates ? DataBank().GetTribeData(pirates->BindTargetID) : nullptr) return row;
  const auto& rows = DataBank().GetTribesByType(TribeType::Pirate);
  return rows.empty() ? nullptr : rows.front();
}
