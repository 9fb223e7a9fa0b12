#include "platform/base/Number.h"

#include <fmt/format.h>

#include <charconv>

#include "platform/base/Text.h"

namespace {

// Reads a number that fills the whole text, apart from blanks around it. Returns nothing if the text is anything else.
template <class Value>
std::optional<Value> ParseNumber(std::string_view text) {
  text = Trim(text);
  if (text.starts_with('+')) {
    text.remove_prefix(1);                           // because std::from_chars does not accept a "+"
    if (text.starts_with('-')) return std::nullopt;  // "+-1" is no number
  }
  Value value{};
  const char* end = text.data() + text.size();
  const auto result = std::from_chars(text.data(), end, value);
  const bool is_whole_text_a_number = result.ec == std::errc() && result.ptr == end;
  if (!is_whole_text_a_number) return std::nullopt;
  return value;
}

}  // namespace

std::optional<int> ParseInt(std::string_view text) { return ParseNumber<int>(text); }
std::optional<float> ParseFloat(std::string_view text) { return ParseNumber<float>(text); }

std::optional<bool> ParseBool(std::string_view text) {
  text = Trim(text);
  if (EqualsIgnoreCase(text, "true")) return true;
  if (EqualsIgnoreCase(text, "false")) return false;
  return std::nullopt;
}

std::string NumberText(float value) { return fmt::format("{:.7g}", value); }
std::string NumberText(double value) { return fmt::format("{:.15g}", value); }
std::string NumberText(std::int64_t value) { return std::to_string(value); }
