/*
 * When created, adds a growing tween unless one exists, then the frame; an empty title skips
 * Texts.
 */
#include "platform/ui/widgets/PanelFrame.h"

#include "platform/base/Texts.h"
#include "platform/ui/motion/Tween.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(PanelFrame)

void PanelFrame::Created() {
  if (!Get<Tween>()) Look::GrowIn(Object());
  Look::AddFrame(Object(), {Width, Height}, Title.empty() ? std::string() : Texts::Get(Title));
}
