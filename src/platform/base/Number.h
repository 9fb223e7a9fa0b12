#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

// These functions return the value of a text, or nothing if the text is not valid. Blanks around the value are ignored.
std::optional<int> ParseInt(std::string_view text);      // decimal digits, with or without a sign
std::optional<float> ParseFloat(std::string_view text);  // may have a point and an exponent, or be "inf" or "nan"
std::optional<bool> ParseBool(std::string_view text);    // "true" or "false" in any letter case

// Returns the number as text, such as "5", "2.5" or "1e+20".
std::string NumberText(float value);
std::string NumberText(double value);
std::string NumberText(std::int64_t value);

// Drops the fraction and clamps to the range of an int. NaN becomes 0.
inline int ToInt(double value) {
  if (std::isnan(value)) return 0;
  if (value >= static_cast<double>(std::numeric_limits<int>::max())) return std::numeric_limits<int>::max();
  if (value <= static_cast<double>(std::numeric_limits<int>::min())) return std::numeric_limits<int>::min();
  return static_cast<int>(value);
}
inline int CeilToInt(double value) { return ToInt(std::ceil(value)); }
inline int FloorToInt(double value) { return ToInt(std::floor(value)); }

// Rounds to the given number of digits after the decimal point. A value exactly in the middle goes to the even digit,
// such as 2.5 to 2.
inline double RoundTo(double value, int digits) {
  const double scale = std::pow(10, digits);
  return std::nearbyint(value * scale) / scale;
}

// Saturating arithmetic for numbers from servers and tables: a result that is too large or too small for an int becomes
// the largest or smallest int.
inline int AddSaturating(int a, int b) { return ToInt(static_cast<double>(std::int64_t{a} + b)); }
inline int SubtractSaturating(int a, int b) { return ToInt(static_cast<double>(std::int64_t{a} - b)); }
inline int MultiplySaturating(int a, int b) { return ToInt(static_cast<double>(std::int64_t{a} * b)); }

// limit - used, or 0 if more was used.
inline int AmountLeft(int limit, int used) { return std::max(SubtractSaturating(limit, used), 0); }
