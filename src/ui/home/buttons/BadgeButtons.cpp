/*
 * Ties buttons to their panels and badges. Subscribe names the events after which a badge is
 * counted again, and Count then works out its number from the present state. The two belong
 * together: if Count reads something that no event in Subscribe covers, the badge can go stale.
 * The classes defined here are known outside only through COMPONENT.
 */
#include "ui/home/buttons/BadgeButtons.h"

#include "app/openers/ArenaOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/missions/MissionInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/device/Kits.h"

COMPONENT(UIBtnForamtion)
COMPONENT(UIBtnMission)

void UIBtnForamtion::OnClickIcon() {
  if (MyAvatarType == AvatarType::Warrior) {
    UIManager::ShowUIBattleGroup();
  } else {
    UIManager::ShowUIBattleGroupHero();
  }
}

// On devices without a shop, the button for the first purchase is hidden, unless its reward can be claimed.
bool UIBtnMission::IsOffered() const {
  // Types other than Payment return here and never depend on the shop. With neither a shop nor a
  // tribe, the Payment button is not offered.
  if (MyType != MissionType::Payment || Kits::Current().Shop->IsAvailable()) return true;
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe && std::ranges::any_of(tribe->MissionInstList(), [](const MissionInst* each) {
           return each->Type == MissionType::Payment && each->MyStep() == MissionStep::Achieve;
         });
}

void UIBtnMission::Subscribe() {
  RecountOnMissions();
  RecountOnStock();
}

void UIBtnMission::OnClickIcon() {
  // Main and Daily open the mission board; every other type keeps the base class's reaction to a
  // click.
  if (MyType != MissionType::Main && MyType != MissionType::Daily) return UIPromotionBtn::OnClickIcon();
  UIManager::ShowUIMissionBoard(MyType);
}

class UIBtnBag : public UIPromotionBtn {
  void OnClickIcon() override { UIManager::ShowBag(nullptr); }
};
COMPONENT(UIBtnBag)

class UIBtnCheckIn : public UIPromotionBtn {
  void Subscribe() override { RecountOn(TribeInst::OnTribeInstCheckIn); }
  // The negated result serves as the count: 1 until today's check-in, then 0.
  int Count() override { return !MyTribe()->HasCheckInToday(); }
};
COMPONENT(UIBtnCheckIn)

class UIBtnEvent : public UIPromotionBtn {
  void Subscribe() override {
    RecountOnMissions();
    RecountOn(TribeInst::OnTribeInstCheckIn);
  }
  int Count() override {
    // The || makes this a yes or no: 2 rewards of VipGift and 3 of DailyPower give 1, not 5.
    return !MyTribe()->HasCheckInToday() || GetMissionAchievedNums(MissionType::VipGift) ||
           GetMissionAchievedNums(MissionType::DailyPower);
  }
};
COMPONENT(UIBtnEvent)

class UIBtnSevenDays : public UIPromotionBtn {
  void Subscribe() override { RecountOnMissions(); }
  int Count() override {
    return GetMissionAchievedNums(MissionType::SevenDays) || GetMissionAchievedNums(MissionType::ChildMission);
  }
};
COMPONENT(UIBtnSevenDays)

// --- the tabs of the hero panel ---

class UIBtnEquipEvolution : public UIPromotionBtn {
  void Subscribe() override { RecountOn(EquipInfo::OnEquipInstUpgrade, EquipInfo::OnEquipInstEvolution); }
  int Count() override { return GetEquipEvolutionNums(); }
};
COMPONENT(UIBtnEquipEvolution)

class UIBtnEquipUpgrade : public UIPromotionBtn {
  void Subscribe() override {
    RecountOn(AvatarInfo::OnAvatarInstUpgrade, EquipInfo::OnEquipInstUpgrade, EquipInfo::OnEquipInstEvolution);
  }
  int Count() override { return GetEquipUpgradeNums(); }
};
COMPONENT(UIBtnEquipUpgrade)

class UIBtnSkillEvolution : public UIPromotionBtn {
  void Subscribe() override { RecountOn(AvatarInfo::OnAvatarInstUpgradeSkill, AvatarInfo::OnAvatarInstEvolutionSkill); }
  int Count() override { return GetSkillEvolutionNums(); }
};
COMPONENT(UIBtnSkillEvolution)

class UIBtnSkillUpgrade : public UIPromotionBtn {
  void Subscribe() override {
    // Count relies on GetCanAddSkill, so added and changed skills must trigger a recount too.
    RecountOn(AvatarInfo::OnAvatarInstUpgradeSkill, AvatarInfo::OnAvatarInstEvolutionSkill,
              AvatarInfo::OnAvatarInstAddSkill, AvatarInfo::OnAvatarInstChangeSkill);
  }
  int Count() override { return GetCanAddSkill(); }
};
COMPONENT(UIBtnSkillUpgrade)
