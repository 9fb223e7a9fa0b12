#include "world/production/BuildingGodHall.h"

#include "app/Common.h"
#include "app/openers/BuildingOpeners.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "scene/effects/EffectBase.h"
#include "world/HomeManager.h"
#include "world/production/BuildingProductItem.h"

COMPONENT(BuildingGodHall)

void BuildingGodHall::RegDelegates() {
  BuildingTechnology::RegDelegates();
  ListenForOwnRecord(BuildingInfo::OnBuildingStorageUpdate, &BuildingGodHall::ShowStock);
  Listen(BuildingMessages::OnGetStorageInstData, [this](const StorageInst& stack) {
    if (IsOwn(stack.BuildingInstID)) ShowStock();
  });
}

void BuildingGodHall::OnStartInHome() {
  BuildingTechnology::OnStartInHome();
  ShowStock();
}

// Shows a bubble for an idol that the server has put into the building's stock. If there are several, the next bubble
// comes when this one is gone.
void BuildingGodHall::ShowStock() {
  for (BuildingProductItem* bubble : ProductItemList()) bubble->Refresh();
  if (!IsIdle() || !HomeManager::Instance || !Common::CheckCurrentMyTribe() || !ProductItemList().empty()) return;
  const StorageInst* idol = MyInst->FindChild<StorageInst>([](const StorageInst& each) { return each.Count > 0; });
  if (idol) UIManager::ShowGatherProductItem(*this, idol->ProtoID);
}

void BuildingGodHall::ShowUI(bool show) {
  if (show) ShowUIOperation();
}

void BuildingGodHall::ShowUIOperation() {
  FocusCamera();
  UIManager::ShowUIBombBoard(this);
}

void BuildingGodHall::ShowUIInWork() {
  constexpr int StatueIDOffset = 90000;  // the statue of a boss has the ID of his row plus this number
  BuildingTechnology::ShowUIInWork();
  if (const AvatarInst* trainee = MyAvatarInst()) ChangeMakeup(AddSaturating(trainee->ProtoID, StatueIDOffset));
}

void BuildingGodHall::CloseUIInWork() {
  BuildingTechnology::CloseUIInWork();
  RemoveMakeup(MakeupType::Boss);
}

void BuildingGodHall::TryBreakEgg(int hammer_id, bool use_item, bool group, int count) {
  EggBreak::CheckPrice(*this, {hammer_id, use_item, group, count},
                       [this](EggBreak::Order order) { OnBreakEgg(order); });
}

void BuildingGodHall::OnBreakEgg(const EggBreak::Order& order) {
  if (!m_egg_break.Begin(order)) return;
  // Keeps further taps from opening the panels of other buildings during the effect.
  Common::ShowMask(Object(), /*transparent=*/true);
  Run(EndBreakAfter(PlayEffectFinishWork()));
}

Routine BuildingGodHall::EndBreakAfter(PooledRef<EffectBase> effect) {
  while (effect) co_await NextFrame();
  Common::CloseMask(Object());
  m_egg_break.EndEffect();
}
