#pragma once

#include <string>
#include <vector>

#include "app/Singleton.h"
#include "platform/base/Enum.h"
#include "platform/sound/Sound.h"

// The music player: one piece at a time, in a loop, faded in from silence. Where a place has several, they take turns.
// It plays only while the player's sound is on.
class BGMusic : public Singleton<BGMusic> {
 public:
  ENUM(BGMType, None, Daytime, Night, Rain, Snow, Fight, BossStart, BossLoop, Login, Map, Story)

  // The scene's own piece, or else a random one of the kind that fits it, from the beginning.
  void PlayBGM();
  void PlayBGM(BGMType kind, bool loop);
  // The piece "Music/<name>". Empty, and silence, when there is none.
  SoundClip PlayBattleBGM(const std::string& name, bool loop);
  void StopBGM();
  const SoundClip& CurClip() const { return m_audio_source.Clip(); }  // chosen, though perhaps not heard

 private:
  void Created() override;
  void Step(float seconds) override;
  void Play(const SoundClip& clip, bool loop);

  // The pieces for each kind, set on the template: names in content/Music
  std::vector<std::string> AudioClipDaytime, AudioClipNight, AudioClipFight, AudioClipFightBossStart,
      AudioClipFightBossLoop, AudioClipLogin, AudioClipMap, AudioClipStory;

  SoundSource m_audio_source;
  std::vector<std::string> m_pieces;  // that take turns, beginning with the one that plays
  float m_time_left = 0;              // of its turn, in seconds

  FIELDS(BGMusic, AudioClipDaytime, AudioClipNight, AudioClipFight, AudioClipFightBossStart, AudioClipFightBossLoop,
         AudioClipLogin, AudioClipMap, AudioClipStory)
};
