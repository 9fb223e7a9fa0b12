#include "platform/scene/DefaultLook.h"

#include <algorithm>

#include "platform/scene/Component.h"

// Whether a button calls this operation without naming it in its template: OnClickBuy for UIBtnBuy. Removes "OnClick"
// from the operation, and compares the rest with the name of the button.
bool IsNamedAfter(std::string_view operation, std::string_view button) {
  button = button.substr(0, button.find('('));  // without "(Clone)"
  for (std::string_view prefix : {"On", "Click"}) {
    if (!operation.starts_with(prefix)) return false;
    operation.remove_prefix(prefix.size());
  }
  // The operation may leave out any of these prefixes of the button's name.
  for (std::string_view prefix : {"UI", "Btn", "Msg"}) {
    if (operation == button) return true;
    if (button.starts_with(prefix)) button.remove_prefix(prefix.size());
  }
  return operation == button || (operation.empty() && button == "Click");  // "OnClick" is for UIBtnClick
}

// Arranges the parts like words in a centred text: as many side by side as fit into the width, then the next line.
Rect SetInLines(const DefaultParts& parts, float width) {
  constexpr float Gap = 16;
  float widest_line = 0, top = 0;
  // Each round sets one line: the parts from `first` up to, but not including, `next`.
  for (std::size_t first = 0, next = 0; first < parts.size(); first = next) {
    Vec2 line_size = {-Gap, 0};
    const auto has_room = [&](const Rect& area) {
      const bool needs_own_line = area.width >= WidthOfRows || parts[first].Area.width >= WidthOfRows;
      return next == first || (!needs_own_line && line_size.x + Gap + area.width <= width);
    };
    for (; next < parts.size() && has_room(parts[next].Area); ++next) {
      line_size = {line_size.x + Gap + parts[next].Area.width, std::max(line_size.y, parts[next].Area.height)};
    }
    float x = -line_size.x / 2;
    for (std::size_t i = first; i < next; ++i) {
      const Rect& area = parts[i].Area;
      parts[i].Object->Position = {x - area.x, top - (line_size.y + area.height) / 2 - area.y, 0};
      x += area.width + Gap;
    }
    widest_line = std::max(widest_line, line_size.x);
    top -= line_size.y + Gap;
  }
  // The first line begins at y = 0, and the others are below it. Moves all parts up, so that their middle is at 0.
  const float height = std::max(-top - Gap, 0.0f);
  for (const DefaultPart& each : parts) each.Object->Position.y += height / 2;
  return {-widest_line / 2, -height / 2, widest_line, height};
}
