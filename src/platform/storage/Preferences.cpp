#include "platform/storage/Preferences.h"

#include <fmt/format.h>

#include <cassert>
#include <chrono>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <variant>

#include "platform/base/BackgroundThread.h"
#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/storage/Resources.h"

// The file has one setting in each line, sorted by name. The type of a value shows in how it is written:
//
//   AudioVolumeValue = 0.5
//   EnableSound = 1
//   Username = "酋长"

namespace {

using Value = std::variant<int, float, std::string>;

struct Store {
  std::map<std::string, Value, std::less<>> Values;
  std::string Path;
  BackgroundThread Writer;

  std::mutex Lock;                       // for Unwritten
  std::optional<std::string> Unwritten;  // the new content of the file, until Writer takes it
};

Store& TheStore() {
  static auto* store = new Store;  // never destroyed, because Writer may still use it while the program ends
  return *store;
}

// How long the background thread waits for further calls of Save before it writes the file.
constexpr auto TimeToCollect = std::chrono::milliseconds(50);

// Returns the text that stands for the value in the settings file. A float such as 1 is written as "1.0", because Read
// would take "1" for an int.
std::string Write(const Value& value) {
  if (const int* whole = std::get_if<int>(&value)) return fmt::format("{}", *whole);
  if (const float* number = std::get_if<float>(&value)) {
    std::string text = fmt::format("{}", *number);  // the shortest text that reads back as the same number
    return text.find_first_of(".en") == std::string::npos ? text + ".0" : text;
  }
  std::string text = ReplaceAll(std::get<std::string>(value), "\\", "\\\\");
  return '"' + ReplaceAll(ReplaceAll(std::move(text), "\n", "\\n"), "\r", "\\r") + '"';
}

// Returns the character that a backslash and this letter stand for.
char ReadEscape(char letter) {
  if (letter == 'n') return '\n';
  if (letter == 'r') return '\r';
  return letter;
}

// Returns the text as it was before Write replaced line breaks and backslashes.
std::string ReadQuoted(std::string_view quoted) {
  std::string text;
  for (std::size_t i = 0; i < quoted.size(); ++i) {
    const bool is_escape = quoted[i] == '\\' && i + 1 < quoted.size();
    if (is_escape) {
      ++i;
      text += ReadEscape(quoted[i]);
    } else {
      text += quoted[i];
    }
  }
  return text;
}

std::optional<Value> Read(std::string_view text) {
  if (text.size() >= 2 && text.front() == '"' && text.back() == '"') return ReadQuoted(text.substr(1, text.size() - 2));
  if (const auto whole = ParseInt(text)) return *whole;
  if (const auto number = ParseFloat(text)) return *number;
  return std::nullopt;
}

// Reads the settings from all valid lines. Returns false if any line is damaged.
bool ReadAll(std::string_view content, std::map<std::string, Value, std::less<>>& values) {
  bool are_all_valid = true;
  for (std::string_view line : Split(content, '\n')) {
    line = Trim(line);
    if (line.empty()) continue;
    const std::size_t equals = line.find('=');
    const auto value = equals == std::string_view::npos ? std::nullopt : Read(Trim(line.substr(equals + 1)));
    if (value) {
      values.insert_or_assign(std::string(Trim(line.substr(0, equals))), *value);
    } else {
      are_all_valid = false;
    }
  }
  return are_all_valid;
}

// Renames a damaged file, so that the player can still repair it. Returns false if that fails.
bool MoveDamagedAside(const std::string& path) {
  const std::string aside = MoveAside(path, "damaged");
  if (aside.empty()) {
    Log::Write(LogLevel::Error, "The settings cannot be read and will not be saved: " + path);
    return false;
  }
  Log::Write(LogLevel::Warning, "The settings could not be read in full. The old file is now " + aside);
  return true;
}

// The job that Save passes to the background thread: waits a moment for further changes, and then writes the newest
// settings to the file.
void WriteLatest(Store& store, const std::string& path) {
  std::this_thread::sleep_for(TimeToCollect);
  std::optional<std::string> content;
  {
    const std::lock_guard lock(store.Lock);
    content = std::exchange(store.Unwritten, std::nullopt);
  }
  if (content && !WriteFile(path, *content)) Log::Write(LogLevel::Error, "The settings could not be saved: " + path);
}

template <class Type>
const Type* Find(std::string_view key) {
  const auto found = TheStore().Values.find(key);
  return found == TheStore().Values.end() ? nullptr : std::get_if<Type>(&found->second);
}

void Set(std::string_view key, Value value) {
  assert(!key.empty() && key.find_first_of("=\n") == std::string_view::npos);
  TheStore().Values.insert_or_assign(std::string(key), std::move(value));
}

}  // namespace

// Reads the settings. A damaged file is renamed, and replaced by one with the settings that could still be read.
void Preferences::Open(const std::string& path) {
  Finish();  // waits until the old settings are saved
  Store& store = TheStore();
  store.Values.clear();
  store.Path = path;
  std::error_code error;
  if (path.empty() || !std::filesystem::exists(path, error)) return;
  const auto content = ReadFile(path);
  const bool is_undamaged = content && ReadAll(*content, store.Values);
  if (is_undamaged) return;
  const bool is_path_free = MoveDamagedAside(path);
  if (!is_path_free) store.Path.clear();  // Save then does nothing, and so never overwrites the damaged file.
  Save();                                 // a new file with the settings that could be read
}

// Writes the settings to the file in the background.
void Preferences::Save() {
  Store& store = TheStore();
  if (store.Path.empty()) return;
  std::string content;
  for (const auto& [key, value] : store.Values) content += key + " = " + Write(value) + "\n";
  std::unique_lock lock(store.Lock);
  const bool is_job_waiting = store.Unwritten.has_value();
  store.Unwritten = std::move(content);
  lock.unlock();  // WriteLatest may run on this thread, and takes the lock itself
  if (!is_job_waiting) store.Writer.Run([&store, path = store.Path] { WriteLatest(store, path); });
}

void Preferences::Finish() { TheStore().Writer.Finish(); }

int Preferences::Int(std::string_view key, int otherwise) {
  const int* value = Find<int>(key);
  return value ? *value : otherwise;
}

float Preferences::Float(std::string_view key, float otherwise) {
  if (const int* whole = Find<int>(key)) return static_cast<float>(*whole);
  const float* value = Find<float>(key);
  return value ? *value : otherwise;
}

std::string Preferences::Text(std::string_view key, std::string_view otherwise) {
  const std::string* value = Find<std::string>(key);
  return value ? *value : std::string(otherwise);
}

void Preferences::SetInt(std::string_view key, int value) { Set(key, value); }
void Preferences::SetFloat(std::string_view key, float value) { Set(key, value); }
void Preferences::SetText(std::string_view key, std::string_view value) { Set(key, std::string(value)); }
bool Preferences::Has(std::string_view key) { return TheStore().Values.contains(key); }

void Preferences::Delete(std::string_view key) {
  const auto found = TheStore().Values.find(key);
  if (found != TheStore().Values.end()) TheStore().Values.erase(found);
}
