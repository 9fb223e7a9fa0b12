#include "platform/ui/touch/WaitsUntilSeen.h"

#include "platform/ui/Stage.h"
#include "platform/ui/touch/Terms.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(WaitsUntilSeen)
COMPONENT(TapHint)

bool WaitsUntilSeen::Holds(const SceneObject& object) {
  const WaitsUntilSeen* waiting = s_count > 0 ? object.GetAbove<WaitsUntilSeen>() : nullptr;
  if (!waiting) return false;
  const Terms* terms = object.Get<Terms>();
  return !waiting->m_was_patient || (terms && !terms->IsUrgent);
}

// Measures how long the player could see the panel, and removes this component when that was long enough.
void WaitsUntilSeen::Step(float) {
  constexpr float TimeToSeeMessage = 0.35f;  // seconds
  // Seconds. Without a button there is nothing to decide, and players tap quickly through stories.
  constexpr float PatienceWithoutButton = 2;
  m_sight.Step();
  const bool is_covered = IsCovered && IsCovered(Object());
  if (is_covered || (IsBehindCurtain && IsBehindCurtain())) m_sight.Hide();
  if (is_covered) m_sight.ForgetPause();  // the player has used the pause to look at the panel on top
  if (IsAskedFor && m_sight.IsLongerThan(TimeToSeeMessage)) return Destroy();
  if (m_sight.IsEnough()) {
    EarlyTaps::SetSeen(Object(), m_sight);
    return Destroy();
  }
  m_was_patient |= m_sight.IsLongerThan(Object().GetBelow<Button>() ? EarlyTaps::Patience : PatienceWithoutButton);
}

void TapHint::AddToStage(Stage& stage) {
  if (WaitsUntilSeen::Holds(Object())) stage.Look.Multiply.a = 0;
}
