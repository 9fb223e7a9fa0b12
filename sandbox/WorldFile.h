#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "net/transport/QoBuffer.h"
#include "platform/base/BackgroundThread.h"

// The file in which the world is saved. A lock file prevents two running copies of the game from writing it.
class WorldFile {
 public:
  WorldFile() = default;  // saves nothing
  explicit WorldFile(std::string path);
  ~WorldFile();
  WorldFile(const WorldFile&) = delete;
  WorldFile& operator=(const WorldFile&) = delete;

  // Loads the saved world. Returns false if there is none, or if its file cannot be read.
  bool Load();
  std::string InfoForPlayer() const;  // a text for players, for example where the world is saved

  // Writes the world on another thread if it has changed, or if the last attempt has failed.
  void Save();
  void SaveAndWait();  // for the end of the program; returns when nothing is being written any more
  bool IsFailing() const { return *m_is_failing; }

 private:
  enum class State {
    NoFile,      // no path was given, so the world is never saved
    Usable,      // the world can be saved: the file at the path is valid, or does not exist yet
    InUse,       // another running copy of the game uses the file
    Damaged,     // the file was invalid and was renamed; a new file takes its place
    Incomplete,  // some values in the file were invalid; it was renamed, so that the next save does not replace it
    Newer,       // the file is from a newer version of the game and was renamed; a new file takes its place
    Stuck        // the file has to be replaced but could not be renamed, so nothing is saved
  };

  bool CanSave() const;
  bool Lock();
  // While a game saves its world on exit, it marks the lock file. A game that is started meanwhile waits for the end of
  // this save.
  bool IsOtherSavingOnExit() const;
  void MarkLastSave(bool is_last);
  State Read();
  void MoveFileAside(State reason);
  std::string FindOtherSavedWorlds() const;

  std::string m_path;
  std::string m_new_name;  // the file's new path after MoveFileAside; empty if the file was not moved
  // Paths of other saved worlds to which the player can return, one per line.
  std::string m_other_files;
  State m_state = State::NoFile;
  int m_lock = -1;  // descriptor of the lock file; -1 if that is not open
  std::optional<QoNetwork::QoBuffer> m_world;
  std::uint64_t m_written = 0;  // checksum of the world at the last save, without the current time
  std::shared_ptr<std::atomic<bool>> m_is_failing = std::make_shared<std::atomic<bool>>(false);
  BackgroundThread m_writer;
};
