#include "platform/storage/UserFolders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "platform/storage/Resources.h"

namespace {

struct Places {
  std::string Settings, Data, Logs;
};

Places& ThePlaces() {
  static auto* places = new Places;
  return *places;
}

std::string Home() {
  if (const char* home = std::getenv("HOME"); home && *home) return home;
  const passwd* user = getpwuid(getuid());
  return user ? user->pw_dir : "";
}

// The folder that an environment variable names, or else the usual one. A relative path in the variable is ignored.
std::string Place(const char* variable, const char* usual) {
  const char* path = std::getenv(variable);
  return path && *path == '/' ? path : Home() + usual;
}

std::string DataPath(std::string_view name) {
  return ThePlaces().Data.empty() || !Resources::IsSafeName(name) ? "" : ThePlaces().Data + "/" + std::string(name);
}

}  // namespace

// Sets the folders for the player's files: those that the XDG standard provides for the application, or the single
// folder that the player has chosen.
void UserFolders::Open(std::string_view application, std::string_view single_folder) {
  if (!single_folder.empty()) {
    const std::string folder = std::filesystem::absolute(single_folder).lexically_normal().string();
    ThePlaces() = {.Settings = folder, .Data = folder, .Logs = folder};
    return;
  }
  const std::string name = "/" + std::string(application);
  ThePlaces() = {.Settings = Place("XDG_CONFIG_HOME", "/.config") + name,
                 .Data = Place("XDG_DATA_HOME", "/.local/share") + name,
                 .Logs = Place("XDG_STATE_HOME", "/.local/state") + name};
}

std::string UserFolders::Settings() { return ThePlaces().Settings; }
std::string UserFolders::Data() { return ThePlaces().Data; }
std::string UserFolders::Logs() { return ThePlaces().Logs; }
std::string UserFolders::Screenshots() { return Data().empty() ? "" : Data() + "/screenshots"; }

bool UserFolders::HasData(std::string_view name) {
  std::error_code error;
  return std::filesystem::exists(DataPath(name), error);
}
std::optional<std::string> UserFolders::ReadData(std::string_view name) { return ReadFile(DataPath(name)); }
bool UserFolders::WriteData(std::string_view name, std::string_view content) {
  const std::string path = DataPath(name);
  return !path.empty() && WriteFile(path, content);
}
