#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Number.h"

// All texts are UTF-8, except in packets, where they are UTF-16. Where the game limits the length of a text, it counts
// UTF-16 units.

std::string_view Trim(std::string_view text);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);  // ignores the case of the letters A to Z only
std::vector<std::string_view> Split(std::string_view text, char separator);
std::string ReplaceAll(std::string text, std::string_view what, std::string_view with);

std::u16string ToUtf16(std::string_view text);               // bytes that are not UTF-8 become U+FFFD
void ToUtf16(std::string_view text, std::u16string& units);  // replaces the content of `units`, reusing its memory
std::string FromUtf16(std::u16string_view text);             // half a surrogate pair becomes U+FFFD
std::size_t Utf16Length(std::string_view text);
bool IsLetterOrDigit(char16_t unit);  // by its Unicode category; false for half a surrogate pair

// Returns a negative number if a comes before b in alphabetical order, 0 if they are equal, else a positive number.
int CompareByAlphabet(std::string_view a, std::string_view b);

// An argument of FormatText, converted to text.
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

// Replaces placeholders such as {0} and {1} by the arguments with these numbers. Other braces stay as they are.
std::string FormatTextList(std::string_view pattern, std::initializer_list<FormatArgument> arguments);
template <class... Arguments>
std::string FormatText(std::string_view pattern, const Arguments&... arguments) {
  return FormatTextList(pattern, {FormatArgument(arguments)...});
}
