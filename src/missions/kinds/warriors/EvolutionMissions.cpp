// A warrior is given the items of his next evolution, and evolves.

#include "app/panels/UIManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/warriors/MissionWarriorBase.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/common/cards/UIWarriorItemSlot.h"

class MissionWarriorItemsBase : public MissionWarriorBase {
 protected:
  static Button* ShownQuickEquip(const UIWarriorUpgrade& panel) {
    Button* button = panel.UIBtnQuickEquip.Get();
    return button && button->Object().IsShown() && CanTakeItem(*panel.MyInst()) ? button : nullptr;
  }

  static Button* FirstSlotToFill(const UIWarriorUpgrade& panel) {
    Button* to_be_made = nullptr;
    for (const Ref<UIWarriorItemSlot>& slot : panel.EvoItemList) {
      if (slot && slot->ValidUse) return slot->UIBtnClick.Get();
      if (slot && slot->CanBeMade && !to_be_made) to_be_made = slot->UIBtnClick.Get();
    }
    return to_be_made;
  }

  // Whether an item passes that one of his empty slots asks for, and he has the grade for it.
  static bool HasSlotFor(const AvatarInst& warrior, const std::function<bool(const TribeInst&, int)>& test) {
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

  // At one who is as far as that, or else at one for whom there is an item, in the bag or to be made. Last comes who
  // still lacks the grade for his: the item's panel says so.
  void PointAtFurthest(UIBattleGroup& panel, const AvatarTest& is_ready) {
    for (const AvatarTest& test : {is_ready, AvatarTest(CanTakeItem), AvatarTest(CanMakeItem)}) {
      if (HasAvatarWho(test)) return PointAtWarriorCard(panel, test);
    }
    PointAtWarriorCard(panel, &AvatarInst::CanUseItem);  // whom the mission names is shown all the same
  }

  void OnUIWarriorUpgradeClosed() override {
    MissionWarriorBase::OnUIWarriorUpgradeClosed();
    const UIBattleGroup* group = UIManager::Find<UIBattleGroup>();
    if (group && m_wait_to_finish) PointAt(group->UIBtnClose, 0.1f);
  }
};

// Counts the items that are put into slots.
class MissionWarriorItemUse : public MissionWarriorItemsBase {
  void Created() override {
    MissionWarriorItemsBase::Created();
    Listen(AvatarMessages::OnUseWarriorItemData, [this](int avatar_inst_id, int, int ret) {
      if (ret <= 0 || (TargetAvatarInst() && TargetAvatarInst()->ID != avatar_inst_id)) return;
      DoMissionAction(ret);
      PointOnInPanel();
    });
  }

  void OnUIBattleGroupOpened(UIBattleGroup& panel) override { PointAtFurthest(panel, CanTakeItem); }

  void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel) override {
    if (NoIndicator || !IsOpen() || !IsGuiding()) return;
    m_warrior_upgrade_ui = panel;
    Button* quick = QuickEquip || MyInst->GetFinishCount() > 0 ? ShownQuickEquip(panel) : nullptr;
    PointAt(quick ? quick : FirstSlotToFill(panel));
  }

  bool QuickEquip = false;  // the short way is shown for the first item, too

  FIELDS(MissionWarriorItemUse, QuickEquip)
};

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

  void OnUIBattleGroupOpened(UIBattleGroup& panel) override { PointAtFurthest(panel, CanEvolve); }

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
