#include "platform/sound/SoundDevice.h"

#define AL_ALEXT_PROTOTYPES
#include <al.h>
#include <alc.h>
#include <alext.h>

#include <chrono>
#include <cmath>
#include <thread>
#include <vector>

#include "platform/base/Log.h"
#include "platform/sound/SoundFile.h"

namespace {

// Cutting off a sound would make a click. So it is made silent first, for which the device needs a moment.
constexpr int FramesToFade = 4;
constexpr auto TimeToFade = std::chrono::milliseconds(60);

}  // namespace

void SoundDevice::Open() {
  ALCdevice* device = alcOpenDevice(nullptr);
  ALCcontext* context = device ? alcCreateContext(device, nullptr) : nullptr;
  m_device = device;
  m_context = context;
  m_is_open = context && alcMakeContextCurrent(context);
  if (!m_is_open) Log::Write(LogLevel::Warning, "There is no sound device: the game is silent");
}

// Waits until the last sounds have faded out, and closes the device.
void SoundDevice::Close() {
  if (!m_fading.empty()) std::this_thread::sleep_for(TimeToFade);
  for (const FadingSound& each : m_fading) alDeleteSources(1, &each.Sound);
  m_fading.clear();
  FreeForgottenSamples();
  m_is_open = false;
  alcMakeContextCurrent(nullptr);
  if (m_context) alcDestroyContext(static_cast<ALCcontext*>(m_context));
  if (m_device) alcCloseDevice(static_cast<ALCdevice*>(m_device));
  m_context = m_device = nullptr;
}

void SoundDevice::SetPaused(bool paused) {
  if (m_is_open) (paused ? alcDevicePauseSOFT : alcDeviceResumeSOFT)(static_cast<ALCdevice*>(m_device));
}

// Loads the samples of a file into a buffer of the device. Returns the number of the buffer, or 0 if the file cannot be
// read.
unsigned SoundDevice::Read(const SoundFile& file) {
  const std::vector<std::int16_t> samples = file.ReadSamples();
  if (samples.empty()) {
    Log::Write(LogLevel::Error, file.Path + ": the sound cannot be read");
    return 0;
  }
  ALuint buffer = 0;
  alGenBuffers(1, &buffer);
  alBufferData(buffer, file.Channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
               static_cast<ALsizei>(samples.size() * sizeof(samples[0])), file.Rate);
  return buffer;
}

void SoundDevice::Forget(unsigned samples) {
  const std::lock_guard lock(m_lock);
  if (samples) m_forgotten.push_back(samples);
}

void SoundDevice::FreeForgottenSamples() {
  const std::lock_guard lock(m_lock);
  if (m_forgotten.empty()) return;
  alDeleteBuffers(static_cast<ALsizei>(m_forgotten.size()), m_forgotten.data());
  m_forgotten.clear();
}

// Plays samples that Read has loaded. Returns a number with which the other functions can change or end this sound, or
// 0 if it cannot be played.
unsigned SoundDevice::Begin(unsigned samples, const Tone& tone) {
  if (!samples || !m_is_open) return 0;
  ALuint source = 0;
  alGenSources(1, &source);
  if (!source) return 0;
  alSourcei(source, AL_BUFFER, static_cast<ALint>(samples));
  alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);  // positions are relative to the listener
  Change(source, tone);
  alSourcePlay(source);
  return source;
}

void SoundDevice::Change(unsigned sound, const Tone& tone) {
  if (!sound) return;
  alSourcef(sound, AL_GAIN, tone.Volume);
  alSourcef(sound, AL_PITCH, tone.Pitch);
  alSourcei(sound, AL_LOOPING, tone.Loop);
  // Places the sound on a half circle around the listener, so that the distance is always 1 and has no effect on the
  // volume.
  alSource3f(sound, AL_POSITION, tone.Side, 0, -std::sqrt(1 - tone.Side * tone.Side));
}

bool SoundDevice::HasEnded(unsigned sound) const {
  ALint state = AL_STOPPED;
  if (sound) alGetSourcei(sound, AL_SOURCE_STATE, &state);
  return state == AL_STOPPED;
}

void SoundDevice::End(unsigned sound) {
  if (!sound) return;
  alSourcef(sound, AL_GAIN, 0);
  m_fading.push_back({sound, HasEnded(sound) ? 0 : FramesToFade});
}

// Deletes the sounds that have faded out, and then the samples that are no longer needed.
void SoundDevice::Step() {
  std::erase_if(m_fading, [](FadingSound& each) {
    if (--each.FramesLeft > 0) return false;
    alDeleteSources(1, &each.Sound);  // also stops the sound
    return true;
  });
  if (m_fading.empty() && m_is_open) FreeForgottenSamples();
}
