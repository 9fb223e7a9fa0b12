#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// A bar that shows hit points, the food of one side in a battle, or how far a home is rebuilt. It is hidden at first.
class UIHpBar : public Component {
 public:
  bool AutoDisapear = true;  // whether the bar disappears a few seconds after it has become full
  Ref<Sprite> UISpriteHP;

  // A width or a height of 0 keeps the present size. If PrefabScaleLine is set and there is room, lines divide the
  // bar into max_value units.
  void Create(float width, float height, int max_value);
  // Shows how full the bar is, from 0 to 1. For food bars, `speed` is how much `fill` is expected to grow per second.
  // For other bars, it is 0.
  void SetFillAmount(float fill, float speed);
  void SetLabelNums(int cur_value, int total_value);
  void SetVisible(bool visible) { Object().Show(visible); }

 private:
  void Created() override;
  void DrawScaleLines();
  void FillWaves(float fill);
  void MoveCover(float fill, float speed);
  void ShowFoodUse();

  Ref<Sprite> UISpriteBG;
  Ref<ProgressBar> UISliderHP;  // if present, shows how full the bar is; otherwise UISpriteHP does
  Ref<Label> UILableNums;
  // Animates the cover: a second bar, rounded down to whole pieces of food. Null for bars without a cover.
  Ref<TweenWidth> TweenWidthCover;
  Template<SceneObject> PrefabScaleLine;
  float Margin = 2;                          // between the background's edge and the fill
  std::vector<Ref<Sprite>> UiSpritesBolang;  // cells that fill with water, one after the other

  bool IsFoodBar = false;
  Template<SceneObject> EffectFoodUsing;
  Ref<SceneObject> AnchorEffectFood;
  float foodbarLength = 260;
  float lastFoodValue = 0;

  int m_cur_value = -1, m_max_value = -1;
  int m_org_cover_width = 0, m_org_cover_border = 0;
  int m_last_cover_amount = 0;   // how much food the cover shows (TweenWidthCover)
  float m_last_fill_value = -1;  // the fill at the last call of SetFillAmount; always -1 without a TweenWidthCover
  std::vector<Ref<SceneObject>> m_scale_lines;
  TimedCall m_wait_to_dispear;

  FIELDS(UIHpBar, AutoDisapear, UISpriteHP, UISpriteBG, PrefabScaleLine, Margin, IsFoodBar, EffectFoodUsing,
         foodbarLength)
  OPTIONAL_FIELDS(UIHpBar, UILableNums, TweenWidthCover, UiSpritesBolang, AnchorEffectFood)
};
