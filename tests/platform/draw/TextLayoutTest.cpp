/*
 * Measures laid-out text to check markup, line breaks, shortening, shrinking and caret places.
 * Most expectations rest on Chinese letters being as wide as the font size, so widths can be
 * worked out by hand: 26 units by default, 20 where a style says so.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "platform/draw/Canvas.h"
#include "platform/draw/TextLayout.h"

namespace {

float Width(std::string_view text) { return TextLayout(text).Size().x; }
// Divides the height by that of a single line, so the result doesn't depend on the line height of
// the font.
long Lines(std::string_view text, float width) {
  return std::lround(TextLayout(text, {.Width = width}).Size().y / TextLayout("a").Size().y);
}

TEST(TextLayout, OtherTextInBracketsThanColoursIsShown) {
  EXPECT_GT(Width("部落"), 51);
  EXPECT_EQ(Width("[ff8000]部[-]落"), Width("部落"));
  EXPECT_EQ(Width("部落[-][-]"), Width("部落"));
  // The literals are plain ASCII, so their length in bytes is also the number of letters if
  // nothing is taken for markup.
  for (const char* literal : {"[3/5]", "[b]", "[ff800]", "[gg8000]", "[ff8000", "[]", "["}) {
    EXPECT_EQ(TextLayout(literal).LetterCount(), static_cast<int>(std::string_view(literal).size())) << literal;
  }
  EXPECT_EQ(TextLayout("[ff0000]", {.Markup = false}).LetterCount(), 8);
  // The result is laid out with markup on and is still as wide as the raw text, so WithoutMarkup
  // keeps the brackets visible instead of cutting them out.
  EXPECT_EQ(Width(TextLayout::WithoutMarkup("[ff0000]a[-][3]")),
            TextLayout("[ff0000]a[-][3]", {.Markup = false}).Size().x);
}

TEST(TextLayout, BreaksLinesWhereReadersExpectIt) {
  struct Case {
    const char* Text;
    float Width;  // given in Chinese letters, each 26 units wide
    long Lines;
  };
  // With room for three letters, "部落的，勇士" would put the comma first on line two. So 的 moves down
  // with it, which gives 部落, 的，勇 and 士. A final line break opens an empty line, and a width below
  // one letter still puts one letter on each line.
  for (const Case& each : std::initializer_list<Case>{{"", 4, 1},
                                                      {"部落的勇士", 5, 1},
                                                      {"部落的勇士", 4, 2},
                                                      {"部落的勇士们", 2, 3},
                                                      {"部落的，勇士", 3, 3},  // No line may begin with the comma.
                                                      {"one two", 2.5f, 2},
                                                      {"one two ", 4, 1},        // A trailing blank needs no room.
                                                      {"Wanderingwinds", 3, 3},  // no blank to break at
                                                      {"a\nb\n", 9, 3},
                                                      {"部落", 0.5f, 2}}) {
    EXPECT_EQ(Lines(each.Text, each.Width * 26), each.Lines) << each.Text << " " << each.Width;
  }
}

TEST(TextLayout, SurvivesInvalidUtf8AndControlCharacters) {
  // Each byte that is no valid UTF-8 counts as a letter of its own, also \xC3, which begins a
  // sequence that is cut off.
  EXPECT_EQ(TextLayout("a\xFF\xC3").LetterCount(), 3);
  EXPECT_EQ(TextLayout(std::string_view("a\0b\r", 4)).LetterCount(), 2);
}

TEST(TextLayout, ATextThatIsTooLongEndsWithDots) {
  // Three letters of size 20 fill the 60 units. A fourth makes the dots take the place of the
  // third. With MaxWidth alone there is one line, so a line break also cuts the text off.
  const std::tuple<const char*, TextStyle, const char*> cases[] = {
      {"一二三", {.Size = 20, .MaxWidth = 60}, "一二三"},
      {"一二三四", {.Size = 20, .MaxWidth = 60}, "一二…"},
      {"一\n二", {.Size = 20, .MaxWidth = 60}, "一…"},
      {"一二三四五六", {.Size = 20, .Width = 60, .MaxLines = 2}, "一二三四五六"},
      {"一二三四五六七", {.Size = 20, .Width = 60, .MaxLines = 2}, "一二三四五…"},
      {"\n\n\n\n", {.Size = 20, .Width = 60, .MaxLines = 2}, "\n…"},
  };
  for (const auto& [text, style, shown] : cases) EXPECT_EQ(TextLayout(text, style).Letters(), shown);
}

TEST(TextLayout, ATextThatShrinksFitsIntoItsWidthWithAllLetters) {
  const TextStyle style{.Size = 20, .MaxWidth = 60, .Shrinks = true};
  EXPECT_EQ(TextLayout("一二三", style).Size().y, TextLayout("一", {.Size = 20}).Size().y);
  // Four letters of size 20 need 80 units. To fit into 60, the size becomes 20 * 60 / 80 = 15.
  const TextLayout text("一二三四", style);
  EXPECT_EQ(text.LetterCount(), 4);
  EXPECT_EQ(text.Size().x, 60);
  EXPECT_EQ(text.Size().y, TextLayout("一", {.Size = 15}).Size().y);
}

TEST(TextLayout, ConvertsBetweenPlacesAndBytesForTheCaret) {
  // Offsets count bytes: "a" is byte 0, 部 takes bytes 1 to 3, "b" is byte 4, and 5 is the end.
  const TextLayout text("a部b", {.Markup = false});
  EXPECT_EQ(text.CaretAt(0).x, 0);
  EXPECT_GT(text.CaretAt(4).x, text.CaretAt(1).x + 25);
  EXPECT_EQ(text.CaretAt(5).x, text.Size().x);
  for (std::size_t offset : {0, 1, 4, 5}) EXPECT_EQ(text.OffsetAt(text.CaretAt(offset)), offset);
  const TextLayout lines("ab\ncd");
  // The y of a caret place is the number of the line, from 0. An x beyond the end of the line
  // gives the line's last offset.
  EXPECT_EQ(lines.OffsetAt({0, 1}), 3u);
  EXPECT_EQ(lines.OffsetAt({500, 1}), 5u);
}

}  // namespace
