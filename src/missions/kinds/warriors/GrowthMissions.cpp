// Missions about improving warriors: their grade, their skills and their stars.

#include "app/network/CommonNetwork.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/warriors/MissionWarriorBase.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/avatars/warriors/UIWarriorLevelUpConfirm.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/common/cards/UIHomeSkillBlock.h"

// Goal: upgrade a warrior, boss or chief to a certain grade. A daily mission that names none counts upgrades instead.
class MissionWarriorUpgrade : public MissionWarriorBase {
  void Created() override {
    MissionWarriorBase::Created();
    Listen(AvatarInfo::OnAvatarInstUpgrade, [this](AvatarInst& avatar) {
      if (!IsOwn(&avatar)) return;
      if (CountsUpgrades()) DoMissionAction(1);
      CheckMissionCanAction();
    });
    Listen(AvatarMessages::OnAvatarStartUpgradeData, &MissionWarriorUpgrade::OnAvatarInstStartUpgrading);
    Listen(TribeInfo::OnTribeProductsAdd, &MissionWarriorUpgrade::OnProductsChange);
    Listen(TribeInfo::OnTribeProductsUse, &MissionWarriorUpgrade::OnProductsChange);
    Listen(UIWarriorLevelUpConfirm::OnUIWarriorLevelUpConfirmOpened,
           [this](UIWarriorLevelUpConfirm& panel, bool opened) {
             if (!opened) {
               After(0, &MissionWarriorUpgrade::PointOnInPanel);
               return;
             }
             if (IsGuiding() && IsOpen() && IsTargetKind(panel.MyAvatarInst->ProtoID))
               PointAt(panel.UIBtnConfirm, 0.1f);
           });
    // The server has answered a request to use souls, the items that give a warrior experience.
    Listen(AvatarMessages::OnAvatarUseExpData, [this] { PointOnInPanel(); });
  }

  int Reached() const override { return CountsUpgrades() ? 0 : Highest(&AvatarInst::Grade); }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = !WaitsForTribe() &&
                HasAvatarWho([](const AvatarInst& each) { return each.Type == AvatarType::Warrior && CanGrow(each); });
    MissionWarriorBase::CheckMissionCanAction();
  }

  void UpdateIndicator() override {
    if (WaitsForTribe()) return Warn("TargetCantGreaterThanHero", Texts::Get("Warrior"));
    MissionWarriorBase::UpdateIndicator();
  }

  // For a mission about any warrior: whether it has to wait until the tribe allows its warriors a higher grade.
  bool WaitsForTribe() const {
    const int highest = MyTribe->MaxWarriorGrade();
    return TargetID() == 0 && !CountsUpgrades() && MyInst->TotalCount() > highest &&
           HasAvatarWho([highest](const AvatarInst& each) { return each.Grade >= highest; });
  }

  static bool CanGrow(const AvatarInst& avatar) { return avatar.CanUpgrade(PayWith::Goods); }
  static bool CanGrowWithSouls(const AvatarInst& avatar) { return avatar.CanUpgrade(PayWith::GoodsAndDiamonds); }
  bool CountsUpgrades() const { return MyType() == MissionType::Daily && TargetID() == 0; }

  void OnProductsChange(TribeInst& tribe, int product_id, int nums) {
    const ProductData* product = DataBank().GetProductData(product_id);
    if (&tribe == MyTribe && nums > 0 && product && product->Type == ProductType::Soul) CheckMissionCanAction();
  }

  void OnAvatarInstStartUpgrading(AvatarInst* avatar, PayWith, bool ret) {
    if (!ret || !IsOwn(avatar) || avatar != TargetAvatarInst()) return;
    if (MyInst->CurStepValue <= MissionStep::Dialog) MyInst->ChangeMissionStep(MissionStep::WaitToAchieve, false);
    CheckMissionCanAction();
  }

  void OnUIBattleGroupOpened(UIBattleGroup& panel) override {
    PointAtWarriorCard(panel, CanAction ? CanGrow : CanGrowWithSouls);
  }

  // Points at the button that turns souls into experience for the warrior. If the tribe has too few souls, points at
  // their icon: a tap on it shows where to get more.
  void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel) override {
    if (NoIndicator) return;
    m_warrior_upgrade_ui = panel;
    const AvatarInst& shown = *panel.MyInst();
    if (!IsOpen() || !IsGuiding() || !IsTargetKind(shown.ProtoID) || !CanGrowWithSouls(shown)) return;
    if (CanGrow(shown)) return PointAt(panel.UIBtnAddExp);
    if (panel.UIPriceItemSoul) PointAt(panel.UIPriceItemSoul->Get<Button>());
  }
};

// Goal: upgrade any skill of a warrior to a certain grade.
class MissionWarriorSkillUpgrade : public MissionWarriorBase {
  int Reached() const override {
    return Highest([](const AvatarInst& each) {
      int highest = 0;
      for (const int id : each.MySkillIDs) highest = std::max(highest, each.GetSkillGrade(id));
      return highest;
    });
  }

  void OnUIBattleGroupOpened(UIBattleGroup& panel) override {
    PointAtWarriorCard(panel, [](const AvatarInst& each) { return each.CanUpgradeSkill(PayWith::Goods); });
  }

  void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel) override {
    if (NoIndicator || !IsOpen() || !IsGuiding()) return;
    m_warrior_upgrade_ui = panel;
    if (!IsTargetKind(panel.MyInst()->ProtoID)) return;
    if (!panel.IsShowSkill) return PointAt(panel.UIBtnShowSkill);
    if (!panel.AvatarRoot) return;
    for (const Ref<UIHomeSkillBlock>& block : panel.AvatarRoot->SkillList) {
      if (block->CanUpgrade()) return PointAt(block->UIBtnUpgrade);
    }
  }
};

// Goal: give one warrior a certain number of stars. Some missions instead count every star that any of the tribe's
// warriors gains (CountsEachTime).
class MissionWarriorUpStar : public MissionWarriorBase {
  void Created() override {
    MissionWarriorBase::Created();
    Listen(AvatarMessages::OnAvatarInstPlusStarData, [this](AvatarInst* avatar, bool ret) {
      if (ret && IsOwn(avatar) && CountsEachTime()) DoMissionAction(1);
    });
  }

  void Create(MissionInst& inst) override {
    MissionWarriorBase::Create(inst);
    SetIcon("Mission", "TaskEquipMake");
  }

  int Reached() const override { return CountsEachTime() ? 0 : Highest(&AvatarInst::Stars); }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = HasAvatarWho(&AvatarInst::CanPlusStar);
    MissionWarriorBase::CheckMissionCanAction();
  }

  // If the mission names no particular warrior, points the guide hand at one who can get his next star now.
  void OnUIBattleGroupOpened(UIBattleGroup& panel) override {
    if (TargetID() > 0) return MissionWarriorBase::OnUIBattleGroupOpened(panel);
    PointAtWarriorCard(panel, &AvatarInst::CanPlusStar);
  }

  void OnUIWarriorUpgradeOpened(UIWarriorUpgrade& panel) override {
    if (TargetID() > 0) return MissionWarriorBase::OnUIWarriorUpgradeOpened(panel);
    if (IsGuiding() && IsOpen() && panel.MyInst()->CanPlusStar()) PointAt(panel.UIBtnUpStar);
  }

  void OnMyUIWarriorUpgradeOpen(UIWarriorUpgrade& panel) override {
    if (TargetAvatarInst() && TargetAvatarInst()->CanPlusStar()) PointAt(panel.UIBtnUpStar);
  }
};

COMPONENT(MissionWarriorUpgrade)
COMPONENT(MissionWarriorSkillUpgrade)
COMPONENT(MissionWarriorUpStar)
