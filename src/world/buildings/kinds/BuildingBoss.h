#pragma once

#include "world/buildings/Building.h"

class AvatarInst;

// The pedestal of a boss. He stands there as an idol and gives it his name; in battle he comes down to guard it.
class BuildingBoss : public Building {
 public:
  AvatarInst* MyAvatarInst() const;  // null while nobody is bound, or his record has not come

  void ShowUIOperation() override;
  void UpdateIdleState() override;

 private:
  void RegDelegates() override;
  void OnStartInHome() override;
  void OnBuildingUpgrade() override;
  void OnGetBuildingInstData() override { ShowIdol(); }
  std::string_view TitleText() const override;

  void OnGetAvatarInstData(AvatarInst& avatar);
  void OnBuldingInstChangeBindFighter(int fighter_id);
  void ShowIdol();

  Template<SceneObject> PrefabEffectChangeBoss;
  std::string AudioClipChangeBoss;

  FIELDS(BuildingBoss, PrefabEffectChangeBoss, AudioClipChangeBoss)
};
