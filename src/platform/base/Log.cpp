#include "platform/base/Log.h"

#include <cstdio>
#include <exception>
#include <filesystem>
#include <mutex>
#include <set>
#include <utility>

#include "platform/base/DateTime.h"
#include "platform/base/Event.h"

namespace {

struct Output {
  std::mutex Lock;
  std::FILE* File = nullptr;
  std::function<void(LogLevel, const std::string&)> Watcher;
  std::vector<std::string> Errors;
};

constexpr std::size_t MostErrorsKept = 100;

Output& TheOutput() {
  static auto* output = new Output;  // never destroyed, as threads may still write while the program ends
  return *output;
}

}  // namespace

void Log::Write(LogLevel level, std::string_view text) {
  if (level > CurrentLevel) return;
  std::string line = "[" + Clock::LocalNow().Format("yyyy-MM-dd HH:mm:ss fff") + "] : ";
  line += text;
  WritePlain(level, line);
}

// Writes the line to the console and the log file. But if a function was passed to Log::Watch, calls that instead.
void Log::WritePlain(LogLevel level, std::string_view line) {
  Output& output = TheOutput();
  const std::string text(line);
  const std::lock_guard lock(output.Lock);
  // Errors are also stored for TakeErrors.
  if (level == LogLevel::Error && output.Errors.size() < MostErrorsKept) output.Errors.push_back(text);
  if (output.Watcher) {
    output.Watcher(level, text);
    return;
  }
  std::FILE* console = level == LogLevel::Error || level == LogLevel::Warning ? stderr : stdout;
  std::fprintf(console, "%s\n", text.c_str());
  std::fflush(console);
  if (output.File) {
    std::fprintf(output.File, "%s\n", text.c_str());
    std::fflush(output.File);
  }
}

void Log::OpenFile(const std::string& path) {
  std::error_code error;
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), error);
  Output& output = TheOutput();
  const std::lock_guard lock(output.Lock);
  if (output.File) std::fclose(output.File);
  output.File = std::fopen(path.c_str(), "a");
}

std::vector<std::string> Log::TakeErrors() {
  Output& output = TheOutput();
  const std::lock_guard lock(output.Lock);
  return std::exchange(output.Errors, {});
}

void Log::Watch(std::function<void(LogLevel, const std::string&)> watcher) {
  Output& output = TheOutput();
  const std::lock_guard lock(output.Lock);
  output.Watcher = std::move(watcher);
}

// Logs the exception that the caller has caught. Logs the same message only once, because the same code may throw in
// each frame. After a thousand different messages, logs no more.
void ReportException(const std::string& where) {
  std::string what = "unknown error";
  try {
    throw;  // throws the caller's exception again, to read its message
  } catch (const std::exception& error) {
    what = error.what();
  } catch (...) {
  }
  constexpr std::size_t MostMessages = 1000;
  static auto* logged = new std::set<std::string>;  // never destroyed, so that it can be used until the program ends
  const std::string message = "Exception in " + where + ": " + what;
  if (logged->size() >= MostMessages) return;
  const bool is_new = logged->insert(message).second;
  if (is_new) Log::Write(LogLevel::Error, message);
}
