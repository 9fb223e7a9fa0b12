#include <algorithm>

#include "app/Common.h"
#include "model/account/AccountInfo.h"
#include "scene/GameBehaviour.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "scene/effects/UIFloatUpText.h"
#include "world/WorldManager.h"

namespace {

void RemoveEffects(std::vector<Ref<EffectBase>>& effects) {
  for (const Ref<EffectBase>& each : std::exchange(effects, {})) {
    if (each) each->RemoveEffect();
  }
}

constexpr float WidthOfNumber = 72, WidthOfTip = 150;

// A number or text that has appeared just now and still covers the place where it began to rise.
struct FreshText {
  Ref<SceneObject> Object;
  Vec3 Place;
  float Width;
  bool IsBig;
  double RisenAt;  // from this time on, the text is no longer in the way of new ones
};

std::vector<FreshText>& FreshTexts() {
  static std::vector<FreshText> texts;
  std::erase_if(texts, [](const FreshText& each) { return !each.Object || Engine::Time() >= each.RisenAt; });
  return texts;
}

// Whether a new text at `place` would be readable. Texts must not overlap, except that a big one may cover small ones.
bool HasRoomForText(const Vec3& place, float width, bool big) {
  constexpr float Height = 48;
  return std::ranges::none_of(FreshTexts(), [&](const FreshText& other) {
    const Vec3 distance = other.Place - place;
    const bool overlaps = std::abs(distance.x) < (other.Width + width) / 2 && std::abs(distance.y) < Height;
    return overlaps && (other.IsBig || !big);
  });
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

// Shows the damage as a number that rises above the body, unless a text that has just appeared there is in the way.
void GameBehaviour::FloatUpHurt(float amount, bool big) {
  constexpr double UntilRisen = 0.25;  // seconds until the text is no longer in the way of new ones
  const Common* common = Common::Instance.Get();
  const Vec3 place = DrawnPos() + GetFloatUpPosition();
  if (!common || !HasRoomForText(place, WidthOfNumber, big)) return;
  const auto& effect = big ? common->PrefabEffectFloatDamageBig : common->PrefabEffectFloatDamage;
  EffectBase* number = EffectManager::CreateEffect(effect, &Object());
  if (!number) return;
  number->UpdateDamage(amount);
  FreshTexts().push_back({.Object = number->Object(),
                          .Place = place,
                          .Width = WidthOfNumber,
                          .IsBig = big,
                          .RisenAt = Engine::Time() + UntilRisen});
  m_floatup_hurts.push_back(number);
  StackFloatUpHurts();  // moves the older numbers up
}

// Puts the damage numbers that still float above this object one above the other, the newest at the bottom.
void GameBehaviour::StackFloatUpHurts() {
  constexpr float Spacing = 18;
  std::erase_if(m_floatup_hurts, [](const Ref<EffectBase>& each) { return !each || each->IsDying(); });
  auto line = static_cast<float>(m_floatup_hurts.size());
  for (const Ref<EffectBase>& each : m_floatup_hurts) {
    each->Object().Position = GetFloatUpPosition() + Vec3{0, line * Spacing, 0};
    --line;
  }
}

// Lets texts such as "HP+12" rise from the body. Does nothing if there is no room for them.
void GameBehaviour::FloatUpTips(const std::vector<std::string>& tips, const Color& color) {
  constexpr double UntilRisen = 0.35;  // seconds until the text is no longer in the way of new ones
  constexpr float NoNumber = 0;        // shows only the text, without a count
  const Vec3 above{0, 0.8f * BodyRect.y, 0}, place = DrawnPos() + above;
  if (!HasRoomForText(place, WidthOfTip, /*big=*/true)) return;
  for (const std::string& tip : tips) {  // each tip moves the older ones up
    const UIFloatUpText* text = Common::CreateFloatUpTextBig(this, &Object(), above, color, tip, NoNumber);
    if (text) {
      FreshTexts().push_back({.Object = text->Object(),
                              .Place = place,
                              .Width = WidthOfTip,
                              .IsBig = true,
                              .RisenAt = Engine::Time() + UntilRisen});
    }
  }
}

// Removes all rising numbers and texts. Otherwise they would still be visible when this object comes back from its pool
// as another unit.
void GameBehaviour::ClearFloatUpHurts() {
  RemoveEffects(m_floatup_hurts);
  for (UIFloatUpText* each : Object().AllBelow<UIFloatUpText>()) each->CloseUI();
}

Vec3 GameBehaviour::GetFloatUpPosition() const {
  constexpr float AboveBody = 10, MaxHeight = 400;
  const float height = AsAvatar() ? AsAvatar()->TopOfHead() : BodyRect.y;
  return {IsBuilding() ? BodyRect.x / 2 : 0, std::min(height + AboveBody, MaxHeight), 0};
}

// Replaces the sound that this object plays now. Does nothing if the same clip is playing already.
void GameBehaviour::PlaySound(const SoundClip& clip, bool loop) {
  const bool is_playing = m_audio_source && m_audio_source->Clip() == clip && m_audio_source->IsPlaying();
  if (!clip || is_playing) return;
  const bool is_first_sound = !m_audio_source;
  if (is_first_sound) {
    m_audio_source.emplace();
    Listen(AccountInfo::OnEnableSound, &GameBehaviour::OnAccountEnableSound);
  }
  // The sound comes from the middle of the building, and gets quieter with the distance to the camera.
  if (IsBuilding()) m_audio_source->SetPlace(Object().WorldPlacement()({BodyRect.x / 2, 0}));
  m_audio_source->SetClip(clip);
  m_audio_source->SetLoop(loop);
  m_audio_source->SetPitch(AccountInfo::Option().AudioPitch());
  OnAccountEnableSound(AccountInfo::Option().EnableSound());  // mutes the sound if the player has turned sounds off
  m_audio_source->Play();
}

void GameBehaviour::StopSound() {
  if (m_audio_source) m_audio_source->Stop();
}

void GameBehaviour::OnAccountEnableSound(bool enabled) { m_audio_source->SetVolume(enabled ? 1 : 0); }
