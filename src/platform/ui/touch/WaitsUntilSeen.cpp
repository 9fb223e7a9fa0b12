#include "platform/ui/touch/WaitsUntilSeen.h"

#include "platform/ui/Stage.h"
#include "platform/ui/touch/Terms.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(WaitsUntilSeen)
COMPONENT(TapHint)

bool WaitsUntilSeen::Holds(const SceneObject& object) {
  const WaitsUntilSeen* waiting = object.GetAbove<WaitsUntilSeen>();
  const Terms* terms = object.Get<Terms>();
  return waiting && (!waiting->m_is_over || (terms && !terms->IsUrgent));
}

void WaitsUntilSeen::Step(float) {
  constexpr float PatienceToRead = 2, TimeToSee = 0.35f;
  m_rest.Step();
  if (IsBehindCurtain && IsBehindCurtain()) m_rest.LookAnew();
  if (IsCovered && IsCovered(Object())) m_rest.BeginAnew();
  if (IsAskedFor && m_rest.IsOver(TimeToSee)) return Destroy();
  if (!IsAskedFor && m_rest.IsLongEnough(Length)) {
    Touches::TakeAsRead(Object());
    return Destroy();
  }
  // Without a button there is nothing to decide, and whoever taps through a story does so at once.
  m_is_over |= m_rest.IsOver(Object().GetBelow<Button>() ? HandRest::Patience : PatienceToRead);
}

void WaitsUntilSeen::AddToStage(Stage& stage) {
  stage.HoldsButtons |= !m_is_over;
  stage.HoldsTerms = true;
  if (stage.HoldsButtons && Get<Button>()) stage.Darken();  // which may have been asked before this
}

void TapHint::AddToStage(Stage& stage) {
  if (stage.HoldsButtons) stage.Look.Multiply.a = 0;
}
