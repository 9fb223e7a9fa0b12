#include "model/tasks/CombatReport.h"

#include "data/LocalDataManager.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/CombatInst.h"

// The server dates ahead what nobody has looked at.
bool IsNews(const CombatInst& combat) {
  return !combat.IsMine() && combat.LastCheckTime() > CommonManager::CurDateTime();
}

// Their box, which names them, goes with the victory.
const TribeData* PiratesOf(const CombatInst& combat) {
  if (combat.MyType() != CombatType::Pirate) return nullptr;
  const BoxInst* box = BoxInfo::GetInst(combat.BindID);
  if (const TribeData* row = box ? DataBank().GetTribeData(box->BindTargetID) : nullptr) return row;
  const auto& rows = DataBank().GetTribesByType(TribeType::Pirate);
  return rows.empty() ? nullptr : rows.front();
}
