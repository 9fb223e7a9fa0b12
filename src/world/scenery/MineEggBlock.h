#pragma once

#include <string>

#include "platform/ui/motion/Tween.h"
#include "scene/GameBehaviour.h"
#include "world/scenery/EggBreak.h"

// The rock with the eggs on the player's own strip. A cart can bring a bomb there.
class MineEggBlock : public GameBehaviour {
 public:
  // An egg is being broken, here or in the god hall; that is over.
  static inline Event<bool /*start*/> OnMineEggBlockBombing;

  void TryBreakEgg(int bomb_id, bool use_bomb, bool group);
  bool IsBombing() const { return m_break.IsShowingEffect(); }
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
  EggBreak m_break;

  FIELDS(MineEggBlock, PrefabTitleBtn, PrefabEffectBinding, PrefabEffectBomb, AudioClipBomb)
  OPTIONAL_FIELDS(MineEggBlock, BindRoot, TweenAlphaCar, TweenPositionCar, TweenScaleCar)
};
