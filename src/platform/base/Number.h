#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

// Numbers as text, without the machine's locale. Blanks around a value are allowed, and so is a leading sign.
std::optional<int> ParseInt(std::string_view text);      // decimal digits; too large is an error
std::optional<float> ParseFloat(std::string_view text);  // a point, an exponent
std::optional<bool> ParseBool(std::string_view text);    // true or false in any letter case

// In the shortest usual form: 5, 2.5, 0.1. At most 7 significant digits for a float, 15 for a double.
std::string NumberText(float value);
std::string NumberText(double value);
std::string NumberText(std::int64_t value);

// The whole part, kept within the range of an int; not a number is 0.
inline int ToInt(double value) {
  if (std::isnan(value)) return 0;
  if (value >= static_cast<double>(std::numeric_limits<int>::max())) return std::numeric_limits<int>::max();
  if (value <= static_cast<double>(std::numeric_limits<int>::min())) return std::numeric_limits<int>::min();
  return static_cast<int>(value);
}
inline int CeilToInt(double value) { return ToInt(std::ceil(value)); }
inline int FloorToInt(double value) { return ToInt(std::floor(value)); }

// To so many digits behind the point; a half goes to the even digit.
inline double RoundTo(double value, int digits) {
  const double scale = std::pow(10, digits);
  return std::nearbyint(value * scale) / scale;
}

// Sums of counts that a server or a table may have made too large.
inline int AddSaturating(int a, int b) { return ToInt(static_cast<double>(std::int64_t{a} + b)); }
inline int SubtractSaturating(int a, int b) { return ToInt(static_cast<double>(std::int64_t{a} - b)); }
inline int MultiplySaturating(int a, int b) { return ToInt(static_cast<double>(std::int64_t{a} * b)); }

// What is left of a limit, and 0 once it is passed.
inline int AmountLeft(int limit, int used) { return std::max(SubtractSaturating(limit, used), 0); }
