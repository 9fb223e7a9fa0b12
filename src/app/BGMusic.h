#pragma once

#include <string>
#include <vector>

#include "app/Singleton.h"
#include "platform/base/Enum.h"
#include "platform/sound/Sound.h"

// Plays the background music. If a kind of scene has several pieces, they take turns.
class BGMusic : public Singleton<BGMusic> {
 public:
  ENUM(BGMType, None, Daytime, Night, Rain, Snow, Fight, BossStart, BossLoop, Login, Map, Story)

  // Plays the current scene's own piece of music or, if it has none, music of the scene's BGMType.
  void PlayBGM();
  void PlayBGM(BGMType kind, bool loop);
  // Plays the file content/Music/<name>.ogg. If there is none, returns an empty clip and plays nothing.
  SoundClip PlayBattleBGM(const std::string& name, bool loop);
  void StopBGM();
  // The current piece, even if it does not play because sound or music was off when it began. Empty after StopBGM.
  const SoundClip& CurClip() const { return m_audio_source.Clip(); }

 private:
  void Created() override;
  void Step(float seconds) override;
  const std::vector<std::string>& PiecesOf(BGMType kind) const;  // empty if there is no music of that kind
  void PlayFirstPiece(bool loop);
  void Play(const SoundClip& clip, bool loop);

  // The pieces for each kind of music, as names of files in content/Music, without ".ogg"
  std::vector<std::string> AudioClipDaytime, AudioClipNight, AudioClipFight, AudioClipFightBossStart,
      AudioClipFightBossLoop, AudioClipLogin, AudioClipMap, AudioClipStory;

  SoundSource m_audio_source;
  std::vector<std::string> m_pieces;  // the pieces of music that take turns, the current one first
  float m_until_next_piece = 0;       // seconds until the next piece begins

  FIELDS(BGMusic, AudioClipDaytime, AudioClipNight, AudioClipFight, AudioClipFightBossStart, AudioClipFightBossLoop,
         AudioClipLogin, AudioClipMap, AudioClipStory)
};
