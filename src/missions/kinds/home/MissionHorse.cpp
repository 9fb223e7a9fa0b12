/*
 * Leads the player through the hero screen to a certain horse and counts progress when a rider of
 * the tribe changes to it. The guidance is a chain of steps in m_cur_step: WaitUIMain until the
 * hero screen opens, PointWarrior while the tab and the horse are chosen, PointButton at the end.
 * Each UI event moves the hand on only if the step fits, so the steps must be set in this order.
 */
#include "app/panels/UIManager.h"
#include "data/rows/EquipRows.h"
#include "missions/kinds/GuidedMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "ui/avatars/heroes/UIHero.h"
#include "ui/avatars/heroes/UIHeroHorseBase.h"
#include "ui/avatars/heroes/UIHeroHorseItem.h"
#include "ui/common/UIPromotionBtn.h"

// Mount the target, a horse.
class MissionHorse : public GuidedMission {
 public:
  void Create(MissionInst& inst) override {
    GuidedMission::Create(inst);
    // A horse that the tribe already owns counts at once, mounted or not. Without a target ID,
    // nothing is counted here.
    if (TargetID() > 0 && MyTribe->ExistsHorse(TargetID())) DoMissionAction(1);
    UpdateIconByProduct(TargetID());
  }

  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    const UIHero* screen = UIManager::Find<UIHero>();
    screen ? PointAtTab(*screen) : TryPointBuildingOperation(CommonManager::HomeProtoID);
  }

 private:
  void Created() override {
    GuidedMission::Created();
    Listen(UIHero::OnUIHeroOpened, [this](UIHero& screen, bool opened) {
      if (opened && m_cur_step == MStep::WaitUIMain) PointAtTab(screen);
    });
    Listen(UIHeroHorseBase::OnUIHeroHorseBaseOpened, &MissionHorse::PointAtHorse);
    Listen(UIHeroHorseBase::OnUIHeroHorseBaseChanged, &MissionHorse::PointAtHorse);
    Listen(AvatarInfo::OnAvatarInstChangeHorse, [this](AvatarInst& rider) {
      const TribeInst* tribe = rider.MyTribeInst();
      // With mission tribe 7, riders of tribe 7 and of tribes whose ParentID is 7 count.
      const bool is_ours = tribe && (tribe->ID == MyInst->TribeInstID || tribe->ParentID == MyInst->TribeInstID);
      if (is_ours && IsTarget(rider.HorseInstID)) DoMissionAction(1);
    });
  }

  bool OnBuildingPopOpened(UIBuildingPopMenu& menu) override {
    if (!GuidedMission::OnBuildingPopOpened(menu)) return false;
    m_cur_step = MStep::WaitUIMain;
    return true;
  }

  void PointAtTab(const UIHero& screen) {
    m_cur_step = MStep::PointWarrior;
    const UIPromotionBtn* tab = screen.MyBtnList().Find([](const UIPromotionBtn& each) {
      return each.MyData() && each.MyData()->PrefabName.find("Horse") != std::string::npos;
    });
    if (!tab) return;
    // The step stays PointWarrior, so that PointAtHorse can take over when the horse panel reports
    // that it has opened.
    if (!tab->IsSelected) return PointAt(tab->UIBtnBG, 0.3f, {-50, 0, 0});
    if (auto* stable = tab->MyContent() ? tab->MyContent()->Get<UIHeroHorseBase>() : nullptr) PointAtHorse(*stable);
  }

  void PointAtHorse(UIHeroHorseBase& stable) {
    if (m_cur_step != MStep::PointWarrior || !stable.CurInfo || !stable.CurInfo->UIBtnBuy) return;
    const UIHeroHorseItem* horse =
        stable.MyItemList().Find([this](const UIHeroHorseItem& each) { return IsTarget(each.MyData->ID); });
    if (!horse) return;
    // Selecting the horse should bring this method back through the change event, so PointButton
    // must not be set yet.
    if (!horse->IsSelected) return PointAt(horse->UIBtnIcon, 0.3f, {-50, -50, 0});
    m_cur_step = MStep::PointButton;
    PointAt(stable.CurInfo->UIBtnBuy, 0.3f, {-50, -20, 0});
  }
};

COMPONENT(MissionHorse)
