/*
 * Plays the scene in which a cart brings a bomb to the rock, and ties it to the order for eggs.
 * TryBreakEgg has the price checked first; the order that comes back goes to m_egg_break, and Bomb
 * runs only if Begin accepts it. Bomb ends with EndEffect, for which the rewards wait.
 */
#include "world/scenery/MineEggBlock.h"

#include "app/Common.h"
#include "platform/ui/Ui.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"

COMPONENT(MineEggBlock)

void MineEggBlock::Created() {
  GameBehaviour::Created();
  PutCartAway();
}

void MineEggBlock::PutCartAway() {
  for (Tween* each : CartTweens()) {
    each->Reset();
    each->Stop();
  }
}

void MineEggBlock::Start() {
  constexpr Vec3 TitlePlace{0, 65, -50};
  GameBehaviour::Start();
  SceneObject* title = HomeManager::Instance ? PrefabTitleBtn.Create(&Object()) : nullptr;
  if (title) title->Position = TitlePlace;
}

// Leaves out the tweens that are not set, so callers can use each pointer without a check. The
// list may be empty.
std::vector<Tween*> MineEggBlock::CartTweens() const {
  std::vector<Tween*> tweens{TweenAlphaCar.Get(), TweenPositionCar.Get(), TweenScaleCar.Get()};
  std::erase(tweens, nullptr);
  return tweens;
}

void MineEggBlock::OnClick() {
  GameBehaviour::OnClick();
  if (!IsBombing() && WorldManager::Instance) WorldManager::Instance->GlideTo(*this);
}

void MineEggBlock::TryBreakEgg(int bomb_id, bool use_bomb, bool group) {
  // Uses the order that CheckPrice passes on, not the arguments, since the player may have
  // accepted an offer to pay with diamonds instead.
  EggBreak::CheckPrice(*this, {bomb_id, use_bomb, group}, [this](EggBreak::Order order) {
    if (m_egg_break.Begin(order)) Run(Bomb());
  });
}

// A cart carries a bomb with a burning fuse to the rock, where the bomb explodes.
Routine MineEggBlock::Bomb() {
  constexpr float SecondsWithoutCart = 2, SecondsAfterExplosion = 0.5f;
  const PooledRef<EffectBase> fuse = EffectManager::CreateEffect(PrefabEffectBinding, BindRoot.Get());
  for (Tween* each : CartTweens()) each->PlayForward();
  co_await Seconds(TweenPositionCar ? TweenPositionCar->Duration : SecondsWithoutCart);

  if (fuse) fuse->RemoveEffect();
  PutCartAway();
  if (EffectManager::CreateEffect(PrefabEffectBomb, Object().Parent(), Object().Position)) {
    Common::CreateCameraShake();
    Common::PlaySound(AudioClipBomb);
    co_await Seconds(SecondsAfterExplosion);
  }
  m_egg_break.EndEffect();  // lets the rewards appear
}
