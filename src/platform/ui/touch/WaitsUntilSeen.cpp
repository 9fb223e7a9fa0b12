#include "platform/ui/touch/WaitsUntilSeen.h"

#include "platform/ui/Stage.h"
#include "platform/ui/touch/Terms.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(WaitsUntilSeen)
COMPONENT(TapHint)

// Returns the nearest WaitsUntilSeen on the object or its ancestors, or null.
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

// Removes this component when the player has had the time to see the panel. From then on, the panel accepts taps.
void WaitsUntilSeen::Step(float) {
  constexpr float TimeToSeeRequestedPanel = 0.35f;  // seconds
  m_time_in_sight.Step();
  const bool is_covered = IsCovered && IsCovered(Object());
  const bool is_hidden = is_covered || (IsBehindCurtain && IsBehindCurtain());
  if (is_hidden) m_time_in_sight.Hide();  // resets the time for which the panel has been visible
  // A player who stops tapping now is looking at the panel in front, not at this panel.
  if (is_covered) m_time_in_sight.ForgetPause();
  const bool has_seen_requested_panel = IsAskedFor && m_time_in_sight.IsLongerThan(TimeToSeeRequestedPanel);
  if (has_seen_requested_panel) return Destroy();
  const bool has_seen_panel = m_time_in_sight.IsEnough();
  if (has_seen_panel) {
    EarlyTaps::SetSeen(Object(), m_time_in_sight);  // otherwise, it could ignore taps on a button for even longer
    return Destroy();
  }
  // A tap is harmless if it hits no button with Terms.
  if (!m_allows_harmless_taps) m_allows_harmless_taps = HasWaitedTooLong();
}

// Whether the panel has ignored all taps for too long. If it has no button, the limit is lower, because there is
// nothing to decide.
bool WaitsUntilSeen::HasWaitedTooLong() const {
  constexpr float PatienceWithoutButton = 2;  // seconds
  if (!m_time_in_sight.IsLongerThan(PatienceWithoutButton)) return false;
  return m_time_in_sight.IsLongerThan(EarlyTaps::Patience) || !Object().GetBelow<Button>();
}

void TapHint::AddToStage(Stage& stage) {
  if (WaitsUntilSeen::Holds(Object())) stage.Look.Multiply.a = 0;
}
