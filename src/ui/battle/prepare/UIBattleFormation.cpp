/*
 * Runs the formation panel, which shows the tribe's food, highlights one of two tabs and puts the
 * chosen boss into a slot. Start and Destroyed announce the panel through
 * OnUIBattleFormationOpened, with true and false. Create fills the content from the player's
 * tribe, and a slot's remove event later comes back through OnSlotRemove.
 */
#include "ui/battle/prepare/UIBattleFormation.h"

#include <array>

#include "app/widgets/Looks.h"
#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/ui/Lists.h"
#include "ui/battle/prepare/Formations.h"
#include "ui/battle/prepare/UIFormationSlot.h"

COMPONENT(UIBattleFormation)

void UIBattleFormation::Start() {
  ShowMask();
  UIGameBehavier::Start();
  OnUIBattleFormationOpened(*this, true);
}

void UIBattleFormation::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIBattleFormationOpened(*this, false);
}

// Shows the tribe's food and the boss that it has chosen for battles. The tab for warriors is highlighted at first.
void UIBattleFormation::Create() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  Formations::ShowFood(UILabelFood, UILabelFoodRecover, *tribe);
  OnClickTabWarrior();

  // The boss must be permanent and have a ProducedCount above 0. The result is null if none
  // matches, so later uses have to allow for that.
  AvatarInst* boss = tribe->FindChild<AvatarInst>([](const AvatarInst& each) {
    const bool is_chosen_for_battles = each.ProducedCount > 0;
    return each.Permanent && each.Type == AvatarType::Boss && is_chosen_for_battles;
  });
  // Positions count from 0: with a MaxFighterCount of 5, the warriors take 0 to 4 and the boss
  // takes 5.
  const int position = CommonManager::MyCommonData().MaxFighterCount;  // the boss's slot follows those of the warriors
  FillWidgets(BossSlotList, std::array{boss}, [this, position](UIFormationSlot& slot, AvatarInst* avatar) {
    slot.Create(avatar, position);
    // Create can be called again for the same slots, so the listener is replaced rather than
    // added.
    ReplaceListeners(slot.OnUIFormationSlotRemove, &UIBattleFormation::OnSlotRemove);
  });
  SetText(UILabelPoint, boss && !BossSlotList.empty() ? boss->TotalBattlePoint() : 0);
}

// Highlights the tab for warriors or the tab for bosses.
void UIBattleFormation::ShowTabOf(AvatarType type) {
  const auto show = [](const Ref<Button>& tab, bool is_chosen) {
    constexpr Color Yellow{1, 0.92f, 0.016f};
    if (!tab) return;
    tab->SetNormalSprite(is_chosen ? "Battle/BtnLeftOn" : "Battle/BtnLeft");
    SetColor(tab->GetBelow<Label>(), is_chosen ? Yellow : Palette::White);
  };
  // Any type other than Boss counts as the warriors' tab, so exactly one tab is highlighted.
  show(UIBtnTabWarrior, type != AvatarType::Boss);
  show(UIBtnTabBoss, type == AvatarType::Boss);
}

void UIBattleFormation::OnSlotRemove(UIFormationSlot& slot) {
  // An empty slot, or an avatar of the panel's own MyAvatarType, leaves the tabs as they are.
  if (slot.MyInst && slot.MyInst->MyType() != MyAvatarType) ShowTabOf(slot.MyInst->MyType());
}
