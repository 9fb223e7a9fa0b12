#include "app/BGMusic.h"

#include <algorithm>
#include <utility>

#include "app/scenes/SceneController.h"
#include "model/account/AccountInfo.h"
#include "platform/base/Random.h"

COMPONENT(BGMusic)

namespace {

constexpr float FadeInSpeed = 0.3f;  // of full volume, a second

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
    const int chosen = Random::Shared().Next(0, static_cast<int>((this->*pieces).size()));
    Play(SoundClip("Music/" + (this->*pieces)[static_cast<std::size_t>(chosen)]), loop);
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
  const UserOption& option = AccountInfo::Option();
  if (!option.EnableSound() || !option.EnableMusic()) return;
  m_audio_source.SetVolume(0);
  m_audio_source.Play();
  m_is_fadein = true;
}

void BGMusic::StopBGM() {
  m_is_fadein = false;
  m_audio_source.Stop();
  m_audio_source.SetClip({});
  Sound::FreeUnused();
}

void BGMusic::Step(float seconds) {
  if (!m_is_fadein) return;
  const float full = AccountInfo::Option().AudioVolume();
  const float volume = std::min(m_audio_source.Volume() + seconds * FadeInSpeed, full);
  m_audio_source.SetVolume(volume);
  m_is_fadein = volume < full;
}
