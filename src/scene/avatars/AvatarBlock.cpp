/*
 * Keeps the chest 200 below its standing height until its first step lifts it, unless it is only
 * for display. Hits bypass Avatar::TakeDamage, so they take no HP here; in a pirate fight they
 * submit a point loss instead.
 */
#include "scene/avatars/AvatarBlock.h"

#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "net/protocol/messages/BattleMessages.h"

COMPONENT(AvatarBlock)

// The chest stands at y = 100 in the scene. Returns this height relative to the chest's parent object, AvatarRoot.
float AvatarBlock::StandingHeight() { return 100 - (AvatarRoot() ? AvatarRoot()->Position.y : 0); }

void AvatarBlock::SetStartPosition(const Vec3& pos) {
  constexpr float BelowStandingHeight = 200;
  // Ignores pos.y: with AvatarRoot at y = 30, the chest stands at 70 and starts at -130.
  Avatar::SetStartPosition({pos.x, StandingHeight() - BelowStandingHeight, pos.z});
  SetPosition(StartPosition());
}

void AvatarBlock::SetPosition(const Vec3& pos) {
  constexpr float BehindEverything = 2000;
  SetPositionNoZ(pos.x, pos.y, BehindEverything);
}

void AvatarBlock::Step(float) {
  const bool is_first_step = !std::exchange(m_initial_pos, true);
  // The 0 has no effect, since SetPosition sets its own depth.
  if (is_first_step && !OnlyForDisp) SetPosition({CurPos().x, StandingHeight(), 0});
  if (!IsAnimationPlaying("Hard")) PlayAnimation("Idle");
}

void AvatarBlock::TakeDamage(float damage, int, GameBehaviour*, FightSkill*, bool) {
  constexpr int PointsPerHit = 10;
  const BattleInfo& battle = BattleInfo::Instance();
  const bool is_fighting = BattleManager::Instance && BattleManager::Instance->IsFighting();
  // The negated comparison also rejects NaN.
  if (!is_fighting || !(damage > 0) || battle.CurCombatType != CombatType::Pirate) return;
  if (!CurActStateMachine.IsIn(HardState)) PlayAnimation("Hard");
  // The loss does not depend on the size of the damage.
  if (battle.CurCombatInst) BattleMessages::SubmitReduceCombatPoint(battle.CurCombatInst->ID, PointsPerHit);
}
