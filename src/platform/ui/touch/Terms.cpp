#include "platform/ui/touch/Terms.h"

#include <utility>

#include "platform/scene/Engine.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/Sprite.h"

COMPONENT(Terms)

namespace {

// The words there, and the names of the pictures.
std::string AllShownOn(const SceneObject& object) {
  if (!object.IsShownSelf()) return "";
  const Label* label = object.Get<Label>();
  const Sprite* sprite = object.Get<Sprite>();
  std::string all = (label ? label->Letters() : sprite ? sprite->SpriteName() : "") + "\n";
  for (const SceneObject* each : object.Children()) all += AllShownOn(*each);
  return all;
}

}  // namespace

void Terms::Enabled() {
  m_seen = {};
  m_is_read = false;
}

void Terms::Step(float) {
  constexpr float Idle = 10;  // for so long, a hand is not about to go on with something
  if (!NeedsSecondTap) return Enabled();
  m_seen.Step();
  const float wait = Touches::Rest() < Idle ? Touches::TimeToRead : HandRest::AfterPlay.Seen;
  m_is_read |= m_seen.IsOver(wait) && Touches::Rest() >= wait;
}

void Terms::AddToStage(Stage& stage) {
  if (stage.IsForTouches()) return;
  const long frame = Engine::FrameNumber(), before = std::exchange(m_drawn, frame);
  const bool is_unread = Touches::IsUnread(*this, before < frame - 1);
  if (is_unread || WaitsForRest() || (stage.HoldsTerms && !IsUrgent)) stage.Darken();
}

std::string Terms::Read() const { return AllShownOn(At ? *At : Object()); }
