#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// A local date and time, exact to 100 nanoseconds, from the year 1 to 9999. The default is the earliest date.
class DateTime {
 public:
  static constexpr std::int64_t TicksPerSecond = 10'000'000;

  constexpr DateTime() = default;
  constexpr explicit DateTime(std::int64_t ticks) : m_ticks(ticks) {}
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);

  // The date as days since 30 December 1899, which is how servers and records hold it. The earliest date is 0.
  double ToOA() const;
  // Exact to the millisecond; none for what is no date.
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

  // Stay within the calendar: what would leave it ends at its first or last moment.
  DateTime AddSeconds(double seconds) const;
  DateTime AddDays(double days) const { return AddSeconds(days * 86400); }
  double SecondsSince(DateTime earlier) const;

  // Patterns of y, M, d, H, m, s and f, such as "yyyy-MM-dd HH:mm:ss fff"; everything else stands for itself.
  std::string Format(std::string_view pattern) const;

  auto operator<=>(const DateTime&) const = default;

 private:
  std::int64_t m_ticks = 0;
};

// The device's clock, or one that begins with the run at the time that CLOCK="2026-03-10 12:00" names. Tests set it.
namespace Clock {
DateTime LocalNow();
void Set(DateTime now);        // stands still at that time
void Advance(double seconds);  // moves a clock that was set
void UseDeviceTime();
double SecondsSinceStart();  // never goes back, whatever happens to the date
}  // namespace Clock
