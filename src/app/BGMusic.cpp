#include "app/BGMusic.h"

#include <algorithm>
#include <utility>

#include "app/scenes/SceneController.h"
#include "model/account/AccountInfo.h"
#include "platform/base/Random.h"

COMPONENT(BGMusic)

namespace {

constexpr float FadeSpeed = 0.3f;  // of full volume, a second
constexpr float RoundsInTurn = 2;

}  // namespace

void BGMusic::Created() {
  if (!Register()) return;
  Listen(UserOption::OnSwitchMusic, [this](bool enabled) { enabled ? PlayBGM() : StopBGM(); });
}

void BGMusic::PlayBGM() {
  const SceneController* scene = SceneController::Current.Get();
  const std::string own = scene ? scene->OwnMusic() : "";
  if (!own.empty()) {
    PlayBattleBGM(own, true);
  } else {
    PlayBGM(scene ? scene->Music() : BGMType(BGMType::Login), true);
  }
}

void BGMusic::PlayBGM(BGMType kind, bool loop) {
  static constexpr std::pair<BGMType::Values, std::vector<std::string> BGMusic::*> kinds[] = {
      {BGMType::Daytime, &BGMusic::AudioClipDaytime},
      {BGMType::Night, &BGMusic::AudioClipNight},
      {BGMType::Fight, &BGMusic::AudioClipFight},
      {BGMType::BossStart, &BGMusic::AudioClipFightBossStart},
      {BGMType::BossLoop, &BGMusic::AudioClipFightBossLoop},
      {BGMType::Login, &BGMusic::AudioClipLogin},
      {BGMType::Map, &BGMusic::AudioClipMap},
      {BGMType::Story, &BGMusic::AudioClipStory}};
  StopBGM();
  for (const auto& [each, pieces] : kinds) {
    if (each != kind || (this->*pieces).empty()) continue;
    m_pieces = this->*pieces;
    std::ranges::rotate(m_pieces, m_pieces.begin() + Random::Shared().Next(0, static_cast<int>(m_pieces.size())));
    Play(SoundClip("Music/" + m_pieces.front()), loop);
  }
}

SoundClip BGMusic::PlayBattleBGM(const std::string& name, bool loop) {
  StopBGM();
  const SoundClip clip("Music/" + name);
  if (clip) Play(clip, loop);
  return clip;
}

void BGMusic::Play(const SoundClip& clip, bool loop) {
  m_audio_source.SetLoop(loop);
  m_audio_source.SetClip(clip);
  m_time_left = clip.Length() * RoundsInTurn;
  const UserOption& option = AccountInfo::Option();
  if (!option.EnableSound() || !option.EnableMusic()) return;
  m_audio_source.SetVolume(0);
  m_audio_source.Play();
}

void BGMusic::StopBGM() {
  m_pieces.clear();
  m_audio_source.Stop();
  m_audio_source.SetClip({});
  Sound::FreeUnused();
}

void BGMusic::Step(float seconds) {
  if (!m_audio_source.IsPlaying()) return;
  const float full = AccountInfo::Option().AudioVolume();
  if (m_pieces.size() > 1) m_time_left -= seconds;
  const float change = seconds * FadeSpeed * (m_time_left * FadeSpeed < full ? -1 : 1);
  m_audio_source.SetVolume(std::min(m_audio_source.Volume() + change, full));
  if (m_time_left > 0) return;
  std::ranges::rotate(m_pieces, m_pieces.begin() + 1);
  Play(SoundClip("Music/" + m_pieces.front()), true);
}
