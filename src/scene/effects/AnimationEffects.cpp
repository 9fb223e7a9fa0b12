#include "scene/effects/AnimationEffects.h"

#include <algorithm>

COMPONENT(AnimationEffects)

// Returns the effects of this animation, roughly sorted by time. std::sort cannot use CompareByTime, for which
// 0 s equals 0.6 s, and 0.6 s equals 1.2 s, but 0 s is before 1.2 s.
std::vector<const AnimationEffects::AnimEffect*> AnimationEffects::FindEffectListByAnim(
    std::string_view anim_name) const {
  std::vector<const AnimEffect*> sorted;
  for (const AnimEffect& effect : AnimEffectList) {
    if (effect.AnimName != anim_name) continue;
    const auto is_later = [&](const AnimEffect* other) { return CompareByTime(*other, effect) > 0; };
    const auto first_later_effect = std::ranges::find_if(sorted, is_later);
    sorted.insert(first_later_effect, &effect);
  }
  return sorted;
}

bool ReadValue(std::string_view text, AnimationEffects::AnimEffect& effect) {
  const std::vector<std::string_view> fields = Split(text, ',');
  return fields.size() == 4 && ReadValue(Trim(fields[0]), effect.AnimName) && ReadValue(fields[1], effect.EffectTime) &&
         ReadValue(fields[2], effect.EffectObject) && ReadValue(Trim(fields[3]), effect.BindPointName);
}
