#pragma once

#include <string>

#include "platform/base/Text.h"
#include "platform/draw/TextLayout.h"
#include "platform/ui/widgets/TextCache.h"
#include "platform/ui/widgets/Widget.h"

ENUM(LabelAlign, AsPivot, Left, Center, Right)

// Shows a text. If a width is set, the text is wrapped. With a width of 0, the label is as wide as the text.
class Label : public Widget {
 public:
  const std::string& Text() const;
  // Takes a text or a number. "[ff6060]" colours the letters up to "[-]", so call EscapeMarkup for texts that players
  // have typed.
  void SetText(const FormatArgument& text);
  // Replaces {0}, {1} ... in the pattern by the arguments.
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
  Vec2 NaturalSize() const override;  // without wrapping

  // The text without markup. If it was cut, it ends with "…".
  std::string Letters() const { return Layout().Letters(); }
  // For a text that appears letter by letter: the number of letters, and how many of them are shown.
  int LetterCount() const { return Layout().LetterCount(); }
  void ShowLetters(int count) { m_shown_letters = count; }

 private:
  void Draw(Canvas& canvas, const Placement& place, const Paint& paint) const override;
  Rect BuildDefaultLook(std::string_view name, const DefaultParts& parts) override;
  const TextLayout& Layout() const { return m_layout.Get(Text(), Style()); }
  TextStyle Style() const;

  std::string m_text;
  std::string m_key;  // names a text in Texts, which is shown until SetText is called
  float m_font_size = 26;
  bool m_bold = false;
  LabelAlign m_align = LabelAlign::AsPivot;
  float m_outline = 0;
  ::Color m_outline_color{0.231f, 0.165f, 0.102f, 1};
  int m_max_lines = 0;     // see TextStyle::MaxLines
  float m_max_width = 0;   // see TextStyle::MaxWidth
  bool m_shrinks = false;  // see TextStyle::Shrinks
  int m_shown_letters = 1'000'000;
  TextCache m_layout;

  FIELDS(Label, m_text, m_key, m_font_size, m_bold, m_align, m_outline, m_outline_color, m_max_lines, m_max_width,
         m_shrinks)
};

// Changes a text that looks like markup, such as "[ff6060]", so that the label shows it as it is.
inline std::string EscapeMarkup(std::string_view text) { return TextLayout::WithoutMarkup(text); }
