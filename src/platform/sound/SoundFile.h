#pragma once

#include <cstdint>
#include <string>
#include <vector>

// A sound file on the disk. If it cannot be used, Error says why.
struct SoundFile {
  explicit SoundFile(std::string path);

  // Reads all samples. Those of stereo channels alternate. If the file is damaged, some may be missing.
  std::vector<std::int16_t> ReadSamples() const;

  std::string Path;
  std::string Error;
  int Channels = 0;         // 1 or 2
  int Rate = 0;             // samples per second in each channel
  std::int64_t Frames = 0;  // samples in each channel
  float Length() const { return static_cast<float>(Frames) / static_cast<float>(Rate); }
};
