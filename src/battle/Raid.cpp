#include "battle/Raid.h"

#include "battle/BattleManager.h"

const TargetQueries* CurrentField() {
  if (const BattleManager* battle = BattleManager::Instance.Get()) return battle;
  return Raid::Current;
}
