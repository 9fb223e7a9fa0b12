#pragma once

#include <string>

#include "platform/base/Text.h"
#include "platform/draw/TextLayout.h"
#include "platform/ui/widgets/TextCache.h"
#include "platform/ui/widgets/Widget.h"

ENUM(LabelAlign, AsPivot, Left, Center, Right)

// A text. It is as wide as its letters; with a width, its lines are broken to fit, and it grows in height. A width of 0
// ends that. Width and height are right as soon as the text is set.
class Label : public Widget {
 public:
  const std::string& Text() const;
  // Takes numbers, too. "[ff6060]" colours what follows and "[-]" ends that; a text that a player typed goes through
  // EscapeMarkup first.
  void SetText(const FormatArgument& text);
  // With the arguments in place of {0}, {1} ...
  template <class... Arguments>
  void SetText(std::string_view pattern, const FormatArgument& first, const Arguments&... arguments) {
    SetText(FormatText(pattern, first.Text(), arguments...));
  }

  float FontSize() const { return m_font_size; }
  void SetFontSize(float size) { m_font_size = size; }
  void SetBold(bool bold) { m_bold = bold; }
  void SetOutline(float width, const ::Color& color);

  int Width() const override;
  int Height() const override;
  Vec2 NaturalSize() const override;  // without line breaks

  // What a player reads: the text without its colours.
  std::string Letters() const { return Layout().Letters(); }
  // How many letters there are, and how many of them are shown. For a text that appears letter by letter.
  int LetterCount() const { return Layout().LetterCount(); }
  void ShowLetters(int count) { m_shown_letters = count; }

 private:
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  const TextLayout& Layout() const { return m_layout.Get(Text(), Style()); }
  TextStyle Style() const;

  std::string m_text;
  std::string m_key;  // of the text, until another is set
  float m_font_size = 26;
  bool m_bold = false;
  LabelAlign m_align = LabelAlign::AsPivot;
  float m_outline = 0;
  ::Color m_outline_color{0.231f, 0.165f, 0.102f, 1};
  int m_max_lines = 0;  // see TextStyle
  float m_max_width = 0;
  bool m_shrinks = false;
  int m_shown_letters = 1'000'000;
  TextCache m_layout;

  FIELDS(Label, m_text, m_key, m_font_size, m_bold, m_align, m_outline, m_outline_color, m_max_lines, m_max_width,
         m_shrinks)
};

// The text with none of its brackets read as colours.
inline std::string EscapeMarkup(std::string_view text) { return TextLayout::WithoutMarkup(text); }
