#pragma once

#include "world/production/BuildingTechnology.h"
#include "world/scenery/EggBreak.h"

// The building where the player breaks eggs and trains bosses. A statue shows the boss who is being trained.
class BuildingGodHall : public BuildingTechnology {
 public:
  // Breaks eggs. The parameters have the same meaning as the fields of EggBreak::Order.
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
