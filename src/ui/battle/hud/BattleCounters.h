#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// Shows how much money and wood the player has gained since the battle scene was loaded.
class UIBattleInfo : public Component {
 private:
  // A number that counts up from its old to its new value.
  struct Counter {
    int From = 0, To = 0;
    void Show(const Ref<Label>& label, const Ref<TweenScale>& pulse, float progress) const;
  };

  void Created() override;
  void Step(float seconds) override;
  void OnChange(Counter& counter, int tribe_inst_id, int nums, bool is_add);
  void UpdateStars();

  float TotalFloatTime = 1;  // seconds in which a number counts up to its new value
  Ref<Label> UILabelMoney, UILabelWoods;
  Ref<TweenScale> TweenScaleMoney, TweenScaleWoods;
  std::vector<Ref<Sprite>> StarList;

  Counter m_money, m_woods;
  // Seconds since the labels began to count up, or -1 after they have reached their new values.
  float m_float_tick_time = 0;
  int m_cur_star_count = 0;

  FIELDS(UIBattleInfo, TotalFloatTime, UILabelMoney, UILabelWoods)
  OPTIONAL_FIELDS(UIBattleInfo, TweenScaleMoney, TweenScaleWoods, StarList)
};

// Shows how far each team has advanced: two bars that grow towards each other.
class UIBattleTopBar : public Component {
 private:
  void Start() override;
  void Step(float seconds) override;

  Ref<Sprite> UISpriteFriendBar, UISpriteMonsterBar;
  FIELDS(UIBattleTopBar, UISpriteFriendBar, UISpriteMonsterBar)
};
