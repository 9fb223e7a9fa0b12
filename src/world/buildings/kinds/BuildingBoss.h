#pragma once

#include "world/buildings/Building.h"

class AvatarInst;

// A pedestal for one of the player's bosses. In the village it shows a statue with the boss's name. In a battle the
// boss himself guards this building.
class BuildingBoss : public Building {
 public:
  AvatarInst* MyAvatarInst() const;  // the boss; null if none was chosen, or if his record has not arrived yet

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
