#include "platform/ui/PanelFrame.h"

#include "platform/base/Texts.h"
#include "platform/ui/Look.h"

COMPONENT(PanelFrame)

void PanelFrame::Created() {
  Look::AddFrame(Object(), {Width, Height}, Title.empty() ? std::string() : Texts::Get(Title));
}
