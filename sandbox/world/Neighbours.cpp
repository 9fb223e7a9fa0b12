#include "sandbox/world/Neighbours.h"

#include <algorithm>

#include "data/rows/MissionRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/missions/MissionInst.h"
#include "model/tasks/CombatInst.h"
#include "model/tribe/TribeInfo.h"
#include "sandbox/world/Battles.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

bool IsSettled(const TribeInst& tribe) {
  const auto is_lesson_ahead = [](const MissionInst& each) {
    return each.MyData()->IsNewbieAce() && each.MyStep() != MissionStep::Finished;
  };
  return !CommonManager::IsToday(tribe.CreateTime()) && !tribe.FindChild<MissionInst>(is_lesson_ahead);
}

// --- attacks ---

const TribeInst& DrawRival(const TribeInst& tribe) {
  std::vector<TribeInst*> rivals(Neighbours().rbegin(), Neighbours().rend());
  std::ranges::stable_sort(rivals, {}, [&tribe](const TribeInst* each) { return std::abs(each->Grade - tribe.Grade); });
  rivals.resize(2);
  return *DrawFrom(rivals);
}

CombatInst& ReportAttack(TribeInst& tribe, const TribeInst& attacker, double hours_ago, float seconds, bool is_lost) {
  constexpr float Hour = 3600;
  CombatInst& combat = MakeRecord<CombatInst>(attacker.ID, 0);
  combat.CombatTypeValue = CombatType::Island;
  combat.TargetTribeInstID = tribe.ID;
  combat.MyTribeName = attacker.Name;
  combat.TargetTribeName = tribe.Name;
  combat.StartTimeOA = CommonManager::SecondsFromNow(-hours_ago * Hour);
  combat.LastCheckTimeOA = CommonManager::SecondsFromNow(1000 * Hour);
  combat.TotalTime = seconds;
  combat.AttackWin = is_lost;
  combat.FinishStars = is_lost ? 1 : 0;
  CombatInfo::UpdateInst(combat);
  tribe.AddClientCombatInstList(combat);
  float time = 0;
  for (const AvatarInst* fighter : FightersOf(attacker)) {
    ActionInst& action = *Create<ActionInst>();
    action.TribeInstID = attacker.ID;
    action.ActionTypeValue = ActionType::CreateAvatar;
    action.ActionInstID = fighter->ID;
    action.ActionTime = time += 2;
    KeepAction(combat, action);
  }
  return combat;
}

namespace {

double HoursSince(double date) { return 24 * (CommonManager::CurDateTimeOA() - date); }

}  // namespace

void SufferAttack(TribeInst& tribe) {
  constexpr double ShortestAbsence = 5, Peace = 20;
  constexpr int DiamondsForDefence = 5;
  const double hours_away = HoursSince(tribe.LastOfflineTimeOA);
  const bool had_peace = std::ranges::none_of(tribe.IslandCombatInstList, [](const CombatInst* each) {
    return each->IsPVP() && HoursSince(each->StartTimeOA) < Peace;
  });
  if (!IsSettled(tribe) || hours_away < ShortestAbsence || !had_peace) return;
  const bool is_lost = !tribe.IslandCombatInstList.empty() && Dice().Next(0, 3) == 0;
  const auto seconds = static_cast<float>(Dice().Next(40, 100));
  CombatInst& combat = ReportAttack(tribe, DrawRival(tribe), std::min(hours_away / 2, Peace), seconds, is_lost);
  if (!is_lost) combat.DefenceDiamonds = DiamondsForDefence;
  tribe.HasBeenAttacked = true;
}
