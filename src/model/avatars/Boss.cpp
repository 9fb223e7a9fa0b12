#include "model/avatars/Boss.h"

#include <algorithm>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"

int Boss::PowerForBattle(const AvatarInst& boss) {
  constexpr int BattlesFromFullPower = 4;
  return boss.MaxPower() / BattlesFromFullPower;
}

bool Boss::IsTired(const AvatarInst& boss) { return boss.CurPower() < PowerForBattle(boss); }
bool Boss::HasFought(const AvatarInst& boss) { return boss.StartWorkTimeOA > boss.CreateTimeOA; }

void Boss::Fight(AvatarInst& boss) {
  boss.StartWorkTimeOA = CommonManager::CurDateTimeOA();
  AddRecoveredPower(boss);
  boss.UsePower(PowerForBattle(boss));
}

// Adds the power that the boss has recovered since LastUpdatePowerTime.
void Boss::AddRecoveredPower(AvatarInst& boss) {
  const int plus = boss.CurPower() - boss.Power;
  if (plus <= 0) return;
  boss.Power += plus;
  // The recovery goes on from the moment when the last full point was reached, not from now. Otherwise the progress
  // towards the next point would be lost.
  const double seconds = static_cast<double>(boss.TotalRecoverPowerTime()) * plus / boss.MaxPower();
  boss.LastUpdatePowerTimeOA = boss.LastUpdatePowerTime().AddSeconds(seconds).ToOA();
}

// Whether a boss eats a food. The boss's row in the table of products lists the types of food that the boss likes.
bool Boss::Likes(const AvatarInst& boss, const ProductData& food) {
  const ProductData* row = boss.Type == AvatarType::Boss ? DataBank().GetProductData(boss.ProtoID) : nullptr;
  return row && std::ranges::count(row->ResourceIDs(), food.Type) > 0;
}
