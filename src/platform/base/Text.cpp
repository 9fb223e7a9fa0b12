#include "platform/base/Text.h"

#include <utf8.h>
#include <utf8proc.h>

#include <algorithm>
#include <iterator>
#include <optional>

namespace {

char ToLower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter - 'A' + 'a') : letter; }
bool IsBlank(char letter) { return letter == ' ' || (letter >= '\t' && letter <= '\r'); }

constexpr char32_t Replacement = 0xFFFD;  // the letter that replaces invalid ones

// UTF-16 writes letters from 0x10000 on as two units, called halves here. Each half contains ten bits of the letter's
// number minus 0x10000.
bool IsHighHalf(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
bool IsLowHalf(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }
char32_t JoinHalves(char16_t high, char16_t low) { return 0x10000 + ((high - 0xD800) << 10) + (low - 0xDC00); }

}  // namespace

std::string_view Trim(std::string_view text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return text;
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b) { return std::ranges::equal(a, b, {}, ToLower, ToLower); }

std::vector<std::string_view> Split(std::string_view text, char separator) {
  std::vector<std::string_view> pieces;
  for (;;) {
    const std::size_t end = text.find(separator);
    pieces.push_back(text.substr(0, end));
    if (end == std::string_view::npos) return pieces;
    text.remove_prefix(end + 1);
  }
}

std::string ReplaceAll(std::string text, std::string_view what, std::string_view with) {
  if (what.empty()) return text;
  for (std::size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += with.size()) {
    text.replace(at, what.size(), with);
  }
  return text;
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string units;
  ToUtf16(text, units);
  return units;
}

void ToUtf16(std::string_view text, std::u16string& units) {
  const std::string valid = utf8::is_valid(text) ? std::string() : utf8::replace_invalid(text, Replacement);
  const std::string_view source = valid.empty() ? text : std::string_view(valid);
  units.clear();
  units.reserve(source.size());
  utf8::unchecked::utf8to16(source.begin(), source.end(), std::back_inserter(units));
}

// Converts UTF-16 to UTF-8. Surrogate pairs are joined, and a single surrogate is replaced by U+FFFD.
std::string FromUtf16(std::u16string_view units) {
  std::string text;
  text.reserve(units.size() * 3);
  auto out = std::back_inserter(text);
  for (std::size_t i = 0; i < units.size(); ++i) {
    char32_t letter = units[i];
    if (IsHighHalf(units[i]) && i + 1 < units.size() && IsLowHalf(units[i + 1])) {
      letter = JoinHalves(units[i], units[i + 1]);
      ++i;
    } else if (IsHighHalf(units[i]) || IsLowHalf(units[i])) {
      letter = Replacement;
    }
    utf8::unchecked::append(letter, out);
  }
  return text;
}

std::size_t Utf16Length(std::string_view text) { return ToUtf16(text).size(); }

// Whether the UTF-16 unit is a letter of any script, or a decimal digit.
bool IsLetterOrDigit(char16_t unit) {
  switch (utf8proc_category(unit)) {
    case UTF8PROC_CATEGORY_LU:  // the L categories are the kinds of letters
    case UTF8PROC_CATEGORY_LL:
    case UTF8PROC_CATEGORY_LT:
    case UTF8PROC_CATEGORY_LM:
    case UTF8PROC_CATEGORY_LO:
    case UTF8PROC_CATEGORY_ND:  // decimal digits
      return true;
    default:
      return false;
  }
}

// Compares two texts for an alphabetical order. The first letters that differ decide, without regard to case. If there
// are none, the shorter text comes first.
int CompareByAlphabet(std::string_view a, std::string_view b) {
  const auto [in_a, in_b] = std::ranges::mismatch(a, b, {}, ToLower, ToLower);
  if (in_a != a.end() && in_b != b.end()) return ToLower(*in_a) < ToLower(*in_b) ? -1 : 1;
  if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
  return b.compare(a);  // in reverse order, so that small letters come first
}

FormatArgument::FormatArgument(std::string_view text) : m_text(text) {}
FormatArgument::FormatArgument(const std::string& text) : m_text(text) {}
FormatArgument::FormatArgument(const char* text) : m_text(text) {}
FormatArgument::FormatArgument(bool value) : m_text(value ? "True" : "False") {}

std::string FormatTextList(std::string_view pattern, std::initializer_list<FormatArgument> arguments) {
  std::string text;
  while (!pattern.empty()) {
    const std::size_t open = pattern.find('{');
    text += pattern.substr(0, open);
    if (open == std::string_view::npos) break;
    pattern.remove_prefix(open);  // the pattern begins with the "{" now
    const std::size_t close = pattern.find('}');
    const std::string_view in_braces = close == std::string_view::npos ? "" : pattern.substr(1, close - 1);
    // In "{0:d}" or "{0,5}", the second part is a format, which is ignored.
    const std::optional<int> index = ParseInt(in_braces.substr(0, in_braces.find_first_of(":,")));
    const bool has_argument = index && *index >= 0 && static_cast<std::size_t>(*index) < arguments.size();
    if (has_argument) {
      text += arguments.begin()[*index].Text();
      pattern.remove_prefix(close + 1);
    } else {
      text += '{';
      pattern.remove_prefix(1);
    }
  }
  return text;
}
