#include "missions/guide/Holds.h"

#include "battle/BattleManager.h"
#include "platform/scene/Engine.h"
#include "platform/ui/widgets/Panel.h"

COMPONENT(TapListener)

void TapListener::Pressed(bool pressed) { m_release_time = pressed ? -1 : Engine::Time(); }

// If a tap hides the button, Clicked is not called, so this function raises OnTap.
void TapListener::Disabled() {
  const bool was_tapped = m_release_time == Engine::Time();
  m_release_time = -1;
  if (was_tapped) OnTap();
}

// A pause that all BattleHold objects share. The battle continues when the last of them releases the pause.
struct BattleHold::Pause {
  Ref<BattleManager> Battle;
  ~Pause() {
    if (Battle && !Battle->IsDying()) Battle->RevertBattleStatus();
  }
};

// Pauses the battle, or shares the pause if another BattleHold has paused it.
void BattleHold::Begin() {
  static std::weak_ptr<Pause> common_pause;  // the pause that all BattleHold objects share; null when none needs it
  BattleManager* battle = BattleManager::Instance.Get();
  if (!battle) return;
  m_pause = common_pause.lock();
  if (!battle->IsFighting()) return;  // the battle is already paused, has not begun or is over
  if (!m_pause) {
    m_pause = std::make_shared<Pause>();
    common_pause = m_pause;
  }
  m_pause->Battle = battle;
  // Needed even if m_pause existed before, because the menu UIBattlePause ends every pause when it closes.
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
