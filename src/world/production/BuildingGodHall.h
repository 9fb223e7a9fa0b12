#pragma once

#include "world/production/BuildingTechnology.h"
#include "world/scenery/EggBreak.h"

// The building where the player breaks eggs and trains bosses. A statue shows the boss who is being trained.
class BuildingGodHall : public BuildingTechnology {
 public:
  // Breaks `count` eggs, or groups of ten eggs if `group` is set, with the bomb hammer_id. With use_item, the bomb
  // comes from the tribe's stock and costs nothing.
  void TryBreakEgg(int hammer_id, bool use_item, bool group, int count);
  bool IsBombing() const { return m_egg_break.IsShowingEffect(); }

  void ShowUI(bool show) override;
  void ShowUIOperation() override;

 private:
  void RegDelegates() override;
  void OnStartInHome() override;
  void OnGetBuildingInstData() override { ShowStock(); }
  void ShowStock();
  void ShowUIInWork() override;
  void CloseUIInWork() override;
  void OnBreakEgg(const EggBreak::Order& order);
  Routine EndBreakAfter(PooledRef<EffectBase> effect);

  EggBreak m_egg_break;
};
