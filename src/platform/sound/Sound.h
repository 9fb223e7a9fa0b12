#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/base/Event.h"
#include "platform/base/Math.h"

// The sound of a file, or no sound. Its name is that of the file in content/ without the extension: "Music/Fight".
class SoundClip {
 public:
  SoundClip() = default;
  // If the file is missing or cannot be read, the clip is empty, and that is logged once.
  explicit SoundClip(std::string_view name);

  explicit operator bool() const { return m_data != nullptr; }
  bool operator==(const SoundClip&) const = default;
  const std::string& Name() const;
  float Length() const;  // in seconds, at a pitch of 1

 private:
  friend struct SoundVoice;
  std::shared_ptr<struct SoundClipData> m_data;
};

// Plays one clip at a time. All copies control the same source. When the last copy is destroyed, a loop ends, but any
// other clip plays to its end.
class SoundSource {
 public:
  SoundSource();

  const SoundClip& Clip() const;
  void SetClip(SoundClip clip);  // stops the present clip, unless it is the same
  void SetLoop(bool loop);
  void SetVolume(float volume);  // 0 to 1
  void SetPitch(float pitch);    // 2 is twice as fast and an octave higher
  float Volume() const;
  // Lets the sound come from a place in the scene, so that it is quieter the farther the listener is away. Without a
  // place, it is equally loud everywhere.
  void SetPlace(Vec2 place);

  void Play();  // from the beginning
  void Stop();
  bool IsPlaying() const;

 private:
  std::shared_ptr<struct SoundVoice> m_voice;
};

namespace Sound {

// Raised with the name of a clip when it begins to play, but not for loops.
inline Event<const std::string&> OnBegin;

// Plays a clip once. The caller does not have to keep the result. Does nothing if the clip is empty.
SoundSource PlayOnce(const SoundClip& clip, float volume = 1, float pitch = 1);

void SetMasterVolume(float volume);  // for all sounds, 0 to 1
// Sounds with a place are quieter the farther they are from the listener, and silent beyond the range.
void SetListener(Vec2 place, float range);

// Advances all sounds. To be called after each Engine::Frame, with the same number of seconds.
void Step(float seconds);
// Pauses or resumes all sounds, for when the game leaves the screen or comes back.
void SetPaused(bool paused);

// Makes sounds audible, if there is a device. It is opened in the background, as that may take long.
void OpenDevice();
void CloseDevice();

// Frees the memory of clips that nobody uses, and of music that is not playing.
void FreeUnused();

}  // namespace Sound
