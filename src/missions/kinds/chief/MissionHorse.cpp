/*
 * Leads the player to a certain horse in the chief's screen and counts progress when it is given.
 * Pane events reach PointInPane through OnPaneChanged; it stores the pane in m_stable, which the
 * listener for new horses uses later. Reached covers a horse that the chief has already.
 */
#include "data/rows/EquipRows.h"
#include "missions/kinds/chief/MissionHeroBase.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/avatars/heroes/UIHeroHorseBase.h"
#include "ui/avatars/heroes/UIHeroHorseItem.h"

// Goal: give the chief a certain horse (TargetID).
class MissionHorse : public MissionHeroBase {
  void Created() override {
    MissionHeroBase::Created();
    Listen(UIHeroHorseBase::OnUIHeroHorseBaseOpened, [this](UIHeroHorseBase& pane) { OnPaneChanged(pane); });
    Listen(UIHeroHorseBase::OnUIHeroHorseBaseChanged, [this](UIHeroHorseBase& pane) { OnPaneChanged(pane); });
    // After a purchase the step is still PointButton, in which OnPaneChanged does nothing. This
    // direct call moves the hand on from the buy button to the button that gives the horse.
    Listen(TribeInst::OnTribeInstAddHorse, [this] {
      if (m_cur_step == MStep::PointButton && m_stable) PointInPane(m_stable->Object());
    });
    Listen(AvatarInfo::OnAvatarInstChangeHorse, [this](AvatarInst& rider) {
      const TribeInst* tribe = rider.MyTribeInst();
      const bool is_ours = tribe && (tribe->ID == MyInst->TribeInstID || tribe->ParentID == MyInst->TribeInstID);
      if (is_ours && IsTarget(rider.HorseInstID)) DoMissionAction(1);
    });
  }

  void Create(MissionInst& inst) override {
    MissionHeroBase::Create(inst);
    UpdateIconByProduct(TargetID());
  }

  int Reached() const override {
    const AvatarInst* chief = MyTribe->MasterAvatarInst();
    // Without the test TargetID() > 0, target 0 would equal a HorseInstID of 0, and a chief
    // without a horse would count.
    return TargetID() > 0 && chief && chief->HorseInstID == TargetID() ? 1 : 0;
  }

  std::string_view TabWord() const override { return "Horse"; }
  bool WaitsForScreen() const override { return false; }
  bool CanImprove(const AvatarInst&) const override { return false; }

  // Points at the horse that the mission is about, or at the button that buys it or gives it to the chief.
  void PointInPane(SceneObject& content) override {
    m_stable = content.Get<UIHeroHorseBase>();
    if (!m_stable || !m_stable->CurInfo) return;
    const UIHeroHorseItem& details = *m_stable->CurInfo;  // the selected horse
    const UIHeroHorseItem* horse =
        m_stable->MyItemList().Find([this](const UIHeroHorseItem& each) { return IsTarget(each.MyData->ID); });
    if (!horse) return;
    // Both buttons act on the selected horse, so PointAtItem points at them only if the wanted
    // horse is selected.
    PointAtItem(horse->IsSelected, horse->UIBtnIcon, horse->IsBought() ? details.UIBtnChange : details.UIBtnBuy);
  }

  Ref<UIHeroHorseBase> m_stable;  // the pane with the horses
};
COMPONENT(MissionHorse)
