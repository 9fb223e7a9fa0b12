#include "platform/sound/Sound.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <limits>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "platform/base/BackgroundThread.h"
#include "platform/base/Log.h"
#include "platform/sound/SoundDevice.h"
#include "platform/sound/SoundFile.h"
#include "platform/storage/Resources.h"

// The game itself counts how long each clip has been playing, so that it behaves the same without a sound device. The
// device only makes the sounds audible.

struct SoundClipData {
  SoundClipData(std::string_view name, SoundFile file) : Name(name), File(std::move(file)) {}
  ~SoundClipData() { ForgetSamples(); }
  SoundClipData(const SoundClipData&) = delete;
  SoundClipData& operator=(const SoundClipData&) = delete;
  void ForgetSamples();

  const std::string Name;
  const SoundFile File;
  bool HasBegunToLoad = false;        // also true after the samples have been loaded
  std::atomic<unsigned> Samples = 0;  // the device's id for the samples; 0 until they are loaded
};

// The state that all copies of a SoundSource share.
struct SoundVoice : std::enable_shared_from_this<SoundVoice> {
  void Play();
  void Silence();
  void Advance(float seconds);
  void UpdateOnDevice();
  void BeginOnDevice();
  SoundDevice::Tone CurrentTone() const;
  SoundClipData* Data() const { return Clip.m_data.get(); }
  bool IsOver() const { return !IsPlaying && !DeviceSound && TimeLeftToBegin <= 0; }

  SoundClip Clip;
  bool Loop = false;
  float Volume = 1, Pitch = 1;
  std::optional<Vec2> Place;

  bool IsPlaying = false;
  float Played = 0;              // the present position in the clip, in seconds
  float TimeLeftToBegin = 0;     // the device must begin the sound within this many seconds, or not at all
  unsigned DeviceSound = 0;      // the device's id for the sound; 0 if it has none
  SoundDevice::Tone DeviceTone;  // volume, pitch, direction and loop that the device uses now
};

namespace {

// How many seconds late a sound may begin. After that it is not played at all, as it would only confuse. Loops are
// never too late.
constexpr float LongestDelay = 0.5f;
// Clips that are longer than this (in seconds) are music. Their samples take much memory, so FreeUnused frees them
// while the music is not playing.
constexpr float LongClip = 10;

struct Output {
  std::map<std::string, std::shared_ptr<SoundClipData>, std::less<>> Clips;  // null for a name without a sound
  std::vector<std::shared_ptr<SoundVoice>> Voices;                           // all sources whose sound is not over
  float MasterVolume = 1;
  Vec2 Listener;
  float Range = 0;
  SoundDevice Device;
  BackgroundThread Worker;
};

Output& TheOutput() {
  static auto* output = new Output;  // never destroyed, because static objects may still hold clips and sources
  return *output;
}

// Opens a sound file, whose samples are only read when they are needed. Returns null if the file is missing or
// cannot be played.
std::shared_ptr<SoundClipData> Load(std::string_view name) {
  const std::string path = Resources::Find(name, {".ogg", ".wav", ".flac"});
  if (path.empty()) {
    Log::Write(LogLevel::Log, "There is no sound \"" + std::string(name) + "\"");
    return nullptr;
  }
  SoundFile file(path);
  if (!file.Error.empty()) {
    Log::Write(LogLevel::Error, path + ": " + file.Error);
    return nullptr;
  }
  return std::make_shared<SoundClipData>(name, std::move(file));
}

float ClampTo01(float value) { return value > 0 ? std::min(value, 1.0f) : 0.0f; }  // 0 for NaN

}  // namespace

void SoundClipData::ForgetSamples() {
  TheOutput().Device.Forget(Samples.exchange(0));
  HasBegunToLoad = false;
}

// Plays the clip from its beginning.
void SoundVoice::Play() {
  Silence();
  if (!Clip) return;
  IsPlaying = true;
  Played = 0;
  // If the device is not ready yet, a loop may begin at any later time, but other sounds only within LongestDelay.
  TimeLeftToBegin = Loop ? std::numeric_limits<float>::infinity() : LongestDelay;
  auto& voices = TheOutput().Voices;
  const bool is_listed = std::ranges::find(voices, this, &std::shared_ptr<SoundVoice>::get) != voices.end();
  if (!is_listed) voices.push_back(shared_from_this());
  if (!Loop) Sound::OnBegin(Clip.Name());
}

void SoundVoice::Silence() {
  TheOutput().Device.End(std::exchange(DeviceSound, 0));
  TimeLeftToBegin = 0;
  IsPlaying = false;
}

// Counts how much of the clip has been played, whether it is audible or not. At its end, the clip stops, unless Loop
// is set.
void SoundVoice::Advance(float seconds) {
  TimeLeftToBegin -= seconds;
  Played += seconds * Pitch;
  if (Played < Clip.Length()) return;
  Played = std::fmod(Played, Clip.Length());
  IsPlaying = IsPlaying && Loop;
  // If SetLoop(false) has ended a loop, TimeLeftToBegin may still be infinite.
  if (!IsPlaying) TimeLeftToBegin = std::min(TimeLeftToBegin, LongestDelay);
}

// Called in each frame. Begins the sound on the device, or tells the device what has changed.
void SoundVoice::UpdateOnDevice() {
  SoundDevice& device = TheOutput().Device;
  if (DeviceSound) {
    // After IsPlaying has become false, the device may need a little longer to finish the sound.
    if (!IsPlaying && device.HasEnded(DeviceSound)) return Silence();
    const SoundDevice::Tone tone = CurrentTone();
    if (DeviceTone == tone) return;
    DeviceTone = tone;
    device.Change(DeviceSound, tone);
  } else if (TimeLeftToBegin > 0 && device.IsOpen()) {
    BeginOnDevice();  // if the samples are not loaded yet, the next frame tries again
  }
}

// Begins the sound on the device. If its samples are not loaded yet, only starts to load them in the background: then
// UpdateOnDevice tries again in each frame until TimeLeftToBegin is over.
void SoundVoice::BeginOnDevice() {
  Output& output = TheOutput();
  SoundClipData& data = *Data();
  if (!data.HasBegunToLoad) {
    data.HasBegunToLoad = true;
    // `owner` keeps `data` alive until the background thread has loaded the samples.
    output.Worker.Run([owner = Clip, &data, &output] { data.Samples = output.Device.Read(data.File); });
  }
  if (!data.Samples) return;  // not loaded yet, or the file cannot be read
  DeviceTone = CurrentTone();
  DeviceSound = output.Device.Begin(data.Samples, DeviceTone);
  TimeLeftToBegin = 0;  // no second attempt, even if Begin has failed because too many sounds are playing
}

// Returns how the sound has to be played now: a sound with a place is quieter the farther it is from the listener, and
// comes from the left or the right.
SoundDevice::Tone SoundVoice::CurrentTone() const {
  const Output& output = TheOutput();
  SoundDevice::Tone tone = {.Volume = Volume * output.MasterVolume, .Pitch = Pitch, .Loop = Loop};
  if (Place && output.Range > 0) {
    const Vec2 offset = (*Place - output.Listener) * (1 / output.Range);  // its length is 1 where the range ends
    tone.Volume *= ClampTo01(1 - offset.Length());
    tone.Side = std::clamp(offset.x, -1.0f, 1.0f);
  }
  return tone;
}

SoundClip::SoundClip(std::string_view name) {
  auto& clips = TheOutput().Clips;
  const auto known = clips.find(name);
  m_data = known != clips.end() ? known->second : clips.emplace(name, Load(name)).first->second;
}

const std::string& SoundClip::Name() const {
  static const std::string none;
  return m_data ? m_data->Name : none;
}

float SoundClip::Length() const { return m_data ? m_data->File.Length() : 0; }

SoundSource::SoundSource() : m_voice(std::make_shared<SoundVoice>()) {}

const SoundClip& SoundSource::Clip() const { return m_voice->Clip; }
void SoundSource::SetClip(SoundClip clip) {
  if (clip == m_voice->Clip) return;
  Stop();
  m_voice->Clip = std::move(clip);
}

void SoundSource::SetLoop(bool loop) { m_voice->Loop = loop; }
void SoundSource::SetVolume(float volume) { m_voice->Volume = ClampTo01(volume); }
float SoundSource::Volume() const { return m_voice->Volume; }
void SoundSource::SetPitch(float pitch) { m_voice->Pitch = pitch > 0.1f ? std::min(pitch, 10.0f) : 0.1f; }
void SoundSource::SetPlace(Vec2 place) { m_voice->Place = place; }

void SoundSource::Play() { m_voice->Play(); }
void SoundSource::Stop() { m_voice->Silence(); }
bool SoundSource::IsPlaying() const { return m_voice->IsPlaying; }

SoundSource Sound::PlayOnce(const SoundClip& clip, float volume, float pitch) {
  SoundSource source;
  source.SetClip(clip);
  source.SetVolume(volume);
  source.SetPitch(pitch);
  source.Play();
  return source;
}

void Sound::SetMasterVolume(float volume) { TheOutput().MasterVolume = ClampTo01(volume); }

void Sound::SetListener(Vec2 place, float range) {
  TheOutput().Listener = place;
  TheOutput().Range = range;
}

// Moves all sounds forward by the given time. A loop whose source is gone ends now, as nobody could stop it any more.
void Sound::Step(float seconds) {
  Output& output = TheOutput();
  for (auto& voice : output.Voices) {
    // The list of voices itself holds one pointer to each voice. Any other pointer belongs to a SoundSource.
    const bool has_source = voice.use_count() > 1;
    if (!has_source && voice->Loop) voice->Silence();
    voice->UpdateOnDevice();
    voice->Advance(seconds);
  }
  std::erase_if(output.Voices, [](auto& voice) { return voice->IsOver(); });
  output.Device.Step();
}

void Sound::SetPaused(bool paused) {
  TheOutput().Worker.Run([paused] { TheOutput().Device.SetPaused(paused); });
}

void Sound::OpenDevice() {
  TheOutput().Worker.Run([] { TheOutput().Device.Open(); });
}

void Sound::CloseDevice() {
  Output& output = TheOutput();
  if (!output.Worker.Finish(LongestDelay)) return;  // The worker still uses the device.
  for (auto& voice : output.Voices) voice->Silence();
  for (auto& [name, clip] : output.Clips) {
    if (clip) clip->ForgetSamples();
  }
  output.Device.Close();
}

// Frees the clips that nobody uses, and the samples of music that is not playing. The samples are loaded again when the
// music plays.
void Sound::FreeUnused() {
  Output& output = TheOutput();
  std::erase_if(output.Clips, [](auto& each) { return each.second && each.second.use_count() == 1; });
  for (auto& [name, clip] : output.Clips) {
    const auto plays_clip = [&clip](auto& voice) { return voice->Data() == clip.get(); };
    const bool is_loaded_music = clip && clip->Samples && clip->File.Length() > LongClip;
    if (is_loaded_music && std::ranges::none_of(output.Voices, plays_clip)) clip->ForgetSamples();
  }
}
