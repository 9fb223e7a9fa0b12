#include "platform/sound/SoundFile.h"

#include <sndfile.h>

#include <algorithm>
#include <memory>

namespace {

struct Close {
  void operator()(SNDFILE* file) const { sf_close(file); }
};
using Opened = std::unique_ptr<SNDFILE, Close>;

// Longer sounds are refused. Half an hour of stereo sound takes about 300 MB of memory.
constexpr std::int64_t LongestSeconds = 1800;

}  // namespace

// Reads only the header of the file, and checks whether the game can play it.
SoundFile::SoundFile(std::string path) : Path(std::move(path)) {
  SF_INFO info{};
  const Opened file(sf_open(Path.c_str(), SFM_READ, &info));
  if (!file) {
    Error = sf_strerror(nullptr);
  } else if (info.channels < 1 || info.channels > 2) {
    Error = std::to_string(info.channels) + " channels, not one or two";
  } else if (info.samplerate < 1000 || info.frames < 1 || info.frames / info.samplerate > LongestSeconds) {
    Error = "no sound, or too long";
  }
  if (!Error.empty()) return;
  Channels = info.channels;
  Rate = info.samplerate;
  Frames = info.frames;
}

// Decodes the whole file. Samples that are too loud are clamped.
std::vector<std::int16_t> SoundFile::ReadSamples() const {
  SF_INFO info{};
  const Opened file(sf_open(Path.c_str(), SFM_READ, &info));
  if (!file || info.channels != Channels) return {};
  sf_command(file.get(), SFC_SET_CLIPPING, nullptr, SF_TRUE);
  std::vector<std::int16_t> samples(static_cast<std::size_t>(Frames * Channels));
  const sf_count_t frames_read = std::max<sf_count_t>(sf_readf_short(file.get(), samples.data(), Frames), 0);
  // A damaged file may have fewer samples than its header says.
  samples.resize(static_cast<std::size_t>(frames_read * Channels));
  return samples;
}
