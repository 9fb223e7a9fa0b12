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
#include "sandbox/world/OldFiles.h"
#include "sandbox/world/Persistent.h"
#include "sandbox/world/Saved.h"

using QoNetwork::QoBuffer;

// The format of the file:
//
//   offset  type  content
//        0  u32   signature
//        4  u32   version
//        8  u64   checksum of the saved world
//       16        the saved world, which begins with the time when it was saved

namespace {

constexpr std::uint32_t Signature = 0x45424952, Version = 3;
constexpr std::size_t HeadSize = 16, TimeSize = sizeof(double);

// The hash FNV-1a.
std::uint64_t ChecksumOf(std::span<const std::uint8_t> bytes) {
  std::uint64_t sum = 0xCBF29CE484222325;
  for (const std::uint8_t byte : bytes) sum = (sum ^ byte) * 0x100000001B3;
  return sum;
}

// Puts the signature, the version and the checksum before a saved world.
QoBuffer FileWith(const QoBuffer& world) {
  QoBuffer file;
  file.Write(Signature, Version, ChecksumOf(world.GetData()));
  file.WriteData(world.GetData());
  return file;
}

}  // namespace

// Reads the file into memory. Load() then creates the world from this data.
WorldFile::WorldFile(std::string path) : m_path(std::move(path)) {
  const bool is_free = Lock();
  m_state = Read();  // State::Usable if the file is valid, or if there is none yet
  if (!is_free) {
    m_state = State::InUse;  // shows the last saved world, but saves nothing
  } else if (m_state != State::Usable) {
    MoveFileAside(m_state);
  }
  m_other_files = FindOtherSavedWorlds();
}

WorldFile::~WorldFile() {
  if (m_lock >= 0) ::close(m_lock);
}

// Tries to lock the file. Returns false if another running copy of the game still uses it after some time.
bool WorldFile::Lock() {
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(m_path).parent_path(), ignored);
  m_lock = ::open((m_path + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  // Tries to take the lock. Returns true if another running copy of the game holds it. If the lock file could not be
  // opened, the game goes on without a lock.
  const auto is_locked_by_other = [this] {
    return m_lock >= 0 && ::flock(m_lock, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
  };
  constexpr std::chrono::milliseconds Pause(100);
  constexpr int MaxPauses = 20;
  int pauses = 0;
  // Waits while another copy of the game saves on exit. If that copy is not saving, gives up after two seconds.
  while (is_locked_by_other()) {
    if (!IsOtherSavingOnExit()) ++pauses;
    if (pauses == MaxPauses) return false;
    std::this_thread::sleep_for(Pause);
  }
  // Removes the mark that an earlier run has left if it crashed during its last save.
  MarkLastSave(/*is_last=*/false);
  return true;
}

// While a game saves its world on exit, the lock file is one byte long.
bool WorldFile::IsOtherSavingOnExit() const {
  struct stat lock;
  return ::fstat(m_lock, &lock) == 0 && lock.st_size > 0;
}

void WorldFile::MarkLastSave(bool is_last) {
  if (m_lock >= 0 && ::ftruncate(m_lock, is_last) != 0) Log::Write(LogLevel::Warning, "The lock cannot be changed.");
}

// Reads the file into memory, checks it, and converts the formats of old versions.
WorldFile::State WorldFile::Read() {
  std::error_code ignored;
  if (!std::filesystem::exists(m_path, ignored)) return State::Usable;  // a new file will be written
  const std::string content = ReadFile(m_path).value_or("");
  QoBuffer file;
  file.WriteData({reinterpret_cast<const std::uint8_t*>(content.data()), content.size()});
  const auto [signature, version, checksum] = file.Read<std::uint32_t, std::uint32_t, std::uint64_t>();
  if (signature != Signature) return State::Damaged;
  if (version > Version) return State::Newer;
  const bool has_head_and_time = content.size() >= HeadSize + TimeSize;
  if (!has_head_and_time || checksum != ChecksumOf(file.GetData().subspan(HeadSize))) return State::Damaged;
  if (version == 1) {
    m_world = ConvertFromVersion1(file);
  } else if (version == 2) {
    m_world = ConvertFromVersion2(file);
  } else {
    m_world = std::move(file);
  }
  return m_world ? State::Usable : State::Damaged;
}

void WorldFile::MoveFileAside(State reason) {
  m_new_name = MoveAside(m_path, reason == State::Newer ? "newer" : "damaged");
  m_state = m_new_name.empty() ? State::Stuck : reason;
  m_written = 0;
}

// Returns the paths of saved worlds that were too new for an older version of the game, but not for this one.
std::string WorldFile::FindOtherSavedWorlds() const {
  std::string paths;
  for (int number = 1;; ++number) {
    const std::string path = m_path + ".newer" + std::to_string(number);
    const std::optional<std::string> content = ReadFile(path);
    if (!content) return paths;
    QoBuffer file;
    file.WriteData({reinterpret_cast<const std::uint8_t*>(content->data()), content->size()});
    const auto [signature, version] = file.Read<std::uint32_t, std::uint32_t>();
    const bool is_readable = signature == Signature && version <= Version;
    if (is_readable) paths += "\n" + path;
  }
}

bool WorldFile::Load() {
  std::optional<QoBuffer> world = std::exchange(m_world, std::nullopt);
  if (!world) return false;
  if (ReadWorld(*world)) return true;
  if (m_state == State::Usable) MoveFileAside(State::Damaged);
  return false;
}

// Returns a text for the announcements at the login. It says, for example, where the world is saved, or why it is not.
std::string WorldFile::InfoForPlayer() const {
  switch (m_state) {
    case State::Usable:
      if (!m_other_files.empty()) {
        // "Your tribe from a newer version of the game is still here: {0}. To return to it, quit the game, give the
        // file `world` another name, and rename this file to `world`."
        return FormatText(
            "你在较新版本里的部落还在这里：{0}\n"
            "想回到那里，就在退出游戏后先把旁边的 world 改名收好，再把这个文件改名为 world。",
            m_other_files);
      }
      // "This is the small server on this device. Accounts and tribes are saved in {0}. To start again, quit the game
      // and delete this file."
      return FormatText("这是本机的小服务器，账号和部落都存在\n{0}\n想从头开始，就在退出游戏后删掉它。", m_path);
    case State::InUse:  // "Another game uses this world. You see its last state, and nothing is saved here."
      return "同一份存档正在另一个游戏里使用。\n这里是它上次保存的样子，在这里玩的不会保存。";
    case State::Damaged:  // "The file was damaged and is called {0} now. A new world has begun."
      return FormatText("存档已损坏，无法读取，现在改名为\n{0}\n这是一片新的海域，从现在起重新保存。", m_new_name);
    case State::Incomplete:  // "Some values could not be read. The old file is called {0} now."
      return FormatText("存档里有些内容无法读取，其余的都还在。原来的文件现在改名为\n{0}", m_new_name);
    case State::Newer:  // "The file is from a newer version and is called {0} now. A new world has begun."
      return FormatText("存档来自更新的游戏版本，现在改名为\n{0}\n这是一片新的海域，从现在起重新保存。", m_new_name);
    case State::Stuck:  // "The file can neither be read nor renamed. Nothing is saved this time."
      return FormatText("存档无法读取，也无法改名：\n{0}\n这次玩的不会保存。", m_path);
    case State::NoFile:
      break;
  }
  // "This is the trial server on this device. Accounts and tribes are only kept while the game runs."
  return "这是本机的试玩服务器：账号和部落只在游戏运行时保存。";
}

bool WorldFile::CanSave() const {
  return m_state != State::NoFile && m_state != State::InUse && m_state != State::Stuck;
}

// Writes the world in the background if it has changed. The main loop calls this every few seconds.
void WorldFile::Save() {
  const bool is_still_writing = !m_writer.Finish(/*seconds=*/0);
  if (is_still_writing) return;  // the next call saves the changes
  // If some values of the old file could not be read, keeps that file under another name.
  if (CanSave() && PersistentState::HasLostValue()) MoveFileAside(State::Incomplete);
  if (!CanSave()) return;  // false now if the old file could not be renamed
  QoBuffer world;
  WriteWorld(world);
  // `world` begins with the current time. The checksum leaves out the time, because the world would always look changed
  // otherwise.
  const std::uint64_t checksum = ChecksumOf(world.GetData().subspan(TimeSize));
  const bool has_changed = checksum != m_written;
  m_written = checksum;
  const bool has_last_save_failed = IsFailing();
  if (!has_changed && !has_last_save_failed) return;
  m_writer.Run([path = m_path, file = FileWith(world), is_failing = m_is_failing] {
    const std::span content = file.GetData();
    *is_failing = !WriteFile(path, {reinterpret_cast<const char*>(content.data()), content.size()});
  });
}

void WorldFile::SaveAndWait() {
  if (CanSave()) MarkLastSave(/*is_last=*/true);
  m_writer.Finish();
  Save();
  m_writer.Finish();
  if (CanSave()) MarkLastSave(/*is_last=*/false);
  if (IsFailing()) Log::Write(LogLevel::Error, "The world could not be saved: " + m_path);
}
