/*
 * Gives a test its own folder on disk, with helpers that write and read files in it by name.
 */
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>
#include <string_view>

#include "platform/storage/Resources.h"

// A new, empty folder. Its destructor deletes it.
class TemporaryFolder {
 public:
  TemporaryFolder() {
    std::string path = (std::filesystem::temp_directory_path() / "test-XXXXXX").string();
    // mkdtemp writes a unique suffix over the six X in place, so it needs the writable buffer of a
    // string.
    m_path = ::mkdtemp(path.data());
  }
  ~TemporaryFolder() { std::filesystem::remove_all(m_path); }
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  const std::string& Path() const { return m_path; }
  std::string Path(std::string_view name) const { return m_path + "/" + std::string(name); }
  std::string Write(std::string_view name, std::string_view content) const {
    WriteFile(Path(name), content);
    return Path(name);
  }
  // A missing value becomes "(no file)", so a test's comparison fails with a readable text.
  std::string Read(std::string_view name) const { return ReadFile(Path(name)).value_or("(no file)"); }

 private:
  std::string m_path;
};
