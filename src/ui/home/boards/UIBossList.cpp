/*
 * Lets the player bind a boss to the pedestal that opened the panel. Start builds the cards once
 * from BossesForPedestal, and UpdateStatus then marks the current boss among them. A tap changes
 * the pedestal's record and sends a request, while the display follows only when
 * OnBuildingChangeFighterData arrives for this pedestal.
 */
#include "ui/home/boards/UIBossList.h"

#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "world/buildings/kinds/BuildingBoss.h"

COMPONENT(UIBossList)

UIGameBehavier* UIManager::ShowBossList(GameBehaviour* owner) { return Replace<UIBossList>(owner); }

void UIBossList::Create(GameBehaviour* owner) {
  UIGameBehavier::Create(owner);
  // Null for any other kind of owner, in which case the list stays empty and taps do nothing.
  OwnerBuildingBoss = dynamic_cast<BuildingBoss*>(owner);
}

// Shows a card for each boss who stands on the pedestal or could be put there.
void UIBossList::Start() {
  UIGameBehavier::Start();
  ShowMask();
  Listen(BuildingMessages::OnBuildingChangeFighterData, [this](int building_inst_id) {
    if (OwnerBuildingBoss && OwnerBuildingBoss->InstID == building_inst_id) UpdateStatus();
  });
  m_item_list.Rebuild(PrefabUISelectItem, ItemRoot, BossesForPedestal(), [this](UIAvatarItem& card, AvatarInst* boss) {
    card.Create(/*owner=*/nullptr, /*owner_ui=*/this, boss);
    card.Object().SetName("Boss_" + std::to_string(boss->ProtoID));
    // The handler keeps the ID instead of the pointer, so a later tap does not depend on the
    // record still existing.
    if (card.UIBtnMsgClick)
      ReplaceListeners(card.UIBtnMsgClick->OnClick, [this, id = boss->ID] { OnClickSelectItem(id); });
  });
  UpdateStatus();
  // Raised last, so that listeners find the cards already built and marked.
  OnUIBossListOpened(*this, /*opened=*/true);
}

void UIBossList::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIBossListOpened(*this, /*opened=*/false);
}

// Returns the boss who stands on this pedestal, followed by all bosses of the tribe who stand on no pedestal.
std::vector<AvatarInst*> UIBossList::BossesForPedestal() const {
  const TribeInst* tribe = OwnerBuildingBoss ? OwnerBuildingBoss->MyTribe() : nullptr;
  if (!tribe) return {};
  std::vector<AvatarInst*> bosses;
  if (AvatarInst* current = OwnerBuildingBoss->MyAvatarInst()) bosses.push_back(current);
  const std::vector<BuildingInst*> pedestals = tribe->FindBuildingInstsByType(BuildingType::Boss);
  for (AvatarInst* boss : tribe->RecruitedAvatars(AvatarType::Boss)) {
    const auto is_his_pedestal = [boss](const BuildingInst* each) { return each->BindFighterInstID == boss->ID; };
    // The search includes this pedestal, so its boss, added above, is not listed twice. With
    // bosses 7, 8 and 9, and 7 here and 9 elsewhere, the result is 7, 8.
    if (std::ranges::none_of(pedestals, is_his_pedestal)) bosses.push_back(boss);
  }
  return bosses;
}

void UIBossList::UpdateStatus() {
  AvatarInst* current = OwnerBuildingBoss ? OwnerBuildingBoss->MyAvatarInst() : nullptr;
  SetShown(MyAvatarItem, current != nullptr);
  if (current && MyAvatarItem) MyAvatarItem->Create(OwnerBuildingBoss.Get(), this, current);
  // Cards are only re-marked, not rebuilt, so a replaced boss keeps his card and can be chosen
  // again.
  for (const Ref<UIAvatarItem>& card : m_item_list) card->ChangeSelection(card->MyInst == current);
}

void UIBossList::OnClickSelectItem(int avatar_inst_id) {
  BuildingInst* pedestal = OwnerBuildingBoss ? OwnerBuildingBoss->MyInst : nullptr;
  if (!pedestal || !CanSend()) return;
  // The request is sent only if the local record accepts the change.
  if (pedestal->ChangeBindFighterID(avatar_inst_id)) {
    BuildingMessages::SubmitBuildingChangeFrighter(pedestal->ID, avatar_inst_id);
  }
}
