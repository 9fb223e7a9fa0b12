#pragma once

#include <string_view>

#include "platform/scene/Component.h"
#include "platform/sound/Sound.h"

// Plays a sound when code calls Play. An XML template can set the sound's name, volume and pitch.
class SoundPlayer : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  SoundClip Clip;
  float Volume = 1, Pitch = 1;

  SoundSource Play() const { return Sound::PlayOnce(Clip, Volume, Pitch); }

 private:
  FIELDS(SoundPlayer, Clip, Volume, Pitch)
};

// Lets templates set fields of the type SoundClip by the name of the sound, such as "Sounds/Select".
inline bool ReadValue(std::string_view text, SoundClip& clip) {
  clip = text.empty() ? SoundClip() : SoundClip(text);
  return true;
}
