// Missions about recruiting warriors and adding them to the formation.

#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/warriors/MissionWarriorBase.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/battle/prepare/UIPopSelectAvatar.h"
#include "ui/common/cards/UIAvatarItem.h"

// Goal: recruit a number of warriors or bosses. Also counts those who have joined the tribe in another way.
class MissionAvatarRecruit : public MissionWarriorBase {
  void Created() override {
    MissionWarriorBase::Created();
    Listen(AvatarMessages::OnRecruitAvatarInstData, [this](bool ret, AvatarInst* avatar) {
      if (!ret || !avatar || avatar->MyType() != MyAvatarType || !IsTarget(avatar->ProtoID)) return;
      // Reached() only returns how many warriors the tribe has now. A recruit who replaces a dismissed warrior does not
      // change that number, so each recruit is counted here.
      DoMissionAction(1);
      CheckMissionCanAction();
    });
    Listen(TribeInfo::OnTribeProductsAdd, [this](TribeInst& tribe, int product_id, int nums) {
      const ProductData* product = DataBank().GetProductData(product_id);
      const bool is_spirit = product && product->Type == ProductType::Spirit;
      if (&tribe == MyTribe && nums > 0 && is_spirit && !CanAction) CheckMissionCanAction();
    });
  }

  int Reached() const override {
    return static_cast<int>(std::ranges::count_if(MyTribe->AvatarInstList(), [this](const AvatarInst* each) {
      const bool is_offered = each->MyData() && each->MyData()->CanLord && each->MyType() == MyAvatarType;
      return each->Permanent && is_offered && IsTarget(each->ProtoID);
    }));
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = std::ranges::any_of(DataBank().WarriorDataList(), [this](const AvatarData* row) {
      return row->CanLord && !MyTribe->FindAvatarInstByProtoID(row->ID) && MyTribe->CheckCanRecruitAvatar(row->ID);
    });
    MissionWarriorBase::CheckMissionCanAction();
  }

  void OnUIBattleGroupOpened(UIBattleGroup& panel) override {
    m_battle_group_ui = panel;
    if (!IsGuiding()) return;
    for (const Ref<UIAvatarItem>& card : panel.AvatarDataItemList()) {
      const int proto_id = card->MyData->ID;
      if (IsTargetKind(proto_id) && MyTribe->CheckCanRecruitAvatar(proto_id)) return PointAtCard(card.Get());
    }
  }

  // Points at the button that recruits the warrior. The other buttons stay usable, so that a player without enough
  // spirits can leave the panel.
  void OnMyUIWarriorUpgradeOpen(UIWarriorUpgrade& panel) override {
    if (NoIndicator || !panel.IsTempInst() || !panel.UpStarData()) return;
    ShowUIPointerDelay(panel.UIBtnRecruit.Get(), true, 0.3f, {}, false);
  }

  AvatarType MyAvatarType = AvatarType::Warrior;

  FIELDS(MissionAvatarRecruit, MyAvatarType)
};

// Goal: add warriors to the formation. The mission is finished only after the player has closed the formation panel.
// The base class waits for that only in the tutorial.
class MissionWarriorGroup : public MissionWarriorBase {
  void Created() override {
    MissionWarriorBase::Created();
    Listen(UIBattleGroup::OnUIBattleGroupChangePosition, [this](UIBattleGroup&, bool is_add, AvatarInst& avatar) {
      if (is_add && IsTarget(avatar.ProtoID)) DoMissionAction(1);
    });
  }

  // Leads the player to the formation panel, and points at the warrior's card in it. While the panel of a warrior
  // covers the cards, waits until that panel closes.
  void UpdateIndicator() override {
    if (!IsOpen()) return;
    m_cur_step = MStep::WaitUIMain;
    if (UIBattleGroup* group = UIManager::Find<UIBattleGroup>()) {
      m_wait_to_warrior_close = UIManager::Find<UIWarriorUpgrade>() != nullptr;
      if (!m_wait_to_warrior_close) OnUIBattleGroupOpened(*group);
    } else if (Button* button = GroupButtonOfChapter()) {
      PointAt(button, 0.1f);
    } else {
      MissionWarriorBase::UpdateIndicator();
    }
  }

  void OnUIWarriorUpgradeClosed() override {
    MissionWarriorBase::OnUIWarriorUpgradeClosed();
    if (!m_wait_to_warrior_close) return;
    m_wait_to_warrior_close = false;
    GuideIfPossible();
  }

  void OnUIBattleGroupOpened(UIBattleGroup& panel) override {
    m_battle_group_ui = panel;
    if (!TargetAvatarData()) return;
    if (FindSeatedTarget(panel)) return CountUpTo(1);
    if (IsGuiding()) PointAtCard(FindCard(panel.AvatarInstItemList(), TargetID()));
  }

  Button* ChoiceOnCard(const UIPopSelectAvatar& choice) const override {
    return choice.MyAvatarItem()->MyData == TargetAvatarData() ? choice.UIBtnAdd.Get() : nullptr;
  }

  void DoFinishMission() override {
    m_wait_to_finish = IndicateClose && m_battle_group_ui;
    if (!m_wait_to_finish) MissionWarriorBase::DoFinishMission();
  }

  bool m_wait_to_warrior_close = false;  // the guidance waits until the player has closed the panel of a warrior
};

COMPONENT(MissionAvatarRecruit)
COMPONENT(MissionWarriorGroup)
