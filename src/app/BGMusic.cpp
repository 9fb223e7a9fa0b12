#include "app/BGMusic.h"

#include <algorithm>
#include <utility>

#include "app/scenes/SceneController.h"
#include "model/account/AccountInfo.h"
#include "platform/base/Random.h"

COMPONENT(BGMusic)

namespace {

constexpr float FadeSpeed = 0.3f;        // change of the volume per second; full volume is 1
constexpr float RepetitionsOfPiece = 2;  // how often a piece plays before the next one begins

}  // namespace

void BGMusic::Created() {
  if (!RegisterOrDestroy()) return;
  Listen(UserOption::OnSwitchMusic, [this](bool enabled) { enabled ? PlayBGM() : StopBGM(); });
}

void BGMusic::PlayBGM() {
  const SceneController* scene = SceneController::Current.Get();
  const std::string scenes_piece = scene ? scene->OwnMusic() : "";
  if (!scenes_piece.empty()) {
    PlayBattleBGM(scenes_piece, /*loop=*/true);
  } else {
    PlayBGM(scene ? scene->Music() : BGMType(BGMType::Login), /*loop=*/true);
  }
}

// Returns the names of all pieces of one kind.
const std::vector<std::string>& BGMusic::PiecesOf(BGMType kind) const {
  static const std::vector<std::string> none;
  switch (kind) {
    case BGMType::Daytime:
      return AudioClipDaytime;
    case BGMType::Night:
      return AudioClipNight;
    case BGMType::Fight:
      return AudioClipFight;
    case BGMType::BossStart:
      return AudioClipFightBossStart;
    case BGMType::BossLoop:
      return AudioClipFightBossLoop;
    case BGMType::Login:
      return AudioClipLogin;
    case BGMType::Map:
      return AudioClipMap;
    case BGMType::Story:
      return AudioClipStory;
    default:
      return none;
  }
}

// Plays all pieces of one kind in turn, starting with a random one. Stops the music if there are no pieces of that
// kind.
void BGMusic::PlayBGM(BGMType kind, bool loop) {
  StopBGM();
  m_pieces = PiecesOf(kind);
  if (m_pieces.empty()) return;
  const int first = Random::Shared().Next(0, static_cast<int>(m_pieces.size()));
  std::ranges::rotate(m_pieces, m_pieces.begin() + first);
  PlayFirstPiece(loop);
}

void BGMusic::PlayFirstPiece(bool loop) { Play(SoundClip("Music/" + m_pieces.front()), loop); }

SoundClip BGMusic::PlayBattleBGM(const std::string& name, bool loop) {
  StopBGM();
  const SoundClip clip("Music/" + name);
  if (clip) Play(clip, loop);
  return clip;
}

// Makes the clip the current piece, and plays it unless the player has switched off sound or music.
void BGMusic::Play(const SoundClip& clip, bool loop) {
  m_audio_source.SetLoop(loop);
  m_audio_source.SetClip(clip);
  m_until_next_piece = clip.Length() * RepetitionsOfPiece;
  const UserOption& option = AccountInfo::Option();
  if (!option.EnableSound() || !option.EnableMusic()) return;
  m_audio_source.SetVolume(0);  // Step fades it in
  m_audio_source.Play();
}

void BGMusic::StopBGM() {
  m_pieces.clear();
  m_audio_source.Stop();
  m_audio_source.SetClip({});
  Sound::FreeUnused();
}

// Fades the current piece in. If several pieces take turns, fades it out before the next one begins.
void BGMusic::Step(float seconds) {
  if (!m_audio_source.IsPlaying()) return;
  const bool has_several_pieces = m_pieces.size() > 1;
  if (has_several_pieces) m_until_next_piece -= seconds;  // a single piece has no next one

  const float full_volume = AccountInfo::Option().AudioVolume();
  // The piece begins to fade out when the remaining time is just enough to reach silence.
  const bool is_fading_out = m_until_next_piece * FadeSpeed < full_volume;
  const float change = seconds * FadeSpeed * (is_fading_out ? -1 : 1);
  m_audio_source.SetVolume(std::min(m_audio_source.Volume() + change, full_volume));

  if (m_until_next_piece > 0) return;
  std::ranges::rotate(m_pieces, m_pieces.begin() + 1);  // puts the piece that has just played behind all others
  PlayFirstPiece(/*loop=*/true);
}
