#include "missions/guide/Holds.h"

#include "battle/BattleManager.h"
#include "platform/scene/Engine.h"
#include "platform/ui/widgets/Panel.h"

COMPONENT(TapListener)

void TapListener::Pressed(bool pressed) { m_release_time = pressed ? -1 : Engine::Time(); }

// A button that hides itself when it is tapped disables this component before Clicked is called. It was tapped if it is
// disabled in the moment of its release.
void TapListener::Disabled() {
  const bool was_tapped = m_release_time == Engine::Time();
  m_release_time = -1;
  if (was_tapped) OnTap();
}

// Shared by all holds of one battle. Ends the pause when the last of them lets go.
struct BattleHold::Pause {
  Ref<BattleManager> Battle;
  ~Pause() {
    if (Battle && !Battle->IsDying()) Battle->RevertBattleStatus();
  }
};

// Joins the pause of another hold, or pauses a battle that is running.
void BattleHold::Begin() {
  static std::weak_ptr<Pause> shared;
  BattleManager* battle = BattleManager::Instance.Get();
  if (!battle) return;
  m_pause = shared.lock();
  if (!battle->IsFighting()) return;  // already paused, by another hold or by the player
  if (!m_pause) shared = m_pause = std::make_shared<Pause>();
  m_pause->Battle = battle;
  battle->ChangeBattleStatus(BattleStage::Pause);
}

void Lift::Begin(SceneObject& object, int depth) {
  End();
  m_panel = object.Get<Panel>();
  m_org_depth = m_panel ? std::optional(m_panel->Depth()) : std::nullopt;
  if (!m_panel) m_panel = object.Add<Panel>();
  m_panel->SetDepth(depth);
}

void Lift::End() {
  const Ref<Panel> panel = std::exchange(m_panel, {});
  if (!panel) return;
  if (m_org_depth) {
    panel->SetDepth(*m_org_depth);
  } else {
    panel->Destroy();
  }
}
