#include "platform/ui/touch/WaitsUntilSeen.h"

#include "platform/ui/Stage.h"
#include "platform/ui/touch/Terms.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(WaitsUntilSeen)
COMPONENT(TapHint)

// Returns the WaitsUntilSeen on the object or on its nearest ancestor that has one, or null. Like GetAbove, but much
// faster, because every button asks in each frame.
const WaitsUntilSeen* WaitsUntilSeen::FindAround(const SceneObject& object) {
  if (s_all.empty()) return nullptr;
  for (const SceneObject* each = &object; each; each = each->Parent()) {
    for (const WaitsUntilSeen* waiting : s_all) {
      if (&waiting->Object() == each && !waiting->IsDying()) return waiting;
    }
  }
  return nullptr;
}

bool WaitsUntilSeen::Holds(const SceneObject& object) {
  const WaitsUntilSeen* waiting = FindAround(object);
  if (!waiting) return false;
  const Terms* terms = object.Get<Terms>();
  return !waiting->m_allows_harmless_taps || (terms && !terms->IsUrgent);
}

// Called in each frame. The panel ignores taps until the player has seen it; then this component removes itself:
//
// - A panel that the player has asked for (IsAskedFor) has to be visible for TimeToSeeMessage.
// - Any other panel has to be visible for a second, and the player has to make a pause (TimeInSight::IsEnough).
//
// If the player makes no pause for a long time, the panel accepts taps on harmless buttons. See m_allows_harmless_taps.
void WaitsUntilSeen::Step(float) {
  constexpr float TimeToSeeMessage = 0.35f;  // seconds
  m_sight.Step();
  const bool is_covered = IsCovered && IsCovered(Object());
  const bool is_hidden = is_covered || (IsBehindCurtain && IsBehindCurtain());
  if (is_hidden) m_sight.Hide();          // the time in sight starts again from 0
  if (is_covered) m_sight.ForgetPause();  // the player has used the pause to look at the panel on top
  if (IsAskedFor && m_sight.IsLongerThan(TimeToSeeMessage)) return Destroy();
  if (m_sight.IsEnough()) {
    EarlyTaps::SetSeen(Object(), m_sight);
    return Destroy();
  }
  if (!m_allows_harmless_taps) m_allows_harmless_taps = HasWaitedTooLong();
}

// Whether to accept taps although the player has not paused to look at the panel. The wait is shorter if the panel has
// no button: then there is nothing to decide, and players tap quickly through stories.
bool WaitsUntilSeen::HasWaitedTooLong() const {
  constexpr float PatienceWithoutButton = 2;  // seconds
  if (!m_sight.IsLongerThan(PatienceWithoutButton)) return false;
  return m_sight.IsLongerThan(EarlyTaps::Patience) || !Object().GetBelow<Button>();
}

void TapHint::AddToStage(Stage& stage) {
  if (WaitsUntilSeen::Holds(Object())) stage.Look.Multiply.a = 0;
}
