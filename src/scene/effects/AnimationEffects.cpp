#include "scene/effects/AnimationEffects.h"

#include <algorithm>

COMPONENT(AnimationEffects)

std::vector<const AnimationEffects::AnimEffect*> AnimationEffects::FindEffectListByAnim(
    std::string_view anim_name) const {
  std::vector<const AnimEffect*> found;
  for (const AnimEffect& each : AnimEffectList) {
    if (each.AnimName != anim_name) continue;
    const auto is_later = [&](const AnimEffect* other) { return CompareByTime(*other, each) > 0; };
    found.insert(std::ranges::find_if(found, is_later), &each);
  }
  return found;
}

bool ReadValue(std::string_view text, AnimationEffects::AnimEffect& effect) {
  const std::vector<std::string_view> fields = Split(text, ',');
  return fields.size() == 4 && ReadValue(Trim(fields[0]), effect.AnimName) && ReadValue(fields[1], effect.EffectTime) &&
         ReadValue(fields[2], effect.EffectObject) && ReadValue(Trim(fields[3]), effect.BindPointName);
}
