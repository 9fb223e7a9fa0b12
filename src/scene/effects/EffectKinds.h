#pragma once

#include "scene/GameBehaviour.h"
#include "scene/effects/EffectBase.h"

// A flash of lightning between two fighters. It follows them, and ends when one of them dies.
class EffectLightening : public EffectBase {
 public:
  void Create(GameBehaviour& from_bev, GameBehaviour& to_bev);

 private:
  void UpdateEffect() override;

  Ref<Sprite> UISpriteLightening;  // its picture points from left to right
  TargetRef m_from_bev, m_to_bev;

  FIELDS(EffectLightening, UISpriteLightening)
};

// Covers the upper edge of the screen with a sky, and the whole screen with a tint if the template has one.
class EffectSky : public EffectBase {
 private:
  void Start() override;

  Ref<Sprite> UISpriteSky;
  Ref<Widget> UITextureCover;

  OPTIONAL_FIELDS(EffectSky, UISpriteSky, UITextureCover)
};

// Destroys an object after a while.
class OnSelfDestroy : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  float Duration = 0;  // seconds until this component calls SelfDestroy; if 0, it never does so by itself
  void SelfDestroy();  // destroys TargetToDestroy or, if that is null, the object that has this component

 private:
  void Step(float seconds) override;

  Ref<SceneObject> TargetToDestroy;
  float m_cur_tick_time = 0;

  FIELDS(OnSelfDestroy, Duration)
  OPTIONAL_FIELDS(OnSelfDestroy, TargetToDestroy)
};

// Sets the draw order of the particles on the object that has this component.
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

// Ends the effect OwnerEffect when the player taps on the object that has this component.
class ClickToFinishEffect : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  void OnClick();

 private:
  void Clicked() override { OnClick(); }

  Ref<EffectBase> OwnerEffect;

  OPTIONAL_FIELDS(ClickToFinishEffect, OwnerEffect)
};
