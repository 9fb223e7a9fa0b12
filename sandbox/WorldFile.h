#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "net/transport/QoBuffer.h"
#include "platform/base/BackgroundThread.h"

// The file in which the world outlives the program. A new one is written beside the old one and then replaces it, so
// that one of them is always whole. Only one program at a time keeps a file.
class WorldFile {
 public:
  WorldFile() = default;  // keeps nothing
  explicit WorldFile(std::string path);
  ~WorldFile();
  WorldFile(const WorldFile&) = delete;
  WorldFile& operator=(const WorldFile&) = delete;

  // Brings back the world as it was saved. False where there is no file, or none that can be read: then that is put
  // aside.
  bool Recall();
  std::string Words() const;  // for the player: what is kept, where, and how to begin anew; or why nothing is

  // Writes the world beside the game if it has changed, also after a failure.
  void Save();
  void Finish();  // the same for the last time, and returns when it is on the disk
  bool IsFailing() const { return *m_is_failing; }

 private:
  enum class State { Forgetful, Kept, InUse, Damaged, Incomplete, Newer, Stuck };

  bool IsKept() const;
  bool Lock();
  bool IsLastSave() const;  // of the game that holds the lock: it will be free soon
  void SayLastSave(bool is_last);
  State Read();
  void PutAside(State why);
  std::string FindNewer() const;

  std::string m_path, m_aside;  // where a file has gone that cannot be read
  std::string m_newer;          // those that an older version could not read, but this one can, each after a new line
  State m_state = State::Forgetful;
  int m_lock = -1;
  std::optional<QoNetwork::QoBuffer> m_world;
  std::uint64_t m_written = 0;  // its checksum without the time
  std::shared_ptr<std::atomic<bool>> m_is_failing = std::make_shared<std::atomic<bool>>(false);
  BackgroundThread m_writer;
};
