#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Enum.h"

ENUM(LogLevel, None = 0, Error = 1, Warning = 2, Log = 4, Test = 8)

// The log. Any thread may write to it. Lines go to the console and, after OpenFile, also to a file.
namespace Log {

// Write only writes lines up to this level: with LogLevel::Error, for example, only errors.
inline LogLevel CurrentLevel = LogLevel::Log;

// Writes the time and the text: "[2026-12-26 10:00:00 123] : text".
void Write(LogLevel level, std::string_view text);

// Writes the line without the time, even if its level is above CurrentLevel. Errors and warnings go to stderr, other
// lines to stdout.
void WritePlain(LogLevel level, std::string_view line);

void OpenFile(const std::string& path);

// Returns the lines that were written at error level since the last call, but no more than the first hundred.
std::vector<std::string> TakeErrors();

// Sends all lines to the function, in place of the console and the file. An empty function ends that.
void Watch(std::function<void(LogLevel, const std::string&)> watcher);

}  // namespace Log

// An ordinary line: neither error nor warning.
inline void LogLine(std::string_view text) { Log::Write(LogLevel::Log, text); }
