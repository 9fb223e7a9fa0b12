#pragma once

#include <cstdint>
#include <string>
#include <vector>

// A sound file on the disk. What cannot be used has an error.
struct SoundFile {
  explicit SoundFile(std::string path);

  // All of it, channels side by side. Shorter than announced when the file is damaged.
  std::vector<std::int16_t> ReadSamples() const;

  std::string Path;
  std::string Error;
  int Channels = 0;  // 1 or 2
  int Rate = 0;      // a second
  std::int64_t Frames = 0;
  float Length() const { return static_cast<float>(Frames) / static_cast<float>(Rate); }
};
