#include "platform/scene/DefaultLook.h"

#include <algorithm>
#include <span>

#include "platform/scene/Component.h"

namespace {

constexpr float GapBetweenParts = 16;

// Returns how many of the first parts fit into one line.
std::size_t CountPartsOfLine(std::span<const DefaultPart> parts, float available_width) {
  const auto needs_own_line = [](const DefaultPart& part) { return part.Area.width >= WidthOfRows; };
  if (needs_own_line(parts.front())) return 1;
  std::size_t count = 1;
  float used_width = parts.front().Area.width;
  for (const DefaultPart& part : parts.subspan(1)) {
    used_width = used_width + GapBetweenParts + part.Area.width;
    if (needs_own_line(part) || used_width > available_width) break;
    ++count;
  }
  return count;
}

Vec2 SizeOfLine(std::span<const DefaultPart> line) {
  Vec2 size = {-GapBetweenParts, 0};  // there is one gap less than parts
  for (const DefaultPart& part : line) {
    size.x = size.x + GapBetweenParts + part.Area.width;
    size.y = std::max(size.y, part.Area.height);
  }
  return size;
}

// Sets the parts side by side. The middle of the line is at x = 0, and its upper edge at `top`.
void SetLine(std::span<const DefaultPart> line, Vec2 size, float top) {
  float left = -size.x / 2;
  for (const DefaultPart& part : line) {
    const Rect& area = part.Area;
    part.Object->Position = {left - area.x, top - (size.y + area.height) / 2 - area.y, 0};
    left += area.width + GapBetweenParts;
  }
}

}  // namespace

// Whether the function `operation` is named after the button, like OnClickBuy after UIBtnBuy.
bool IsNamedAfter(std::string_view operation, std::string_view button) {
  constexpr std::string_view OnClick = "OnClick";
  if (!operation.starts_with(OnClick)) return false;
  const std::string_view suffix = operation.substr(OnClick.size());  // what follows "OnClick", such as "Buy"
  button = button.substr(0, button.find('('));                       // without "(Clone)"
  // The function's name can leave out the prefixes of the button's name: OnClickBuy fits UIBtnMsgBuy.
  for (std::string_view prefix : {"UI", "Btn", "Msg"}) {
    if (suffix == button) return true;
    if (button.starts_with(prefix)) button.remove_prefix(prefix.size());
  }
  // By now, `button` has no prefix. The function OnClick, without a suffix, fits the button UIBtnClick.
  const bool is_plain_click = suffix.empty() && button == "Click";
  return suffix == button || is_plain_click;
}

// Arranges objects in centred lines, like the words of a text. Returns the area that the objects cover.
Rect SetInLines(const DefaultParts& parts, float width) {
  float widest_line = 0, top = 0;
  std::span<const DefaultPart> remaining = parts;
  while (!remaining.empty()) {
    const auto line = remaining.first(CountPartsOfLine(remaining, width));
    const Vec2 size = SizeOfLine(line);
    SetLine(line, size, top);
    widest_line = std::max(widest_line, size.x);
    top -= size.y + GapBetweenParts;
    remaining = remaining.subspan(line.size());
  }
  // The first line begins at y = 0, and the others are below it. Moves all parts up, so that their middle is at 0.
  const float height = std::max(-top - GapBetweenParts, 0.0f);  // without the gap below the last line
  for (const DefaultPart& each : parts) each.Object->Position.y += height / 2;
  return {-widest_line / 2, -height / 2, widest_line, height};
}
