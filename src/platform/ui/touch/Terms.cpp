#include "platform/ui/touch/Terms.h"

#include "platform/ui/Stage.h"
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

void Terms::TakeStage(Stage& stage) {
  if (stage.HidesTerms && !IsUrgent) stage.Look.Multiply.a = 0;
}

std::string Terms::Read() const { return AllShownOn(At ? *At : Object()); }
