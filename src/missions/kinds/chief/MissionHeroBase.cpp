#include "missions/kinds/chief/MissionHeroBase.h"

#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "model/base/CommonManager.h"
#include "ui/avatars/heroes/UIHero.h"
#include "ui/common/UIPromotionBtn.h"

void MissionHeroBase::Created() {
  GuidedMission::Created();
  Listen(UIHero::OnUIHeroOpened,
         [this](UIHero& screen, bool opened) { opened ? OnUIHeroOpened(screen) : FinishIfWaiting(); });
}

void MissionHeroBase::CheckMissionCanAction() {
  if (!IsOpen() || !Chief()) return;
  CanAction = CanImprove(*Chief());
  GuidedMission::CheckMissionCanAction();
}

// Guides the player to the chief's screen. If this screen is open already, points at the next button in it.
void MissionHeroBase::UpdateIndicator() {
  if (!IsOpen() || !Common::CheckCurrentMyTribe()) return;
  GuidedMission::UpdateIndicator();
  UIHero* screen = UIManager::Find<UIHero>();
  if (!screen) return TryPointBuildingOperation(CommonManager::HomeProtoID);
  m_cur_step = MStep::WaitUIMain;
  OnUIHeroOpened(*screen);
}

// Points the guide hand at the tab that the mission needs. If this tab is already open, points at an item in it.
void MissionHeroBase::OnUIHeroOpened(UIHero& screen) {
  if (!IsGuiding() || TabWord().empty()) return;
  m_cur_step = MStep::PointWarrior;
  const UIPromotionBtn* tab = screen.MyBtnList().Find(
      [this](const UIPromotionBtn& each) { return each.MyData()->PrefabName.find(TabWord()) != std::string::npos; });
  if (!tab) return;
  if (!tab->IsSelected) return PointAt(tab->UIBtnBG, 0.3f, {-50, 0, 0});
  if (tab->MyContent()) PointInPane(*tab->MyContent());
}

void MissionHeroBase::OnPaneChanged(Component& pane) {
  if (m_cur_step == MStep::PointWarrior) PointInPane(pane.Object());
}

void MissionHeroBase::PointAtItem(bool is_selected, const Ref<Button>& item, const Ref<Button>& action,
                                  const Vec3& item_offset, const Vec3& action_offset) {
  if (!action) return;  // the player has opened another tab, which does not have this button
  if (!is_selected) return PointAt(item, 0.3f, item_offset);
  m_cur_step = MStep::PointButton;
  PointAt(action, 0.3f, action_offset);
}

void MissionHeroBase::DoFinishMission() {
  m_wait_to_finish = WaitsForScreen() && MyData()->IsNewbieAce() && UIManager::Find<UIHero>();
  if (!m_wait_to_finish) GuidedMission::DoFinishMission();
}
