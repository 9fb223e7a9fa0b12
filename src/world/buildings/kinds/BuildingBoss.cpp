/*
 * Keeps the statue on a building in step with the fighter whose ID is bound in the building's
 * record. If that avatar's data is not there at the start, it is requested, and
 * OnGetAvatarInstData shows the statue when the data arrives. A new boss, an upgrade and the idle
 * state also lead to ShowIdol, which replaces the statue.
 */
#include "world/buildings/kinds/BuildingBoss.h"

#include "app/openers/BuildingOpeners.h"
#include "data/LocalDataManager.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/records/RecordEvents.h"

COMPONENT(BuildingBoss)

void BuildingBoss::RegDelegates() {
  Building::RegDelegates();
  Listen(RecordEvents::OnGetAvatarInstData, &BuildingBoss::OnGetAvatarInstData);
  ListenForOwnRecord(BuildingInst::OnBuldingInstChangeBindFighter, &BuildingBoss::OnBuldingInstChangeBindFighter);
}

AvatarInst* BuildingBoss::MyAvatarInst() const {
  // The result can be null even if an ID is bound, so callers check it.
  return MyInst ? AvatarInfo::GetInst(MyInst->BindFighterInstID) : nullptr;
}

std::string_view BuildingBoss::TitleText() const {
  const AvatarInst* boss = MyAvatarInst();
  return boss ? std::string_view(boss->Name) : std::string_view();
}

void BuildingBoss::OnStartInHome() {
  if (AvatarInst* boss = MyAvatarInst()) {
    OnGetAvatarInstData(*boss);
  } else if (MyInst->BindFighterInstID > 0) {
    AvatarMessages::SubmitGetRoleByID(MyInst->BindFighterInstID);
  }
}

// Shows the statue of the avatar if he is the boss whom the player has chosen for this building.
void BuildingBoss::OnGetAvatarInstData(AvatarInst& avatar) {
  // The event also reports other avatars.
  if (avatar.ID != MyInst->BindFighterInstID) return;
  ShowIdol();
  // The effect runs only while the boss himself is being upgraded in this building.
  if (ProductID() == avatar.ID && avatar.IsUpgrading) {
    PlayEffectWorking();
  } else {
    CloseEffectWorking();
  }
}

// The player has chosen another boss, or none.
void BuildingBoss::OnBuldingInstChangeBindFighter(int fighter_id) {
  if (!IsRecordIdle()) return;
  CloseEffectWorking();
  ShowIdol();
  // Without a new boss, the old statue is already gone, and there is nothing to celebrate with an
  // effect or sound.
  if (fighter_id <= 0) return;
  if (IdolPoint) CreateEffectAt(PrefabEffectChangeBoss, IdolPoint.Get());
  PlaySoundByName(AudioClipChangeBoss);
}

void BuildingBoss::OnBuildingUpgrade() {
  Building::OnBuildingUpgrade();
  CloseEffectWorking();
  ShowIdol();
}

void BuildingBoss::UpdateIdleState() {
  Building::UpdateIdleState();
  ShowIdol();
}

// Shows the statue of the present boss.
void BuildingBoss::ShowIdol() {
  // Needed although ChangeMakeup also removes the old decoration: without a boss, or without a
  // statue for him, ChangeMakeup is not called and the old statue would stay. ChangeMakeup does
  // not store this type in the record, so the statue is worked out anew each time.
  RemoveMakeup(MakeupType::Boss);
  const AvatarInst* boss = MyAvatarInst();
  if (const MakeupData* idol = boss ? DataBank().FindMakeupByWarriorID(boss->ProtoID) : nullptr) ChangeMakeup(idol->ID);
}

void BuildingBoss::ShowUIOperation() {
  Building::ShowUIOperation();
  UIManager::ShowBossList(this);
}
