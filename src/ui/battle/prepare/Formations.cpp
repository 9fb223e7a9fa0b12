/*
 * Collects the warriors of a tribe's formations, adds up their strength and writes the chief's
 * food values into labels.
 */
#include "ui/battle/prepare/Formations.h"

#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

std::vector<AvatarInst*> Formations::WarriorsOfGroup(const TribeInst& tribe, int group_id) {
  std::vector<AvatarInst*> warriors;
  for (const PositionInst* seat : tribe.GetGroupPositions(group_id, AvatarType::Warrior)) {
    // Seats without an avatar are skipped, so an index in the result is not a seat number.
    if (AvatarInst* warrior = seat->MyAvatarInst()) warriors.push_back(warrior);
  }
  return warriors;
}

std::vector<AvatarInst*> Formations::LineUp(const TribeInst& tribe) {
  // A known formation is returned even if it is empty. Only without TotalDatas are the groups
  // tried in order: if 0 is empty and 1 has two warriors, those two are returned.
  if (tribe.TotalDatas) return WarriorsOfGroup(tribe, tribe.CurFormationID);
  for (const int group : {0, 1, 2}) {
    if (auto warriors = WarriorsOfGroup(tribe, group); !warriors.empty()) return warriors;
  }
  return {};
}

int Formations::BattlePoint(const std::vector<AvatarInst*>& avatars) {
  int point = 0;
  for (const AvatarInst* each : avatars) point = AddSaturating(point, each->TotalBattlePoint());
  return point;
}

void Formations::ShowFood(const Ref<Label>& most, const Ref<Label>& growth, const TribeInst& tribe) {
  const AvatarInst* chief = tribe.MasterAvatarInst();
  if (!chief) return;
  SetText(most, chief->MaxFood());
  // The rate is kept in hundredths: 125 is shown as 1.25.
  SetText(growth, Texts::Get("PerSecond"), RoundTo(chief->CurFoodRecover() * 0.01, 2));
}
