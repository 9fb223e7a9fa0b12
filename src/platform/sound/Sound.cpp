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

// How long a clip plays is told by the frame's clock alone, so that the game runs alike with and without a device. The
// device only follows: it begins a sound as soon as it can, and lets it ring out.

struct SoundClipData {
  SoundClipData(std::string_view name, SoundFile file) : Name(name), File(std::move(file)) {}
  ~SoundClipData() { ForgetSamples(); }
  SoundClipData(const SoundClipData&) = delete;
  SoundClipData& operator=(const SoundClipData&) = delete;
  void ForgetSamples();

  const std::string Name;
  const SoundFile File;
  bool IsAskedFor = false;
  std::atomic<unsigned> Samples = 0;  // on the device, once they are read
};

struct SoundVoice : std::enable_shared_from_this<SoundVoice> {
  void Play();
  void Silence();
  void Advance(float seconds);
  void FollowOnDevice();
  SoundDevice::Tone CurrentTone() const;
  SoundClipData* Data() const { return Clip.m_data.get(); }
  bool IsOver() const { return !IsPlaying && !Heard && Patience <= 0; }

  SoundClip Clip;
  bool Loop = false;
  float Volume = 1, Pitch = 1;
  std::optional<Vec2> Place;

  bool IsPlaying = false;
  float Played = 0;    // seconds of the clip
  float Patience = 0;  // seconds left to begin on the device
  unsigned Heard = 0;  // on the device
  SoundDevice::Tone Tone;
};

namespace {

// A sound that comes later than this, in seconds, would only confuse.
constexpr float TooLate = 0.5f;
// Clips longer than this, in seconds, are music: worth reading again rather than keeping.
constexpr float LongClip = 10;

struct Output {
  std::map<std::string, std::shared_ptr<SoundClipData>, std::less<>> Clips;  // none for a name without a sound
  std::vector<std::shared_ptr<SoundVoice>> Voices;                           // that play or ring out
  float MasterVolume = 1;
  Vec2 Listener;
  float Range = 0;
  SoundDevice Device;
  BackgroundThread Worker;
};

Output& TheOutput() {
  static auto* output = new Output;  // never destroyed: clips and sources may outlive everything else
  return *output;
}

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

float Within01(float value) { return value > 0 ? std::min(value, 1.0f) : 0.0f; }  // not a number is 0

}  // namespace

void SoundClipData::ForgetSamples() {
  TheOutput().Device.Forget(Samples.exchange(0));
  IsAskedFor = false;
}

void SoundVoice::Play() {
  Silence();
  if (!Clip) return;
  IsPlaying = true;
  Played = 0;
  Patience = Loop ? std::numeric_limits<float>::infinity() : TooLate;
  auto& voices = TheOutput().Voices;
  if (std::ranges::find(voices, this, &std::shared_ptr<SoundVoice>::get) == voices.end()) {
    voices.push_back(shared_from_this());
  }
  if (!Loop) Sound::OnBegin(Clip.Name());
}

void SoundVoice::Silence() {
  TheOutput().Device.End(std::exchange(Heard, 0));
  Patience = 0;
  IsPlaying = false;
}

void SoundVoice::Advance(float seconds) {
  Patience -= seconds;
  Played += seconds * Pitch;
  if (Played < Clip.Length()) return;
  Played = std::fmod(Played, Clip.Length());
  IsPlaying = IsPlaying && Loop;
  if (!IsPlaying) Patience = std::min(Patience, TooLate);  // a loop that was let go
}

// Begins on the device when the samples are there, and ends there once it has rung out.
void SoundVoice::FollowOnDevice() {
  Output& output = TheOutput();
  if (Heard) {
    if (!IsPlaying && output.Device.HasEnded(Heard)) return Silence();
    if (Tone != CurrentTone()) output.Device.Change(Heard, Tone = CurrentTone());
  } else if (Patience > 0 && output.Device.IsOpen()) {
    SoundClipData& clip = *Data();
    if (!std::exchange(clip.IsAskedFor, true)) {
      output.Worker.Run([held = Clip, &clip, &output] { clip.Samples = output.Device.Read(clip.File); });
    }
    if (!clip.Samples) return;
    Heard = output.Device.Begin(clip.Samples, Tone = CurrentTone());
    Patience = 0;
  }
}

SoundDevice::Tone SoundVoice::CurrentTone() const {
  const Output& output = TheOutput();
  SoundDevice::Tone tone = {.Volume = Volume * output.MasterVolume, .Pitch = Pitch, .Loop = Loop};
  if (Place && output.Range > 0) {
    const Vec2 offset = (*Place - output.Listener) * (1 / output.Range);
    tone.Volume *= Within01(1 - offset.Length());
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
void SoundSource::SetVolume(float volume) { m_voice->Volume = Within01(volume); }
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

void Sound::SetMasterVolume(float volume) { TheOutput().MasterVolume = Within01(volume); }

void Sound::SetListener(Vec2 place, float range) {
  TheOutput().Listener = place;
  TheOutput().Range = range;
}

void Sound::Step(float seconds) {
  for (auto& voice : TheOutput().Voices) {
    const bool is_forgotten = voice.use_count() == 1;
    if (is_forgotten && voice->Loop) voice->Silence();
    voice->FollowOnDevice();
    voice->Advance(seconds);
  }
  std::erase_if(TheOutput().Voices, [](auto& voice) { return voice->IsOver(); });
  TheOutput().Device.Step();
}

void Sound::SetPaused(bool paused) {
  TheOutput().Worker.Run([paused] { TheOutput().Device.SetPaused(paused); });
}

void Sound::OpenDevice() {
  TheOutput().Worker.Run([] { TheOutput().Device.Open(); });
}

void Sound::CloseDevice() {
  Output& output = TheOutput();
  if (!output.Worker.Finish(TooLate)) return;  // the device hangs, and ends with the program
  for (auto& voice : output.Voices) voice->Silence();
  for (auto& [name, clip] : output.Clips) {
    if (clip) clip->ForgetSamples();
  }
  output.Device.Close();
}

void Sound::FreeUnused() {
  Output& output = TheOutput();
  std::erase_if(output.Clips, [](auto& each) { return each.second && each.second.use_count() == 1; });
  for (auto& [name, clip] : output.Clips) {
    const auto plays = [&clip](auto& voice) { return voice->Data() == clip.get(); };
    if (clip && clip->Samples && clip->File.Length() > LongClip && std::ranges::none_of(output.Voices, plays)) {
      clip->ForgetSamples();
    }
  }
}
