#include "platform/storage/Resources.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>

#include "platform/base/Text.h"

namespace {

std::vector<std::string>& Folders() {
  static auto* folders = new std::vector<std::string>{"content"};
  return *folders;
}

std::string& FirstDamage() {
  static auto* damage = new std::string;
  return *damage;
}

// Writes the content and waits until it is on the disk.
bool WriteAndFlush(int file, std::string_view content) {
  while (!content.empty()) {
    const ssize_t written = ::write(file, content.data(), content.size());
    if (written <= 0) return false;
    content.remove_prefix(static_cast<std::size_t>(written));
  }
  return ::fsync(file) == 0;
}

// Waits until the folder's list of file names is on the disk. A file that was renamed needs this: its new name is
// stored in the folder, not in the file.
void FlushFolder(const std::filesystem::path& path) {
  const int folder = ::open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (folder < 0) return;
  ::fsync(folder);
  ::close(folder);
}

}  // namespace

void Resources::SetFolders(std::vector<std::string> folders) {
  Folders() = std::move(folders);
  FirstDamage().clear();  // forgets the report of a missing or damaged file, which was about the old folders
}

// Returns the path of the folder content/. Looks for it in the folder of the program, and then in each folder above.
std::string Resources::FolderOfProgram() {
  const std::string name = "content";
  std::error_code error;
  std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe", error);  // first the program itself
  while (folder.has_relative_path()) {
    folder = folder.parent_path();
    if (std::filesystem::is_directory(folder / name, error)) return folder / name;
  }
  return name;  // relative to the current folder
}

bool Resources::IsSafeName(std::string_view name) {
  if (name.empty() || name.front() == '/' || name.find_first_of(std::string_view("\\:\0", 3)) != name.npos)
    return false;
  return std::ranges::none_of(Split(name, '/'), [](std::string_view step) { return step == ".."; });
}

// Returns the path of the first file that exists with this name and one of the extensions, or "".
std::string Resources::Find(std::string_view name, std::initializer_list<std::string_view> extensions) {
  if (!IsSafeName(name)) return {};
  for (const std::string& folder : Folders()) {
    for (std::string_view extension : extensions) {
      std::string path = folder + "/" + std::string(name) + std::string(extension);
      std::error_code error;
      if (std::filesystem::is_regular_file(path, error)) return path;
    }
  }
  return {};
}

std::optional<std::string> Resources::Text(std::string_view name) { return ReadFile(Find(name, {".xml", ".txt"})); }
std::optional<std::string> Resources::Bytes(std::string_view name) { return ReadFile(Find(name, {".bytes"})); }

bool Resources::Write(std::string_view name, std::string_view content) {
  return IsSafeName(name) && WriteFile(Folders().front() + "/" + std::string(name), content);
}

// Returns the names of all files in a folder, without extensions. If several root folders contain such a folder, the
// files of all are included.
std::vector<std::string> Resources::List(std::string_view folder) {
  std::set<std::string> names;
  if (!IsSafeName(folder)) return {};
  for (const std::string& root : Folders()) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(root + "/" + std::string(folder), error)) {
      if (entry.is_regular_file(error)) names.insert(entry.path().stem().string());
    }
  }
  return {names.begin(), names.end()};
}

void Resources::ReportDamage(std::string_view name) {
  if (!FirstDamage().empty()) return;
  FirstDamage() = "The installation is damaged: " + std::string(name) + " is missing or cannot be read.";
}
const std::string& Resources::Damage() { return FirstDamage(); }

std::optional<std::string> ReadFile(const std::string& path) {
  std::error_code error;
  const auto size = std::filesystem::file_size(path, error);
  if (path.empty() || error) return std::nullopt;
  std::ifstream file(path, std::ios::binary);
  std::string content(size, '\0');
  if (!file.read(content.data(), static_cast<std::streamsize>(size))) return std::nullopt;
  return content;
}

// Replaces the file in a way that never leaves it half-written, even if the machine loses power.
bool WriteFile(const std::string& path, std::string_view content) {
  std::error_code error;
  // If the path is a symbolic link, this replaces the file that it points to, and not the link.
  std::filesystem::path target = std::filesystem::weakly_canonical(path, error);
  if (error) target = path;
  std::filesystem::create_directories(target.parent_path(), error);
  const std::string new_path = target.string() + ".new";
  constexpr mode_t OnlyForTheUser = 0600;
  const int file = ::open(new_path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, OnlyForTheUser);
  if (file < 0) return false;
  const bool is_written = WriteAndFlush(file, content);
  const bool is_closed = ::close(file) == 0;
  if (is_written && is_closed) std::filesystem::rename(new_path, target, error);
  const bool has_replaced = is_written && is_closed && !error;
  if (has_replaced) {
    FlushFolder(target.parent_path());
  } else {
    ::unlink(new_path.c_str());
  }
  return has_replaced;
}

// Adds the reason and the first free number to the name: "settings" becomes "settings.damaged1". Returns the new path,
// or "" if the file cannot be renamed.
std::string MoveAside(const std::string& path, std::string_view reason) {
  std::string new_path;
  int number = 1;
  std::error_code error;
  do {
    new_path = path + "." + std::string(reason) + std::to_string(number);
    ++number;
  } while (std::filesystem::exists(new_path, error));
  std::filesystem::rename(path, new_path, error);
  return error ? "" : new_path;
}
