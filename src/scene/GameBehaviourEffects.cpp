#include <algorithm>

#include "app/Common.h"
#include "model/account/AccountInfo.h"
#include "scene/GameBehaviour.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "world/WorldManager.h"

// The effects and sounds of a scene object.

namespace {

void RemoveEffects(std::vector<Ref<EffectBase>>& effects) {
  for (const Ref<EffectBase>& each : std::exchange(effects, {})) {
    if (each) each->RemoveEffect();
  }
}

// When armies meet, nobody could read the numbers of all hits.
bool HasRoomForNumber() {
  constexpr int MostInAFrame = 4;
  static long frame = 0;
  static int shown = 0;
  if (std::exchange(frame, Engine::FrameNumber()) != Engine::FrameNumber()) shown = 0;
  return ++shown <= MostInAFrame;
}

}  // namespace

EffectBase* GameBehaviour::CreateEffectAt(const TemplateBase& effect, SceneObject* point) {
  EffectBase* created = EffectManager::CreateEffect(effect, point ? point : &Object());
  if (created && !point) created->Object().Position = effect.Original()->Position + Vec3{BodyRect.x / 2, 0, 0};
  return created;
}

void GameBehaviour::PlayEffectIdle() {
  CloseEffectIdle();
  if (!WorldManager::Instance) return;
  m_effect_idle_list.push_back(CreateEffectAt(PrefabEffectIdle, IdlePoint.Get()));
  if (Idle2Point) m_effect_idle_list.push_back(CreateEffectAt(PrefabEffectIdle2, Idle2Point.Get()));
}

void GameBehaviour::CloseEffectIdle() { RemoveEffects(m_effect_idle_list); }

void GameBehaviour::PlayEffectDestroy() {
  if (!m_effect_destroy) m_effect_destroy = CreateEffectAt(PrefabEffectDestroy, DestroyPoint.Get());
}

void GameBehaviour::FloatUpHurt(float amount, bool big) {
  constexpr float Spacing = 18;
  const Common* common = Common::Instance.Get();
  if (!common || (!HasRoomForNumber() && !big)) return;
  EffectBase* number = EffectManager::CreateEffect(
      big ? common->PrefabEffectFloatDamageBig : common->PrefabEffectFloatDamage, &Object());
  if (!number) return;
  number->UpdateDamage(amount);
  std::erase_if(m_floatup_hurts, [](const Ref<EffectBase>& each) { return !each || each->IsDying(); });
  m_floatup_hurts.push_back(number);
  auto step = static_cast<float>(m_floatup_hurts.size());
  for (const Ref<EffectBase>& each : m_floatup_hurts) {
    each->Object().Position = GetFloatUpPosition() + Vec3{0, step-- * Spacing, 0};
  }
}

void GameBehaviour::ClearFloatUpHurts() { RemoveEffects(m_floatup_hurts); }

Vec3 GameBehaviour::GetFloatUpPosition() const {
  constexpr float AboveBody = 10, Highest = 400;
  const float height = AsAvatar() ? AsAvatar()->TopOfHead() : BodyRect.y;
  return {IsBuilding() ? BodyRect.x / 2 : 0, std::min(height + AboveBody, Highest), 0};
}

void GameBehaviour::PlaySound(const SoundClip& clip, bool loop) {
  if (!clip || (m_audio_source && m_audio_source->Clip() == clip && m_audio_source->IsPlaying())) return;
  if (!m_audio_source) {
    m_audio_source.emplace();
    Listen(AccountInfo::OnEnableSound, &GameBehaviour::OnAccountEnableSound);
  }
  if (IsBuilding()) m_audio_source->SetPlace(Object().WorldPlacement()({BodyRect.x / 2, 0}));
  m_audio_source->SetClip(clip);
  m_audio_source->SetLoop(loop);
  m_audio_source->SetPitch(AccountInfo::Option().AudioPitch());
  OnAccountEnableSound(AccountInfo::Option().EnableSound());
  m_audio_source->Play();
}

void GameBehaviour::StopSound() {
  if (m_audio_source) m_audio_source->Stop();
}

void GameBehaviour::OnAccountEnableSound(bool enabled) { m_audio_source->SetVolume(enabled ? 1 : 0); }
