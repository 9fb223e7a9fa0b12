#include "missions/guide/Holds.h"

#include "battle/BattleManager.h"
#include "platform/scene/Engine.h"
#include "platform/ui/widgets/Panel.h"

COMPONENT(TapEar)

void TapEar::Pressed(bool pressed) { m_let_go_time = pressed ? -1 : Engine::Time(); }

// A button that hides itself when it is tapped leaves no click for those who come after it.
void TapEar::Disabled() {
  if (std::exchange(m_let_go_time, -1) == Engine::Time()) OnTap();
}

struct BattleHold::Pause {
  Ref<BattleManager> Battle;
  ~Pause() {
    if (Battle && !Battle->IsDying()) Battle->RevertBattleStatus();
  }
};

void BattleHold::Begin() {
  static std::weak_ptr<Pause> shared;
  BattleManager* battle = BattleManager::Instance.Get();
  if (!battle) return;
  m_pause = shared.lock();
  if (!battle->IsFighting()) return;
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
