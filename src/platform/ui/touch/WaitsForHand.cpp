#include "platform/ui/touch/WaitsForHand.h"

#include <algorithm>

#include "platform/ui/Stage.h"
#include "platform/ui/widgets/Button.h"

COMPONENT(WaitsForHand)
COMPONENT(Invitation)

bool WaitsForHand::Holds(const SceneObject& object) {
  const WaitsForHand* waiting = object.GetAbove<WaitsForHand>();
  return waiting && waiting->Holds();
}

bool WaitsForHand::Holds() const { return !m_is_over && (By != Cause::Touch || Touches::IsNear(m_place)); }

void WaitsForHand::Step(float) {
  constexpr float FadeIn = 0.2f, PatienceToRead = 2, TimeToSee = 0.35f, PatienceToSee = 1.2f;
  if (m_is_over) {
    m_alpha += Engine::RealFrameTime() / FadeIn;
    if (m_alpha >= 1) Destroy();
    return;
  }
  if (IsCovered && IsCovered(Object())) m_rest.BeginAnew();
  if (By != Cause::Nobody) {
    m_is_over = m_rest.IsLongEnough(PatienceToSee, TimeToSee);  // a quick hand does mean its third or fourth tap
    return;
  }
  // Without a button there is nothing to decide, and whoever taps through a story does so at once.
  m_is_over = m_rest.IsLongEnough(Object().GetBelow<Button>() ? HandRest::Patience : PatienceToRead);
}

void WaitsForHand::TakeStage(Stage& stage) {
  if (By == Cause::Nobody) stage.AlphaOfButtons *= std::min(m_alpha, 1.0f);
}

void Invitation::TakeStage(Stage& stage) { stage.Look.Multiply.a *= stage.AlphaOfButtons; }
