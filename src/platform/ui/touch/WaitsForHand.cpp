/*
 * Decides whether touches on a new panel come too early, and fades in its buttons. Step advances
 * both, Holds answers from the result, and TakeStage applies it to the drawing.
 */
#include "platform/ui/touch/WaitsForHand.h"

#include <algorithm>

#include "platform/ui/Stage.h"
#include "platform/ui/touch/Terms.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(WaitsForHand)
COMPONENT(Invitation)

bool WaitsForHand::Holds(const SceneObject& object) {
  const WaitsForHand* waiting = object.GetAbove<WaitsForHand>();
  if (!waiting || waiting->m_has_rested) return false;
  const Terms* terms = object.Get<Terms>();
  // Once patience has run out, only objects with Terms that are not urgent are still held.
  return !waiting->m_is_over || (terms && !terms->IsUrgent);
}

void WaitsForHand::Step(float) {
  constexpr float FadeIn = 0.2f, PatienceToRead = 2, TimeToSee = 0.35f;
  if (m_is_over) m_alpha += Engine::RealFrameTime() / FadeIn;
  if (m_has_rested) {
    // Removed before the fade has ended, the component would no longer dim the buttons, and they
    // would jump to full strength.
    if (m_alpha >= 1) Destroy();
    return;
  }
  if (IsCovered && IsCovered(Object())) m_rest.BeginAnew();
  m_rest.Step();
  m_has_rested = IsAskedFor ? m_rest.IsOver(TimeToSee) : m_rest.IsLongEnough(HandRest::AfterPlay);
  // Without a button there is nothing to decide, and whoever taps through a story does so at once.
  m_is_over |= m_has_rested || m_rest.IsOver(Object().GetBelow<Button>() ? HandRest::Patience : PatienceToRead);
}

void WaitsForHand::TakeStage(Stage& stage) {
  stage.AlphaOfButtons *= std::min(m_alpha, 1.0f);
  stage.HidesTerms |= !m_has_rested;
}

void Invitation::TakeStage(Stage& stage) { stage.Look.Multiply.a *= stage.AlphaOfButtons; }
