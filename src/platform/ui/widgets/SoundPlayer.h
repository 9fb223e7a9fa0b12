#pragma once

#include <string_view>

#include "platform/scene/Component.h"
#include "platform/sound/Sound.h"

// Plays a sound when it is told to.
class SoundPlayer : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  SoundClip Clip;
  float Volume = 1, Pitch = 1;

  SoundSource Play() const { return Sound::PlayOnce(Clip, Volume, Pitch); }

 private:
  FIELDS(SoundPlayer, Clip, Volume, Pitch)
};

// Fields of templates name a sound as SoundClip does: "Music/Home".
inline bool ReadValue(std::string_view text, SoundClip& clip) {
  clip = text.empty() ? SoundClip() : SoundClip(text);
  return true;
}
