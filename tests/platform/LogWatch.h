#pragma once

#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/Log.h"

// Collects the lines that are logged while it exists, and keeps them from the console.
class LogWatch {
 public:
  LogWatch() {
    Log::Watch([this](LogLevel, const std::string& line) {
      const std::lock_guard lock(m_lock);
      m_lines.push_back(line);
    });
  }
  ~LogWatch() { Log::Watch({}); }
  LogWatch(const LogWatch&) = delete;
  LogWatch& operator=(const LogWatch&) = delete;

  // Returns the number of lines that contain the text.
  int Count(std::string_view text = "") const {
    const std::lock_guard lock(m_lock);
    int count = 0;
    for (const std::string& line : m_lines) count += line.find(text) != std::string::npos;
    return count;
  }

 private:
  mutable std::mutex m_lock;
  std::vector<std::string> m_lines;
};
