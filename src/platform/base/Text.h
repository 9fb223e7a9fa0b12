#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Number.h"

// Texts are UTF-8. Lengths and cuts that the game's rules name count UTF-16 units, as servers do.

std::string_view Trim(std::string_view text);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);  // of the letters A to Z
std::vector<std::string_view> Split(std::string_view text, char separator);
std::string ReplaceAll(std::string text, std::string_view what, std::string_view with);

std::u16string ToUtf16(std::string_view text);               // bytes that are no UTF-8 become U+FFFD
void ToUtf16(std::string_view text, std::u16string& units);  // in place of what units held, in its room
std::string FromUtf16(std::u16string_view text);             // half a surrogate pair becomes U+FFFD
std::size_t Utf16Length(std::string_view text);
bool IsLetterOrDigit(char16_t unit);  // by its Unicode category; false for half a pair

// Letters by the alphabet first, capitals after small letters only where nothing else differs.
// Negative, 0 or positive, as the first text stands before, with or after the second.
int CompareByAlphabet(std::string_view a, std::string_view b);

// One argument of FormatText, as the text a player reads.
class FormatArgument {
 public:
  FormatArgument(std::string_view text);
  FormatArgument(const std::string& text);
  FormatArgument(const char* text);
  FormatArgument(bool value);
  template <std::integral Value>
  FormatArgument(Value value) : m_text(NumberText(static_cast<std::int64_t>(value))) {}
  template <std::floating_point Value>
  FormatArgument(Value value) : m_text(NumberText(value)) {}
  const std::string& Text() const { return m_text; }

 private:
  std::string m_text;
};

// Puts the arguments in place of {0}, {1} ...; "{0:d}" is read as "{0}". A number without an argument and a brace
// that opens nothing stand as they are. Arguments are not searched for braces again.
std::string FormatTextList(std::string_view pattern, std::initializer_list<FormatArgument> arguments);
template <class... Arguments>
std::string FormatText(std::string_view pattern, const Arguments&... arguments) {
  return FormatTextList(pattern, {FormatArgument(arguments)...});
}
