#include "app/login/UIBoardcastMsg.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <optional>
#include <string_view>

#include "platform/base/DateTime.h"
#include "platform/base/Number.h"

COMPONENT(UIBoardcastMsg)

namespace {

// Reads the date at the start of a text, such as 2016-05-03, 2016/5/3 or 5/3/2016, and ignores the text after it.
std::optional<DateTime> ParseDate(std::string_view text) {
  std::array<int, 3> parts{};
  for (int& part : parts) {
    std::size_t digits = 0;
    while (digits < text.size() && std::isdigit(static_cast<unsigned char>(text[digits]))) ++digits;
    const std::optional<int> number = ParseInt(text.substr(0, digits));
    if (!number) return {};
    part = *number;
    text.remove_prefix(std::min(digits + 1, text.size()));
  }
  const bool ends_with_year = parts[2] > 31;
  if (ends_with_year) parts = {parts[2], parts[0], parts[1]};
  const auto [year, month, day] = parts;
  const bool is_date =
      year > 0 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 && day <= DateTime::DaysInMonth(year, month);
  return is_date ? std::optional(DateTime(year, month, day)) : std::nullopt;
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
