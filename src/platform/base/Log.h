#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Enum.h"

ENUM(LogLevel, None = 0, Error = 1, Warning = 2, Log = 4, Test = 8)

// The log, to be written from any thread. Errors and warnings go to standard error, the rest to standard output,
// and all of it to the log file once one is open.
namespace Log {

// Lines above this level are not written.
inline LogLevel CurrentLevel = LogLevel::Log;

// "[2026-12-26 10:00:00 123] : text", when the level is at or below the current one.
void Write(LogLevel level, std::string_view text);

// The line as it is, at any level.
void WritePlain(LogLevel level, std::string_view line);

void OpenFile(const std::string& path);

// The lines written at error level since the last call; of a flood, the first hundred.
std::vector<std::string> TakeErrors();

// Sees each line that is written, instead of the console. Tests read the log with it; empty ends it.
void Watch(std::function<void(LogLevel, const std::string&)> watcher);

}  // namespace Log

// An ordinary line: neither error nor warning.
inline void LogLine(std::string_view text) { Log::Write(LogLevel::Log, text); }
