#include "sandbox/WorldFile.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "platform/base/Log.h"
#include "platform/base/Text.h"
#include "platform/storage/Resources.h"
#include "sandbox/world/FirstFiles.h"
#include "sandbox/world/Kept.h"
#include "sandbox/world/Saved.h"

using QoNetwork::QoBuffer;

// The file:
//
//    0  u32  signature        8  u64  checksum of all that follows
//    4  u32  version         16  the world, which begins with the time

namespace {

constexpr std::uint32_t Signature = 0x45424952, Version = 3;
constexpr std::size_t HeadSize = 16, TimeSize = sizeof(double);

std::uint64_t ChecksumOf(std::span<const std::uint8_t> bytes) {
  std::uint64_t sum = 0xCBF29CE484222325;
  for (const std::uint8_t byte : bytes) sum = (sum ^ byte) * 0x100000001B3;
  return sum;
}

}  // namespace

WorldFile::WorldFile(std::string path) : m_path(std::move(path)) {
  const bool is_ours = Lock();
  m_state = Read();
  if (!is_ours) {
    m_state = State::InUse;
  } else if (m_state != State::Kept) {
    PutAside(m_state);
  }
  m_newer = FindNewer();
}

WorldFile::~WorldFile() {
  if (m_lock >= 0) ::close(m_lock);
}

// The last game may still be saving when the next one begins. Where no file can be made there is none to be kept from
// others either.
bool WorldFile::Lock() {
  std::error_code error;
  std::filesystem::create_directories(std::filesystem::path(m_path).parent_path(), error);
  m_lock = ::open((m_path + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  for (int tries = 0; m_lock >= 0 && ::flock(m_lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;) {
    if (!IsLastSave() && ++tries == 20) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
  SayLastSave(false);
  return true;
}

// The lock's length says so, which takes no room on a full disk.
bool WorldFile::IsLastSave() const {
  struct stat lock;
  return ::fstat(m_lock, &lock) == 0 && lock.st_size > 0;
}

void WorldFile::SayLastSave(bool is_last) {
  if (m_lock >= 0 && ::ftruncate(m_lock, is_last) != 0) Log::Write(LogLevel::Warning, "The lock cannot be changed.");
}

WorldFile::State WorldFile::Read() {
  std::error_code error;
  if (!std::filesystem::exists(m_path, error)) return State::Kept;
  const std::string content = ReadFile(m_path).value_or("");
  QoBuffer file;
  file.WriteData({reinterpret_cast<const std::uint8_t*>(content.data()), content.size()});
  const auto [signature, version, checksum] = file.Read<std::uint32_t, std::uint32_t, std::uint64_t>();
  if (signature == Signature && version > Version) return State::Newer;
  const bool is_whole =
      content.size() >= HeadSize + TimeSize && checksum == ChecksumOf(file.GetData().subspan(HeadSize));
  if (signature != Signature || !is_whole) return State::Damaged;
  m_world = version == 1 ? NameFields(file) : version == 2 ? NameKinds(file) : std::move(file);
  return m_world ? State::Kept : State::Damaged;
}

void WorldFile::PutAside(State why) {
  m_aside = MoveAside(m_path, why == State::Newer ? "newer" : "damaged");
  m_state = m_aside.empty() ? State::Stuck : why;
  m_written = 0;
}

// An older version has put them aside, and begun a world of its own.
std::string WorldFile::FindNewer() const {
  std::string found;
  for (int number = 1;; ++number) {
    const std::string path = m_path + ".newer" + std::to_string(number);
    const auto content = ReadFile(path);
    if (!content) return found;
    QoBuffer file;
    file.WriteData({reinterpret_cast<const std::uint8_t*>(content->data()), content->size()});
    const auto [signature, version] = file.Read<std::uint32_t, std::uint32_t>();
    if (signature == Signature && version <= Version) found += "\n" + path;
  }
}

bool WorldFile::Recall() {
  std::optional<QoBuffer> world = std::exchange(m_world, std::nullopt);
  if (!world) return false;
  if (ReadWorld(*world)) return true;
  if (m_state == State::Kept) PutAside(State::Damaged);
  return false;
}

std::string WorldFile::Words() const {
  switch (m_state) {
    case State::Kept:
      if (!m_newer.empty()) {
        return FormatText(
            "你在较新版本里的部落还在这里：{0}\n"
            "想回到那里，就在退出游戏后先把旁边的 world 改名收好，再把这个文件改名为 world。",
            m_newer);
      }
      return FormatText("这是本机的小服务器，账号和部落都存在\n{0}\n想从头开始，就在退出游戏后删掉它。", m_path);
    case State::InUse:
      return "同一份存档正在另一个游戏里使用。\n这里是它上次保存的样子，在这里玩的不会保存。";
    case State::Damaged:
      return FormatText("存档已损坏，无法读取，现在改名为\n{0}\n这是一片新的海域，从现在起重新保存。", m_aside);
    case State::Incomplete:
      return FormatText("存档里有些内容无法读取，其余的都还在。原来的文件现在改名为\n{0}", m_aside);
    case State::Newer:
      return FormatText("存档来自更新的游戏版本，现在改名为\n{0}\n这是一片新的海域，从现在起重新保存。", m_aside);
    case State::Stuck:
      return FormatText("存档无法读取，也无法改名：\n{0}\n这次玩的不会保存。", m_path);
    default:
      return "这是本机的试玩服务器：账号和部落只在游戏运行时保存。";
  }
}

bool WorldFile::IsKept() const {
  return m_state != State::Forgetful && m_state != State::InUse && m_state != State::Stuck;
}

void WorldFile::Save() {
  if (!m_writer.Finish(0)) return;
  if (IsKept() && KeptState::HasLostValue()) PutAside(State::Incomplete);
  if (!IsKept()) return;
  QoBuffer world;
  WriteWorld(world);
  const std::uint64_t checksum = ChecksumOf(world.GetData().subspan(TimeSize));
  if (std::exchange(m_written, checksum) == checksum && !IsFailing()) return;
  QoBuffer file;
  file.Write(Signature, Version, ChecksumOf(world.GetData()));
  file.WriteData(world.GetData());
  m_writer.Run([path = m_path, file = std::move(file), is_failing = m_is_failing] {
    const std::span content = file.GetData();
    *is_failing = !WriteFile(path, {reinterpret_cast<const char*>(content.data()), content.size()});
  });
}

void WorldFile::Finish() {
  if (IsKept()) SayLastSave(true);
  m_writer.Finish();
  Save();
  m_writer.Finish();
  if (IsKept()) SayLastSave(false);
  if (IsFailing()) Log::Write(LogLevel::Error, "The world could not be saved: " + m_path);
}
