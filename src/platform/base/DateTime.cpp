#include "platform/base/DateTime.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>

namespace {

constexpr std::int64_t TicksPerDay = 86400 * DateTime::TicksPerSecond;
constexpr std::int64_t TicksPerMillisecond = DateTime::TicksPerSecond / 1000;
constexpr std::int64_t MillisecondsPerDay = 86'400'000;

constexpr std::chrono::sys_days FirstDay{std::chrono::year{1} / 1 / 1};
constexpr std::chrono::sys_days LastDay{std::chrono::year{9999} / 12 / 31};
constexpr std::chrono::sys_days OAFirstDay{std::chrono::year{1899} / 12 / 30};
constexpr std::int64_t MaxTicks = ((LastDay - FirstDay).count() + 1) * TicksPerDay - 1;
constexpr std::int64_t OAStartTicks = (OAFirstDay - FirstDay).count() * TicksPerDay;

std::chrono::sys_days DayOf(std::int64_t ticks) { return FirstDay + std::chrono::days(ticks / TicksPerDay); }
std::chrono::year_month_day CalendarOf(std::int64_t ticks) { return DayOf(ticks); }

std::optional<DateTime> fixed_now;  // the time of the clock while it is stopped

// Reads from the environment variable CLOCK at which time the game's clock starts, such as "2026-03-10 12:00".
std::optional<DateTime> StartFromEnvironment() {
  const char* text = std::getenv("CLOCK");
  int year = 0, month = 0, day = 0, hour = 0, minute = 0;
  if (!text || std::sscanf(text, "%d-%d-%d %d:%d", &year, &month, &day, &hour, &minute) != 5) return std::nullopt;
  return DateTime(year, month, day, hour, minute);
}

// Returns the device's date and time in its time zone.
DateTime DeviceTime() {
  const auto now = std::chrono::system_clock::now();
  const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
  std::tm local{};
  localtime_r(&seconds, &local);
  const int second = std::min(local.tm_sec, 59);  // tm_sec is 60 during a leap second
  const DateTime whole_second(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min,
                              second);
  // std::tm has no fraction of a second, so it is added in ticks of 100 nanoseconds.
  const auto fraction = now - std::chrono::system_clock::from_time_t(seconds);
  return DateTime(whole_second.Ticks() + std::chrono::duration_cast<std::chrono::nanoseconds>(fraction).count() / 100);
}

}  // namespace

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, int millisecond) {
  const std::chrono::year_month_day date{std::chrono::year{year}, std::chrono::month(month), std::chrono::day(day)};
  m_ticks = (std::chrono::sys_days{date} - FirstDay).count() * TicksPerDay +
            (std::int64_t{hour} * 3600 + minute * 60 + second) * TicksPerSecond + millisecond * TicksPerMillisecond;
}

// Returns the number of days since 30 December 1899, with the time of day as its fraction.
double DateTime::ToOA() const {
  if (m_ticks == 0) return 0;  // DateTime() becomes 0 instead of a large negative number
  const std::int64_t milliseconds = (m_ticks - OAStartTicks) / TicksPerMillisecond;
  std::int64_t days = milliseconds / MillisecondsPerDay;
  if (milliseconds % MillisecondsPerDay < 0) --days;  // The division rounds towards 0, but dates are rounded down.
  const double time_of_day = static_cast<double>(milliseconds - days * MillisecondsPerDay) / MillisecondsPerDay;
  // The time of day is subtracted from negative days: 6:00 on 29 December 1899, which is day -1, becomes -1.25.
  return days < 0 ? static_cast<double>(days) - time_of_day : static_cast<double>(days) + time_of_day;
}

// Converts a number of days since 30 December 1899 to a date. The fraction is always the time since midnight: -1.25 is
// 6:00 on 29 December 1899.
std::optional<DateTime> DateTime::FromOA(double days) {
  constexpr double LastDayOfYear99 = -657435, FirstDayOfYear10000 = 2958466;
  const bool is_in_range = days > LastDayOfYear99 && days < FirstDayOfYear10000;  // false for NaN, too
  if (!is_in_range) return std::nullopt;
  const double whole_days = std::trunc(days);
  const std::int64_t milliseconds = static_cast<std::int64_t>(whole_days) * MillisecondsPerDay +
                                    std::llround(std::fabs(days - whole_days) * MillisecondsPerDay);
  const std::int64_t ticks = OAStartTicks + milliseconds * TicksPerMillisecond;
  if (ticks < 0 || ticks > MaxTicks) return std::nullopt;
  return DateTime(ticks);
}

int DateTime::Year() const { return static_cast<int>(CalendarOf(m_ticks).year()); }
int DateTime::Month() const { return static_cast<int>(static_cast<unsigned>(CalendarOf(m_ticks).month())); }
int DateTime::Day() const { return static_cast<int>(static_cast<unsigned>(CalendarOf(m_ticks).day())); }
int DateTime::Hour() const { return static_cast<int>(m_ticks / (3600 * TicksPerSecond) % 24); }
int DateTime::Minute() const { return static_cast<int>(m_ticks / (60 * TicksPerSecond) % 60); }
int DateTime::Second() const { return static_cast<int>(m_ticks / TicksPerSecond % 60); }
int DateTime::Millisecond() const { return static_cast<int>(m_ticks / TicksPerMillisecond % 1000); }
int DateTime::DayOfWeek() const { return static_cast<int>(std::chrono::weekday{DayOf(m_ticks)}.c_encoding()); }
int DateTime::DayOfYear() const {
  const std::chrono::sys_days new_year{CalendarOf(m_ticks).year() / 1 / 1};
  return static_cast<int>((DayOf(m_ticks) - new_year).count()) + 1;
}
DateTime DateTime::Midnight() const { return DateTime(m_ticks - m_ticks % TicksPerDay); }

int DateTime::DaysInMonth(int year, int month) {
  const auto last = std::chrono::year{year} / std::chrono::month(month) / std::chrono::last;
  return static_cast<int>(static_cast<unsigned>(last.day()));
}

// Adds seconds to the date, and clamps the result to the years 1 to 9999. The seconds are clamped first, because a huge
// number could not be converted to ticks.
DateTime DateTime::AddSeconds(double seconds) const {
  if (std::isnan(seconds)) return *this;
  const double most = static_cast<double>(MaxTicks) / TicksPerSecond;
  const std::int64_t change = std::llround(std::clamp(seconds, -most, most) * TicksPerSecond);
  return DateTime(std::clamp<std::int64_t>(m_ticks + change, 0, MaxTicks));
}

double DateTime::SecondsSince(DateTime earlier) const {
  return static_cast<double>(m_ticks - earlier.m_ticks) / TicksPerSecond;
}

// Replaces each group of equal letters, such as "yyyy", by the value that they stand for.
std::string DateTime::Format(std::string_view pattern) const {
  std::string text;
  for (std::size_t at = 0; at < pattern.size();) {
    const char letter = pattern[at];
    const std::size_t length = std::min(pattern.find_first_not_of(letter, at), pattern.size()) - at;
    int value = -1;  // stays -1 if the letter stands for no part of the date
    switch (letter) {
      case 'y':
        value = length == 2 ? Year() % 100 : Year();
        break;
      case 'M':
        value = Month();
        break;
      case 'd':
        value = Day();
        break;
      case 'H':
        value = Hour();
        break;
      case 'm':
        value = Minute();
        break;
      case 's':
        value = Second();
        break;
      case 'f':
        value = Millisecond();
        break;
      default:
        break;
    }
    if (value < 0) {
      text.append(length, letter);
    } else {
      const std::string digits = std::to_string(value);
      if (digits.size() < length) text.append(length - digits.size(), '0');  // "MM" is 03 in March
      text += digits;
    }
    at += length;
  }
  return text;
}

// Returns the time that a test has set. If there is none, counts from the start time in the environment variable CLOCK.
// Without CLOCK, returns the device's local time.
DateTime Clock::LocalNow() {
  if (fixed_now) return *fixed_now;
  static const std::optional<DateTime> start = StartFromEnvironment();
  return start ? start->AddSeconds(SecondsSinceStart()) : DeviceTime();
}
void Clock::Set(DateTime now) { fixed_now = now; }
void Clock::Advance(double seconds) {
  if (fixed_now) fixed_now = fixed_now->AddSeconds(seconds);
}
void Clock::UseDeviceTime() { fixed_now.reset(); }

double Clock::SecondsSinceStart() {
  static const auto start = std::chrono::steady_clock::now();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}
