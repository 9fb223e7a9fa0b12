// Missions about the evolution of warriors. It costs money, and the warrior needs certain items in his slots.

#include "app/panels/UIManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/warriors/MissionWarriorBase.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/common/cards/UIWarriorItemSlot.h"

// Base class of the missions in this file. It finds the warrior, the slot or the button at which the guide hand has to
// point.
class MissionWarriorItemsBase : public MissionWarriorBase {
 protected:
  // The button that puts all fitting items in stock into the slots. Returns null if the button is hidden or if no
  // fitting item is in stock.
  static Button* ShownQuickEquip(const UIWarriorUpgrade& panel) {
    Button* button = panel.UIBtnQuickEquip.Get();
    return button && button->Object().IsShown() && CanTakeItem(*panel.MyInst()) ? button : nullptr;
  }

  // The slot at which the guide hand points: the first one whose item is in stock, or else the first one whose item can
  // be made.
  static Button* FirstSlotToFill(const UIWarriorUpgrade& panel) {
    Button* to_be_made = nullptr;
    for (const Ref<UIWarriorItemSlot>& slot : panel.EvoItemList) {
      if (slot && slot->ValidUse) return slot->UIBtnClick.Get();
      if (slot && slot->CanBeMade && !to_be_made) to_be_made = slot->UIBtnClick.Get();
    }
    return to_be_made;
  }

  // Whether an empty slot of the warrior needs an item for which `test` returns true. Ignores an item if the warrior's
  // grade is too low for it.
  static bool HasSlotFor(const AvatarInst& warrior,
                         const std::function<bool(const TribeInst&, int /*item_id*/)>& test) {
    for (int slot = 0; slot < AvatarInst::SlotCount; ++slot) {
      const ProductData* item = UIWarriorItemSlot::ItemOf(warrior, slot);
      const bool is_wanted = item && warrior.GetProductCountByIndex(slot) <= 0 && warrior.Grade >= item->AvatarGrade;
      if (is_wanted && test(*warrior.MyTribeInst(), item->ID)) return true;
    }
    return false;
  }

  static bool CanTakeItem(const AvatarInst& warrior) {
    return HasSlotFor(warrior, [](const TribeInst& tribe, int item) { return tribe.ValidStorage(item, 1); });
  }

  static bool CanMakeItem(const AvatarInst& warrior) { return HasSlotFor(warrior, &TribeInst::CheckProductCanMake); }

  // Points at the card of a warrior who is ready or, if there is none, of one who can get an item now.
  void PointAtMostAdvanced(UIBattleGroup& panel, const AvatarTest& is_ready) {
    for (const AvatarTest& test : {is_ready, AvatarTest(CanTakeItem), AvatarTest(CanMakeItem)}) {
      if (HasAvatarWho(test)) return PointAtWarriorCard(panel, test);
    }
    // Otherwise, chooses a warrior who only needs a higher grade to use an item in stock.
    PointAtWarriorCard(panel, &AvatarInst::CanUseItem);
  }

  void OnUIWarriorUpgradeClosed() override {
    MissionWarriorBase::OnUIWarriorUpgradeClosed();
    const UIBattleGroup* group = UIManager::Find<UIBattleGroup>();
    if (group && m_wait_to_finish) PointAt(group->UIBtnClose, 0.1f);
  }
};

// Goal: put a number of items into the slots of warriors.
class MissionWarriorItemUse : public MissionWarriorItemsBase {
  void Created() override {
    MissionWarriorItemsBase::Created();
    Listen(AvatarMessages::OnUseWarriorItemData, [this](int avatar_inst_id, int, int ret) {
      if (ret <= 0 || (TargetAvatarInst() && TargetAvatarInst()->ID != avatar_inst_id)) return;
      DoMissionAction(ret);
      PointOnInPanel();
    });
  }

  void OnUIBattleGroupOpened(UIBattleGroup& panel) override { PointAtMostAdvanced(panel, CanTakeItem); }

  void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel) override {
    if (NoIndicator || !IsOpen() || !IsGuiding()) return;
    m_warrior_upgrade_ui = panel;
    Button* quick = QuickEquip || MyInst->GetFinishCount() > 0 ? ShownQuickEquip(panel) : nullptr;
    PointAt(quick ? quick : FirstSlotToFill(panel));
  }

  // If false, the guide hand shows the button that fills all slots only after the player has filled a single slot.
  bool QuickEquip = false;

  FIELDS(MissionWarriorItemUse, QuickEquip)
};

// Goal: evolve one warrior until he has evolved a certain number of times. Some missions instead count every evolution
// of any of the tribe's warriors (CountsEachTime).
class MissionWarriorEvolution : public MissionWarriorItemsBase {
  void Created() override {
    MissionWarriorItemsBase::Created();
    Listen(AvatarInfo::OnAvatarInstEvolution, [this](AvatarInst& avatar) {
      if (IsOwn(&avatar) && CountsEachTime()) DoMissionAction(1);
    });
    Listen(AvatarMessages::OnUseWarriorItemData, [this](int, int, int ret) {
      if (ret > 0) PointOnInPanel();
    });
  }

  int Reached() const override { return CountsEachTime() ? 0 : Highest(&AvatarInst::Level); }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = HasAvatarWho(CanEvolve);
    MissionWarriorItemsBase::CheckMissionCanAction();
  }

  static bool CanEvolve(const AvatarInst& avatar) { return avatar.CanEvolution(true, true); }

  void OnUIBattleGroupOpened(UIBattleGroup& panel) override { PointAtMostAdvanced(panel, CanEvolve); }

  void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel) override {
    if (!IsOpen() || !IsGuiding()) return;
    m_warrior_upgrade_ui = panel;
    const AvatarInst& shown = *panel.MyInst();
    if (TargetAvatarInst() && TargetID() != shown.ProtoID) return;
    if (shown.CanEvolution(true, false)) return PointAt(panel.UIBtnEvolution);
    if (Button* quick = ShownQuickEquip(panel)) return PointAt(quick);
    if (shown.Type == AvatarType::Warrior) PointAt(FirstSlotToFill(panel));
  }
};

COMPONENT(MissionWarriorItemsBase)
COMPONENT(MissionWarriorItemUse)
COMPONENT(MissionWarriorEvolution)
