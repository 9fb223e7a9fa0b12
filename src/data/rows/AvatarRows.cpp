/*
 * Derives avatar categories and equipment lists from table fields, anew on each call.
 */
#include "data/rows/AvatarRows.h"

HeroType AvatarData::MyHeroType() const {
  // Age 9 still gives Kid, whatever Sex holds.
  if (Age <= 9) return HeroType::Kid;
  return Sex == SexType::Male ? HeroType::Man : HeroType::Woman;
}

AvatarBattleType AvatarData::MyBattleType() const {
  // Flying outranks LongShot if both are set.
  if (Flying) return AvatarBattleType::Flying;
  return LongShot ? AvatarBattleType::Shooter : AvatarBattleType::Fighter;
}

std::vector<int> RoleEvolutionData::EquipIDList() const {
  std::vector<int> ids;
  for (int id : {EquipID1, EquipID2, EquipID3, EquipID4, EquipID5, EquipID6}) {
    // Later ids move up, so positions don't match slot numbers.
    if (id > 0) ids.push_back(id);
  }
  return ids;
}
