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

void Terms::CountAsNew() {
  m_since = Touches::Now();
  m_is_read = false;
}

void Terms::Step(float) {
  // Code may set NeedsSecondTap later, when the price changes to diamonds. Until then, the button counts as new in each
  // frame, so that m_since becomes the time of that change.
  if (!NeedsSecondTap) return CountAsNew();
  m_is_read |= EarlyTaps::HasPausedSince(m_since);
}

// Makes the button dark while it ignores taps because of its Terms.
void Terms::AddToStage(Stage& stage) {
  if (!stage.IsForTouches() && EarlyTaps::IsTooEarlyFor(*this)) stage.Darken();
}

std::string Terms::Read() const { return AllShownOn(At ? *At : Object()); }
