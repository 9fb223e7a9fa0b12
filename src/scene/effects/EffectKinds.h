#pragma once

#include "scene/GameBehaviour.h"
#include "scene/effects/EffectBase.h"

// A bolt from one fighter to another, for as long as both live.
class EffectLightening : public EffectBase {
 public:
  void Create(GameBehaviour& from_bev, GameBehaviour& to_bev);

 private:
  void UpdateEffect() override;

  Ref<Sprite> UISpriteLightening;  // drawn from left to right
  TargetRef m_from_bev, m_to_bev;

  FIELDS(EffectLightening, UISpriteLightening)
};

// Changes the sky and the light of the whole screen.
class EffectSky : public EffectBase {
 private:
  void Start() override;

  Ref<Sprite> UISpriteSky;
  Ref<Widget> UITextureCover;

  OPTIONAL_FIELDS(EffectSky, UISpriteSky, UITextureCover)
};

// Destroys its object, or another, after a while.
class OnSelfDestroy : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  float Duration = 0;  // 0: never
  void SelfDestroy();

 private:
  void Step(float seconds) override;

  Ref<SceneObject> TargetToDestroy;
  float m_cur_tick_time = 0;

  FIELDS(OnSelfDestroy, Duration)
  OPTIONAL_FIELDS(OnSelfDestroy, TargetToDestroy)
};

// Gives the particles on its object their place in the order of drawing.
class ParticleDepthCtl : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  int renderQueue = 3000;
  void UpdateQueue();

 private:
  void Start() override;

  bool runOnlyOnce = false;

  FIELDS(ParticleDepthCtl, renderQueue, runOnlyOnce)
};

// A tap on its object ends the effect.
class ClickToFinishEffect : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void OnClick();

 private:
  void Clicked() override { OnClick(); }

  Ref<EffectBase> OwnerEffect;

  OPTIONAL_FIELDS(ClickToFinishEffect, OwnerEffect)
};
