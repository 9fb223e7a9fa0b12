#include "platform/scene/DefaultLook.h"

#include <algorithm>

#include "platform/scene/Component.h"

bool IsNamedAfter(std::string_view operation, std::string_view button) {
  button = button.substr(0, button.find('('));
  for (std::string_view prefix : {"On", "Click"}) {
    if (!operation.starts_with(prefix)) return false;
    operation.remove_prefix(prefix.size());
  }
  for (std::string_view prefix : {"UI", "Btn", "Msg"}) {
    if (operation == button) return true;
    if (button.starts_with(prefix)) button.remove_prefix(prefix.size());
  }
  return operation == button || (operation.empty() && button == "Click");
}

Rect SetInLines(const DefaultParts& parts, float width) {
  constexpr float Gap = 16;
  float highest_width = 0, y = 0;
  for (std::size_t first = 0, next = 0; first < parts.size(); first = next) {
    Vec2 line = {-Gap, 0};
    const auto has_room = [&](const Rect& area) {
      const bool is_alone = area.width >= WidthOfRows || parts[first].Area.width >= WidthOfRows;
      return next == first || (!is_alone && line.x + Gap + area.width <= width);
    };
    for (; next < parts.size() && has_room(parts[next].Area); ++next) {
      line = {line.x + Gap + parts[next].Area.width, std::max(line.y, parts[next].Area.height)};
    }
    float x = -line.x / 2;
    for (std::size_t i = first; i < next; ++i) {
      const Rect& area = parts[i].Area;
      parts[i].Object->Position = {x - area.x, y - (line.y + area.height) / 2 - area.y, 0};
      x += area.width + Gap;
    }
    highest_width = std::max(highest_width, line.x);
    y -= line.y + Gap;
  }
  const float height = std::max(-y - Gap, 0.0f);
  for (const DefaultPart& each : parts) each.Object->Position.y += height / 2;
  return {-highest_width / 2, -height / 2, highest_width, height};
}
