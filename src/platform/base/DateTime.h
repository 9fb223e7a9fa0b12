#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// A date and time without a time zone, from the year 1 to 9999, exact to 100 nanoseconds. The default is the earliest
// date.
class DateTime {
 public:
  static constexpr std::int64_t TicksPerSecond = 10'000'000;

  constexpr DateTime() = default;
  constexpr explicit DateTime(std::int64_t ticks) : m_ticks(ticks) {}
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);

  // The date as a number of days since 30 December 1899, as servers and records store it. For DateTime(), the first
  // moment of the year 1, the result is also 0.
  double ToOA() const;
  // Converts a number of days since 30 December 1899 to a date, exact to the millisecond. Returns nothing if the number
  // is out of range.
  static std::optional<DateTime> FromOA(double days);

  std::int64_t Ticks() const { return m_ticks; }
  int Year() const;
  int Month() const;
  int Day() const;
  int Hour() const;
  int Minute() const;
  int Second() const;
  int Millisecond() const;
  int DayOfYear() const;
  int DayOfWeek() const;  // Sunday is 0
  DateTime Midnight() const;
  bool IsSameDay(DateTime other) const { return Midnight() == other.Midnight(); }
  static int DaysInMonth(int year, int month);

  // The sum is clamped to the years 1 to 9999.
  DateTime AddSeconds(double seconds) const;
  DateTime AddDays(double days) const { return AddSeconds(days * 86400); }
  double SecondsSince(DateTime earlier) const;

  // Replaces the letters in a pattern such as "yyyy-MM-dd HH:mm:ss fff" by the parts of the date. Copies all other
  // letters and signs as they are.
  std::string Format(std::string_view pattern) const;

  auto operator<=>(const DateTime&) const = default;

 private:
  std::int64_t m_ticks = 0;
};

// The current date and time. With CLOCK="2026-03-10 12:00" in the environment, the program starts at that time instead
// of the device's. Tests set the time with Set and Advance.
namespace Clock {
DateTime LocalNow();
void Set(DateTime now);        // stops the clock at this time
void Advance(double seconds);  // moves the clock forward, if Set has stopped it
void UseDeviceTime();          // ends the effect of Set and Advance
double SecondsSinceStart();    // real seconds since the first call; Set and Advance do not change them
}  // namespace Clock
