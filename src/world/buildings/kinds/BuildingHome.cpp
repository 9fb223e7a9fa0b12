#include "world/buildings/kinds/BuildingHome.h"

#include "app/openers/WarriorOpeners.h"
#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "scene/UIHpBar.h"
#include "world/WorldManager.h"

COMPONENT(BuildingHome)

void BuildingHome::OnStartInHome() {
  const TribeInst* tribe = MyTribe();
  const bool was_attacked = tribe && tribe->HasBeenAttacked && tribe->ID == AccountInfo::TribeInstID;
  if (was_attacked && !MyInst->IsUpgrading) Run(Rebuild());
  ScheduleIslandRefresh();
}

// Shows a ruin, with a bar that fills while the building is rebuilt.
Routine BuildingHome::Rebuild() {
  constexpr double RebuildTime = 10;
  MyTribe()->HasBeenAttacked = false;  // a player who leaves and comes back does not see the ruin again
  InitialHPBar();
  CurStateMachine.ChangeState(BuildingDestroyState::Instance());
  ShowDestroyMesh(/*show_effect=*/false);
  const double start = Engine::Time();
  while (Engine::Time() - start <= RebuildTime) {
    const auto finished_part = static_cast<float>((Engine::Time() - start) / RebuildTime);
    if (CurHPBar()) CurHPBar()->SetFillAmount(finished_part, /*speed=*/0);
    co_await Seconds(0.1f);
  }
  if (CurHPBar()) CurHPBar()->Object().Destroy();
  PlayEffectFinishBuild();
  CurStateMachine.ChangeState(BuildingIdleState::Instance());
}

// Requests the player's islands again, shortly after the next midnight and also at regular intervals.
void BuildingHome::ScheduleIslandRefresh() {
  constexpr float SecondsAfterMidnight = 10;
  const auto refresh = [] { TaskMessages::SubmitRefreshTribeInstTaskBattles(); };
  const DateTime now = CommonManager::CurDateTime();
  After(static_cast<float>(now.Midnight().AddDays(1).SecondsSince(now)) + SecondsAfterMidnight, refresh);
  const auto period = static_cast<float>(CommonManager::MyCommonData().FreeIslandRefreshTribeTime);
  if (period > 0) Every(period, refresh);
}

void BuildingHome::OnCheckInHome(Avatar& avatar) {
  Building::OnCheckInHome(avatar);
  m_waiting_line.Join(avatar, *this, WorldManager::Instance->MaxAvatarY / 2);
}

void BuildingHome::OnCheckOutHome(Avatar& avatar) {
  Building::OnCheckOutHome(avatar);
  m_waiting_line.Leave(avatar);
}

void BuildingHome::ShowUIOperation() {
  Building::ShowUIOperation();
  UIManager::ShowUIHero();
}
