#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/scene/Component.h"

// Which effects belong to which moments of a hero's clips.
class AnimationEffects : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // In a template "Attack,0.3,Effect/Burst,WeaponPoint".
  struct AnimEffect {
    std::string AnimName;
    float EffectTime = 0;
    Template<SceneObject> EffectObject;
    std::string BindPointName;
  };
  std::vector<AnimEffect> AnimEffectList;

  // By their time; those less than a second apart keep no order.
  std::vector<const AnimEffect*> FindEffectListByAnim(std::string_view anim_name) const;
  static int CompareByTime(const AnimEffect& a, const AnimEffect& b) { return ToInt(a.EffectTime - b.EffectTime); }

  FIELDS(AnimationEffects, AnimEffectList)
};

bool ReadValue(std::string_view text, AnimationEffects::AnimEffect& effect);
