#include "scene/avatars/AvatarBlock.h"

#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "net/protocol/messages/BattleMessages.h"

COMPONENT(AvatarBlock)

// The height of 100 on the screen, in the measure of the strip.
float AvatarBlock::StandingHeight() { return 100 - (AvatarRoot() ? AvatarRoot()->Position.y : 0); }

void AvatarBlock::SetStartPosition(const Vec3& pos) {
  constexpr float Below = 200;
  Avatar::SetStartPosition({pos.x, StandingHeight() - Below, pos.z});
  SetPosition(StartPosition());
}

void AvatarBlock::SetPosition(const Vec3& pos) {
  constexpr float BehindAll = 2000;
  SetPositionNoZ(pos.x, pos.y, BehindAll);
}

void AvatarBlock::Step(float) {
  if (!std::exchange(m_initial_pos, true) && !OnlyForDisp) SetPosition({CurPos().x, StandingHeight(), 0});
  if (!IsAnimationPlaying("Hard")) PlayAnimation("Idle");
}

void AvatarBlock::TakeDamage(float damage, int, GameBehaviour*, FightSkill*, bool) {
  constexpr int PointsOfAHit = 10;
  const BattleInfo& ticket = BattleInfo::Instance();
  const bool is_fought_for = BattleManager::Instance && BattleManager::Instance->IsFighting();
  if (!is_fought_for || !(damage > 0) || ticket.CurCombatType != CombatType::Pirate) return;
  if (!CurActStateMachine.IsIn(HardState)) PlayAnimation("Hard");
  if (ticket.CurCombatInst) BattleMessages::SubmitReduceCombatPoint(ticket.CurCombatInst->ID, PointsOfAHit);
}
