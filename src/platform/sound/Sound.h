#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "platform/base/Event.h"
#include "platform/base/Math.h"

// A recorded sound, by the name of its file under content/ without extension: "Music/Home". Empty when there is none.
class SoundClip {
 public:
  SoundClip() = default;
  // A file that is missing or no sound gives an empty clip and one line in the log.
  explicit SoundClip(std::string_view name);

  explicit operator bool() const { return m_data != nullptr; }
  bool operator==(const SoundClip&) const = default;
  const std::string& Name() const;
  float Length() const;  // in seconds, at a pitch of 1

 private:
  friend struct SoundVoice;
  std::shared_ptr<struct SoundClipData> m_data;
};

// Plays one clip at a time. Copies are the same source. Once the last of them is gone a loop ends, while anything else
// rings out. Without a sound device, clips play just as long, unheard.
class SoundSource {
 public:
  SoundSource();

  const SoundClip& Clip() const;
  void SetClip(SoundClip clip);  // stops the one before, unless it is the same
  void SetLoop(bool loop);
  void SetVolume(float volume);  // 0 to 1
  void SetPitch(float pitch);    // 1 as recorded, 2 twice as fast and an octave higher
  float Volume() const;
  // The sound comes from there, seen from the listener. Without a place it is heard everywhere alike.
  void SetPlace(Vec2 place);

  void Play();  // from the beginning
  void Stop();
  bool IsPlaying() const;

 private:
  std::shared_ptr<struct SoundVoice> m_voice;
};

namespace Sound {

// A sound begins, by the name of its clip. Not of loops: these belong to a place.
inline Event<const std::string&> OnBegin;

// Plays a clip once. Nobody has to keep the source; an empty clip gives one that does not play.
SoundSource PlayOnce(const SoundClip& clip, float volume = 1, float pitch = 1);

void SetMasterVolume(float volume);  // of everything, 0 to 1
// Sounds with a place grow quieter away from the listener, and are silent beyond the range.
void SetListener(Vec2 place, float range);

// Once a frame, with the seconds of real time since the last one.
void Step(float seconds);
// The game is in the background: nothing sounds until it is back.
void SetPaused(bool paused);

// From now on sounds are heard, if there is a device. To be called after the first picture, as a device may be slow to
// open; that and the reading of clips happens in the background.
void OpenDevice();
// The last act of the sounds.
void CloseDevice();

// Frees the memory of clips that nobody holds, and of music that does not play.
void FreeUnused();

}  // namespace Sound
