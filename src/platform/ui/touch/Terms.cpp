#include "platform/ui/touch/Terms.h"

#include "platform/ui/Stage.h"
#include "platform/ui/touch/EarlyTaps.h"
#include "platform/ui/widgets/Label.h"
#include "platform/ui/widgets/Sprite.h"

COMPONENT(Terms)

namespace {

// Returns the texts and the names of the pictures in the object's tree, one in each line.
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
  EarlyTaps::SearchSoon();
  CountAsNew();
}

// Assumes that the player has not read the button yet.
void Terms::CountAsNew() {
  m_since = Touches::Now();
  m_is_read = false;
}

void Terms::Step(float) {
  // If NeedsSecondTap is set later, the player's time to read the button begins then.
  if (!NeedsSecondTap) return CountAsNew();
  const bool has_had_time_to_read = EarlyTaps::HasPausedSince(m_since);  // the player has stopped tapping for a while
  m_is_read |= has_had_time_to_read;
}

// Draws the button dark while it ignores taps to give the player time to read.
void Terms::AddToStage(Stage& stage) {
  if (!stage.IsForTouches() && EarlyTaps::IsTooEarlyFor(*this)) stage.Darken();
}

std::string Terms::Read() const { return AllShownOn(At ? *At : Object()); }
