/*
 * Tracks the latest raid for CurrentField, which prefers a running battle.
 */
#include "battle/Raid.h"

#include "battle/BattleManager.h"
#include "platform/scene/Engine.h"

Raid::Raid() {
  Current = this;
  Engine::HasFixedSteps = true;
}

Raid::~Raid() {
  // If a newer raid has replaced this one, its registration and fixed steps must survive.
  if (Current != this) return;
  Current = nullptr;
  Engine::HasFixedSteps = false;
}

const TargetQueries* CurrentField() {
  if (const BattleManager* battle = BattleManager::Instance.Get()) return battle;
  return Raid::Current;
}
