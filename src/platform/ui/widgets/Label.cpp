#include "platform/ui/widgets/Label.h"

#include <algorithm>
#include <cmath>

#include "platform/base/Texts.h"
#include "platform/ui/widgets/Look.h"

COMPONENT(Label)

const std::string& Label::Text() const { return m_key.empty() ? m_text : Texts::Get(m_key); }

void Label::SetText(const FormatArgument& text) {
  m_text = text.Text();
  m_key.clear();
}

void Label::SetOutline(float width, const ::Color& color) {
  m_outline = width;
  m_outline_color = color;
}

// Collects the fields of the label that influence the layout of its text.
TextStyle Label::Style() const {
  TextStyle style{.Size = m_font_size, .Bold = m_bold, .Outline = m_outline, .OutlineColor = m_outline_color};
  style.Width = static_cast<float>(std::max(m_width, 0));
  style.MaxLines = m_max_lines;
  style.MaxWidth = m_max_width;
  style.Shrinks = m_shrinks;
  if (m_align == LabelAlign::AsPivot) {
    constexpr TextAlign AlignOfColumn[] = {TextAlign::Left, TextAlign::Center, TextAlign::Right};
    style.Align = AlignOfColumn[m_pivot % 3];  // the nine pivots are numbered in reading order, three in a row
  }
  if (m_align == LabelAlign::Left) style.Align = TextAlign::Left;
  if (m_align == LabelAlign::Center) style.Align = TextAlign::Center;
  if (m_align == LabelAlign::Right) style.Align = TextAlign::Right;
  return style;
}

int Label::Width() const { return m_width > 0 ? m_width : static_cast<int>(std::ceil(Layout().Size().x)); }
int Label::Height() const { return static_cast<int>(std::ceil(Layout().Size().y)); }

Vec2 Label::NaturalSize() const {
  TextStyle style = Style();
  style.Width = 0;
  return TextLayout(Text(), style).Size();
}

void Label::Draw(Canvas& canvas, const Placement& place, const Paint& paint) const {
  const Rect area = Bounds();
  canvas.DrawText(Layout(), {area.x, area.y}, place, Tinted(paint, m_color), m_shown_letters);
}

// Creates the look of a label that no template describes. Its size depends on the name: "...Desc" and similar names
// mean a long text, which gets several lines.
Rect Label::BuildDefaultLook(std::string_view name, const DefaultParts&) {
  m_text = Look::CaptionOf(name);
  m_color = Look::Ink;
  bool is_long = false;
  for (std::string_view part : {"Info", "Desc", "Tip", "Word", "Content"}) is_long |= name.find(part) != name.npos;
  if (is_long) m_width = 440;
  return is_long ? Rect{-220, -50, 440, 100} : Rect{-90, -18, 180, 36};
}
