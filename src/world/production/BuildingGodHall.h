#pragma once

#include "world/production/BuildingTechnology.h"
#include "world/scenery/EggBreak.h"

// Where eggs are broken, and bosses trained: the one in training stands there as an idol.
class BuildingGodHall : public BuildingTechnology {
 public:
  // Breaks 1, 10 or 100 eggs if that is free or can be paid; else offers diamonds, or says that they are missing.
  void TryBreakEgg(int hammer_id, bool use_item, bool group, int count);
  bool IsBombing() const { return m_break.IsShowingEffect(); }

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

  EggBreak m_break;
};
