#include "platform/scene/DefaultLook.h"

#include <algorithm>
#include <span>

#include "platform/scene/Component.h"

namespace {

constexpr float GapBetweenParts = 16;

// Returns how many parts, counted from the first, fit into a line. A part that fills a line of the usual width gets one
// of its own.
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

// Whether the operation is named after the button, as OnClickBuy after UIBtnBuy. By default, a click then calls it.
bool IsNamedAfter(std::string_view operation, std::string_view button) {
  constexpr std::string_view OnClick = "OnClick";
  if (!operation.starts_with(OnClick)) return false;
  const std::string_view clicked = operation.substr(OnClick.size());  // what follows "OnClick", such as "Buy"
  button = button.substr(0, button.find('('));                        // without "(Clone)"
  // For the button UIBtnMsgBuy, `clicked` may be UIBtnMsgBuy, BtnMsgBuy, MsgBuy or Buy.
  for (std::string_view prefix : {"UI", "Btn", "Msg"}) {
    if (clicked == button) return true;
    if (button.starts_with(prefix)) button.remove_prefix(prefix.size());
  }
  // The function OnClick belongs to a button called Click or UIBtnClick.
  const bool is_plain_click = clicked.empty() && button == "Click";
  return clicked == button || is_plain_click;
}

// Arranges the parts like the words of a centred text, in lines from top to bottom. Returns the area that they cover.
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
