#pragma once

#include <string>
#include <vector>

#include "app/panels/UIPopBase.h"

class EffectBase;

// A message that the player has achieved a main mission. The star that he has won lights up.
class UIPopMainMissionAchieved : public UIPopBase {
 public:
  static constexpr bool IsAskedFor = false;  // opens by itself, so it ignores taps until the player has seen it
  void Create(const std::string& name, int stars);

 private:
  void AnimateNewStar();
  void LightNewStar();

  Ref<Label> UILabelName;
  std::vector<Ref<Sprite>> StarList;
  Template<EffectBase> PrefabEffectStar;
  float StarAnimDelay = 0.5f;

  Ref<Sprite> m_new_star;

  FIELDS(UIPopMainMissionAchieved, UILabelName, StarList, StarAnimDelay)
  OPTIONAL_FIELDS(UIPopMainMissionAchieved, PrefabEffectStar)
  OPERATIONS(UIPopMainMissionAchieved, LightNewStar)
};
