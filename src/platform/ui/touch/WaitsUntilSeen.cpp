#include "platform/ui/touch/WaitsUntilSeen.h"

#include "platform/ui/Stage.h"
#include "platform/ui/touch/Terms.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(WaitsUntilSeen)
COMPONENT(TapHint)

// Returns the WaitsUntilSeen on the object or on its nearest ancestor that has one, or null. GetAbove would find it,
// too, but this function is much faster. That matters because it is called for every button in each frame.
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

// Called in each frame. Removes this component when the player has had the time to see the panel, so that the panel
// accepts taps from then on:
//
// - If the player has opened the panel with a tap (IsAskedFor), it has to be visible for TimeToSeeMessage.
// - If it has opened by itself, it has to be visible for a second, and the player has to stop tapping for a moment. See
//   TimeInSight::IsEnough.
//
// If the player keeps tapping and never pauses, the panel accepts taps on harmless buttons after a few seconds. See
// m_allows_harmless_taps.
void WaitsUntilSeen::Step(float) {
  constexpr float TimeToSeeMessage = 0.35f;  // seconds
  m_sight.Step();
  const bool is_covered = IsCovered && IsCovered(Object());
  const bool is_hidden = is_covered || (IsBehindCurtain && IsBehindCurtain());
  if (is_hidden) m_sight.Hide();  // the time for which the panel was visible starts again from 0
  // When the player stops tapping for a moment, he is assumed to look at this panel. But if another panel covers this
  // one at that time, he cannot see this one. So that moment does not count.
  if (is_covered) m_sight.ForgetPause();
  const bool has_seen_requested_panel = IsAskedFor && m_sight.IsLongerThan(TimeToSeeMessage);
  if (has_seen_requested_panel) return Destroy();  // the panel accepts taps from now on
  if (m_sight.IsEnough()) {
    // If a button of this panel lies where the player tapped last, EarlyTaps may ignore taps on it for even longer. So
    // this tells EarlyTaps that the player has seen the button for as long as the panel.
    EarlyTaps::SetSeen(Object(), m_sight);
    return Destroy();
  }
  if (!m_allows_harmless_taps) m_allows_harmless_taps = HasWaitedTooLong();
}

// Whether the panel has ignored all taps for too long, because the player keeps tapping and does not stop to look at
// it. From then on, it accepts harmless taps: those on anything but buttons that spend, give away, start or end
// something. The limit is lower if the panel has no button: then there is nothing to decide, and players tap quickly
// through stories.
bool WaitsUntilSeen::HasWaitedTooLong() const {
  constexpr float PatienceWithoutButton = 2;  // seconds
  if (!m_sight.IsLongerThan(PatienceWithoutButton)) return false;
  return m_sight.IsLongerThan(EarlyTaps::Patience) || !Object().GetBelow<Button>();
}

void TapHint::AddToStage(Stage& stage) {
  if (WaitsUntilSeen::Holds(Object())) stage.Look.Multiply.a = 0;
}
