#include "app/login/UIBoardcastMsg.h"

#include <algorithm>
#include <cctype>
#include <optional>
#include <string_view>

#include "platform/base/DateTime.h"
#include "platform/base/Number.h"

COMPONENT(UIBoardcastMsg)

namespace {

// Reads the number at the start of a text, and removes it and the character after it.
std::optional<int> TakeNumber(std::string_view& text) {
  std::size_t digits = 0;
  while (digits < text.size() && std::isdigit(static_cast<unsigned char>(text[digits]))) ++digits;
  const std::optional<int> number = ParseInt(text.substr(0, digits));
  text.remove_prefix(std::min(digits + 1, text.size()));
  return number;
}

std::optional<DateTime> ValidDate(int year, int month, int day) {
  const bool is_date =
      year > 0 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 && day <= DateTime::DaysInMonth(year, month);
  return is_date ? std::optional(DateTime(year, month, day)) : std::nullopt;
}

// Reads the date at the start of a text, such as 2016-05-03, 2016/5/3 or 5/3/2016, and ignores the text after it.
std::optional<DateTime> ParseDate(std::string_view text) {
  const std::optional<int> first = TakeNumber(text);
  const std::optional<int> second = TakeNumber(text);
  const std::optional<int> third = TakeNumber(text);
  if (!first || !second || !third) return std::nullopt;
  const bool ends_with_year = *third > 31;
  return ends_with_year ? ValidDate(*third, *first, *second) : ValidDate(*first, *second, *third);
}

}  // namespace

// If the date of the announcement cannot be read, shows today's date.
int UIBoardcastMsg::Create(const std::string& title, const std::string& time, const std::string& content) {
  SetText(TitleLabel, title);
  SetText(TimeLabel, ParseDate(time).value_or(Clock::LocalNow()).Format("yyyy年MM月dd日"));
  if (!ContentLabel) return 0;
  ContentLabel->SetText(content);
  return CeilToInt(ContentLabel->Object().Position.y - static_cast<float>(ContentLabel->Height()));
}
