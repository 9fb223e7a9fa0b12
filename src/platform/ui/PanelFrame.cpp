/*
 * Adds a frame of the configured size on creation, and an opening motion unless the object already
 * has a tween.
 */
#include "platform/ui/PanelFrame.h"

#include "platform/base/Texts.h"
#include "platform/ui/Look.h"
#include "platform/ui/Tween.h"

COMPONENT(PanelFrame)

void PanelFrame::Created() {
  if (!Get<Tween>()) Look::GrowIn(Object());
  Look::AddFrame(Object(), {Width, Height}, Title.empty() ? std::string() : Texts::Get(Title));
}
