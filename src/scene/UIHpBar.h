#pragma once

#include <vector>

#include "platform/ui/Ui.h"

// A bar of hit points, or of a side's food. It is hidden until it is first filled.
class UIHpBar : public Component {
 public:
  bool AutoDisapear = true;  // a while after it has become full
  Ref<Sprite> UISpriteHP;

  // A width or a height of 0 keeps the size. Where there is room, a line stands between each two units of the maximum.
  void Create(float width, float height, int max_value);
  // From 0 to 1. With a speed, in parts a second, the cover runs ahead to where the fill will be.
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
  Ref<ProgressBar> UISliderHP;  // takes the fill in the sprite's place
  Ref<Label> UILableNums;
  Ref<TweenWidth> TweenWidthCover;
  Template<SceneObject> PrefabScaleLine;
  float Margin = 2;                          // around the fill
  std::vector<Ref<Sprite>> UiSpritesBolang;  // cells that fill like water, one after the other

  bool IsFoodBar = false;
  Template<SceneObject> EffectFoodUsing;
  Ref<SceneObject> AnchorEffectFood;
  float foodbarLength = 260;
  float lastFoodValue = 0;

  int m_cur_value = -1, m_max_value = -1;
  int m_org_cover_width = 0, m_org_cover_border = 0;
  int m_last_cover_amount = 0;
  float m_last_fill_value = -1;
  std::vector<Ref<SceneObject>> m_scale_obj_list;
  TimedCall m_wait_to_dispear;

  FIELDS(UIHpBar, AutoDisapear, UISpriteHP, UISpriteBG, PrefabScaleLine, Margin, IsFoodBar, EffectFoodUsing,
         foodbarLength)
  OPTIONAL_FIELDS(UIHpBar, UILableNums, TweenWidthCover, UiSpritesBolang, AnchorEffectFood)
};
