#include "platform/device/Device.h"

#include <SDL_hints.h>
#include <SDL_video.h>
#include <fmt/format.h>
#include <malloc.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <random>
#include <utility>

#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/storage/Resources.h"
#include "platform/storage/UserFolders.h"

namespace {

constexpr std::size_t IdLength = 32;

std::string NewId() {
  std::random_device random;
  std::string id;
  while (id.size() < IdLength) id += fmt::format("{:08x}", random());
  return id;
}

// Returns the saved id of this device. If there is none, or the file is damaged, creates and saves a new one.
std::string ReadOrMakeId() {
  if (const auto saved = UserFolders::ReadData("device-id")) {
    const std::string_view id = Trim(*saved);
    const bool is_valid = id.size() == IdLength && id.find_first_not_of("0123456789abcdef") == std::string_view::npos;
    if (is_valid) return std::string(id);
  }
  std::string id = NewId();
  if (!UserFolders::WriteData("device-id", id + "\n")) {
    Log::Write(LogLevel::Warning, "The device's id could not be kept: the next run will have another one");
  }
  return id;
}

DeviceKind& TheKind() {
  static DeviceKind kind = DeviceKind::Desktop;
  return kind;
}

std::string& TheVersion() {
  static auto* version = new std::string("0");
  return *version;
}

}  // namespace

const std::string& Device::UniqueId() {
  static auto* cached = new std::pair<std::string, std::string>;  // the data folder, and the id that is saved there
  auto& [folder, id] = *cached;
  if (id.empty() || folder != UserFolders::Data()) *cached = {UserFolders::Data(), ReadOrMakeId()};
  return id;
}

DeviceKind Device::Kind() { return TheKind(); }
bool Device::IsPhone() { return Kind() == DeviceKind::Android || Kind() == DeviceKind::IPhone; }
void Device::SetKind(DeviceKind kind) { TheKind() = kind; }

const std::string& Device::ApplicationVersion() { return TheVersion(); }
void Device::SetApplicationVersion(std::string version) { TheVersion() = std::move(version); }

void Device::KeepLandscape() { SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight"); }

void Device::KeepAwake(bool awake) {
  if (awake) {
    SDL_DisableScreenSaver();
  } else {
    SDL_EnableScreenSaver();
  }
}

// Measures how much memory the program uses.
Device::MemoryFigures Device::Memory() {
  const struct mallinfo2 heap = mallinfo2();
  std::size_t address_space = 0, resident = 0;  // in memory pages; only `resident`, the physical memory, is needed
  std::ifstream("/proc/self/statm") >> address_space >> resident;
  MemoryFigures figures;
  figures.Reserved = resident * static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
  // The free part of the heap, `fordblks`, can be larger than Reserved, which only counts physical memory.
  figures.Unused = std::min(heap.fordblks, figures.Reserved);
  figures.Total = figures.Reserved - figures.Unused;  // despite its name, only what is in use
  // `hblkhd` is the size of the heap's large blocks, which `arena` and `uordblks` do not include.
  figures.HeapSize = heap.arena + heap.hblkhd;
  figures.HeapUsed = heap.uordblks + heap.hblkhd;
  return figures;
}
