#pragma once

#include <string>

#include "platform/ui/motion/Tween.h"
#include "scene/GameBehaviour.h"
#include "world/scenery/EggBreak.h"

// The rock with eggs in the player's village. A cart brings the bomb that breaks an egg or a group of eggs.
class MineEggBlock : public GameBehaviour {
 public:
  // Raised with true when the player begins to break eggs, at this rock or in the god hall, and with false at the end.
  static inline Event<bool /*start*/> OnMineEggBlockBombing;

  void TryBreakEgg(int bomb_id, bool use_bomb, bool group);
  bool IsBombing() const { return m_egg_break.IsShowingEffect(); }
  void OnClick() override;

 private:
  void Created() override;
  void Start() override;
  Routine Bomb();
  void PutCartAway();
  std::vector<Tween*> CartTweens() const;

  Template<SceneObject> PrefabTitleBtn, PrefabEffectBinding, PrefabEffectBomb;
  Ref<SceneObject> BindRoot;
  Ref<TweenAlpha> TweenAlphaCar;
  Ref<TweenPosition> TweenPositionCar;
  Ref<TweenScale> TweenScaleCar;
  std::string AudioClipBomb;
  EggBreak m_egg_break;

  FIELDS(MineEggBlock, PrefabTitleBtn, PrefabEffectBinding, PrefabEffectBomb, AudioClipBomb)
  OPTIONAL_FIELDS(MineEggBlock, BindRoot, TweenAlphaCar, TweenPositionCar, TweenScaleCar)
};
