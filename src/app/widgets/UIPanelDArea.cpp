#include "app/widgets/UIPanelDArea.h"

#include <algorithm>
#include <cmath>

#include "platform/draw/Screen.h"
#include "platform/ui/widgets/Panel.h"

COMPONENT(UIPanelDArea)

void UIPanelDArea::Start() {
  After(0.8f, &UIPanelDArea::Fit);  // when the opening animation of the panel has ended
}

// Makes the panel as high as the screen minus TitleHeight. The panel's upper edge stays where it is.
void UIPanelDArea::Fit() {
  constexpr float SmallestWidth = 20;
  Panel* panel = Get<Panel>();
  if (!panel) return;
  const Rect view = panel->View();
  const float height = std::ceil(Screen::Units().y) - static_cast<float>(TitleHeight);
  panel->ClipCenter = {view.x + view.width / 2, panel->ClipCenter.y - (height - panel->ClipSize.y) / 2};
  panel->ClipSize = {std::max(view.width, SmallestWidth), height};
}
