#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/scene/Component.h"

// A table of effects that belong to certain moments of a figure's animations. Nothing plays these effects yet.
class AnimationEffects : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // An effect that appears at a part of the model, some seconds after an animation has started. Templates write it as
  // "Attack,0.3,Effect/Sparkle,WeaponPoint".
  struct AnimEffect {
    std::string AnimName;
    float EffectTime = 0;
    Template<SceneObject> EffectObject;
    std::string BindPointName;
  };
  std::vector<AnimEffect> AnimEffectList;

  // Returns the effects of one animation, sorted by time. Effects less than a second apart may be in the wrong order,
  // because CompareByTime only sees whole seconds.
  std::vector<const AnimEffect*> FindEffectListByAnim(std::string_view anim_name) const;
  static int CompareByTime(const AnimEffect& a, const AnimEffect& b) { return ToInt(a.EffectTime - b.EffectTime); }

  FIELDS(AnimationEffects, AnimEffectList)
};

bool ReadValue(std::string_view text, AnimationEffects::AnimEffect& effect);
