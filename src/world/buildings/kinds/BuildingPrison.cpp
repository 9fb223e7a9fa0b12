#include "world/buildings/kinds/BuildingPrison.h"

#include "platform/ui/touch/BoxCollider.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"

COMPONENT(BuildingPrison)

void BuildingPrison::UpdateIdleState() {
  Building::UpdateIdleState();
  After(0.1f, &BuildingPrison::CreatePrisoner);
}

// Creates the prisoner, with a generated record that belongs to no tribe.
void BuildingPrison::CreatePrisoner() {
  if (m_prisoner || !IsIdle() || MyInst->BindFighterInstID <= 0) return;
  const int prisoner_row_id = MyInst->BindFighterInstID;
  if (!m_prisoner_inst) m_prisoner_inst = TemporaryAvatar(AvatarInfo::GenerateTemporary(prisoner_row_id));
  if (m_prisoner_inst) m_prisoner = AvatarManager::CreateAvatar(m_prisoner_inst->ID, {.Mode = Common::GameState::Home});
  if (!m_prisoner) return;
  if (AvatarAIWorker* worker = m_prisoner->CurAIWorker()) worker->SetEnable(true);
  BindAvatarToBuilding(*m_prisoner);
}

// Puts the prisoner behind the bars. He lies there, and does not react to taps.
void BuildingPrison::BindAvatarToBuilding(Avatar& avatar) {
  constexpr float BehindTheBars = 1;
  if (!AddBoundAvatar(avatar)) return;
  if (WorkerPoint) {
    avatar.CurLiveStateMachine.ChangeState(DeadState);  // shows the prisoner lying on the ground
    avatar.Object().SetParent(WorkerPoint.Get());
    avatar.Object().Scale = {1, 1, 1};
    avatar.SetPositionNoZ(0, 0, /*z=*/BehindTheBars);
  }
  avatar.OrgDirX = -1;
  if (BoxCollider* collider = avatar.CurBoxCollider()) collider->SetOn(false);
}

void BuildingPrison::ToDie(GameBehaviour* killer) {
  if (Avatar* prisoner = std::exchange(m_prisoner, {}).Get()) prisoner->RemoveAvatar(/*delay_remove=*/false);
  Building::ToDie(killer);
}
