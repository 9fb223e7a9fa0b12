#include "missions/kinds/GuidedMission.h"
#include "ui/battle/prepare/UIBattleFormation.h"
#include "ui/home/hud/UITribeInfo.h"

// Guides the player to the panel in which he chooses the warriors for his formation.
class MissionFormation : public GuidedMission {
  void Created() override {
    GuidedMission::Created();
    Listen(UIBattleFormation::OnUIBattleFormationOpened, [this](UIBattleFormation& panel, bool opened) {
      if (!opened) return FinishIfWaiting();
      if (IsGuiding() && IsOpen()) m_battle_formation = panel;
    });
  }

  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    const UITribeInfo* display = UITribeInfo::Instance.Get();
    if (!display) return;
    if (!display->UIBtnBattleFormation) return TryPointToPromotionBtn(PromotionType::Growth, "PrefabUIBattleGroup");
    m_cur_step = MStep::PointButton;
    PointAt(display->UIBtnBattleFormation, 0.1f);
  }

  void DoFinishMission() override {
    m_wait_to_finish = m_battle_formation && MyData()->IsNewbieAce();
    if (!m_wait_to_finish) GuidedMission::DoFinishMission();
  }

  Ref<UIBattleFormation> m_battle_formation;
};

COMPONENT(MissionFormation)
