#include "scene/effects/EffectKinds.h"

#include <cmath>
#include <numbers>

#include "platform/draw/Screen.h"

COMPONENT(EffectLightening)
COMPONENT(EffectSky)
COMPONENT(OnSelfDestroy)
COMPONENT(ParticleDepthCtl)
COMPONENT(ClickToFinishEffect)

void EffectLightening::Create(GameBehaviour& from_bev, GameBehaviour& to_bev) {
  if (!UISpriteLightening) return;
  UISpriteLightening->SetPivot(Anchor::Left);
  UISpriteLightening->Object().Position = {};
  m_from_bev = &from_bev;
  m_to_bev = &to_bev;
  UpdateEffect();
}

// Stretches the picture between the two fighters. It begins at the point where hits on the first fighter are shown
// (HitPosInWorld), and ends in the middle of the second fighter's body.
void EffectLightening::UpdateEffect() {
  if (!m_from_bev || !m_to_bev || m_from_bev->CurHP() <= 0 || m_to_bev->CurHP() <= 0) return RemoveEffect();
  const Vec3 from = m_from_bev->HitPosInWorld(), to = m_to_bev->DrawnPos() + Vec3{0, m_to_bev->BodyRect.y / 2, 0};
  const Vec2 way{to.x - from.x, to.y - from.y};
  Object().Position = from;
  UISpriteLightening->SetWidth(way.Length());
  UISpriteLightening->Object().Rotation = std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
}

// Makes the picture of the sky as wide as the screen and puts it at the upper edge. Stretches the tint, UITextureCover,
// over the whole screen.
void EffectSky::Start() {
  constexpr float PictureWidth = 256, AboveTheEdge = 6;
  EffectBase::Start();
  const Vec2 screen = Screen::Units();
  if (UISpriteSky) {
    const float scale = screen.x / PictureWidth;
    UISpriteSky->Object().Scale = {scale, scale, 1};
    UISpriteSky->Object().Position = {0, screen.y / 2 + AboveTheEdge, 0};
  }
  if (UITextureCover) UITextureCover->SetSize(std::ceil(screen.x), screen.y);
}

void OnSelfDestroy::Step(float seconds) {
  if (Duration > 0 && (m_cur_tick_time += seconds) >= Duration) SelfDestroy();
}

void OnSelfDestroy::SelfDestroy() {
  SetOn(false);
  (TargetToDestroy ? *TargetToDestroy : Object()).Destroy();
}

void ParticleDepthCtl::Start() {
  UpdateQueue();
  if (runOnlyOnce) SetOn(false);
}

void ParticleDepthCtl::UpdateQueue() {
  if (Renderer* look = Get<Renderer>()) look->RenderQueue = renderQueue;
}

void ClickToFinishEffect::OnClick() {
  if (!OwnerEffect) return;
  if (OwnerEffect->Duration > 0) {
    // Makes the effect as old as its full duration, so that it ends as usual and raises its events.
    OwnerEffect->SetLifeTime(OwnerEffect->Duration);
  } else {
    OwnerEffect->RemoveEffect();
  }
}
