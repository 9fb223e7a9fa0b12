#include "scene/UIHpBar.h"

#include <algorithm>

#include "scene/effects/EffectManager.h"

COMPONENT(UIHpBar)

namespace {

constexpr int WaveFrames = 30;

std::string WaveSprite(int frame) { return (frame < 10 ? "shui0" : "shui") + std::to_string(frame); }
bool IsAbout(float a, float b) { return std::abs(a - b) < 1e-6f; }

}  // namespace

// Prepares a new bar, for example for hit points or food. It is hidden at first.
void UIHpBar::Created() {
  UISliderHP = GetBelow<ProgressBar>();
  if (const Sprite* cover = TweenWidthCover ? TweenWidthCover->Get<Sprite>() : nullptr) {
    // Remembers the full width of the cover, a second bar that shows only whole pieces of food.
    m_org_cover_border = ToInt(cover->SmallestSize().x);      // the left and the right border of its picture
    m_org_cover_width = cover->Width() - m_org_cover_border;  // the part between the borders
  }
  FillWaves(0);  // for bars that look like water
  SetVisible(false);
}

void UIHpBar::Create(float width, float height, int max_value) {
  m_max_value = max_value;
  if (!IsAbout(width, 0) && !IsAbout(height, 0)) {
    if (UISpriteBG) UISpriteBG->SetSize(width, height);
    if (UISpriteHP) UISpriteHP->SetSize(width - 2 * Margin, height - 2 * Margin);
  }
  DrawScaleLines();
}

// If PrefabScaleLine is set, draws lines that divide the bar into m_max_value units, unless the lines would be too
// close together.
void UIHpBar::DrawScaleLines() {
  constexpr float MinGap = 10;
  for (const Ref<SceneObject>& each : m_scale_lines) {
    if (each) each->Destroy();
  }
  m_scale_lines.clear();
  if (!PrefabScaleLine || !UISpriteBG || !UISpriteHP || m_max_value <= 0) return;
  // The left and the right border of its picture. The first unit begins after this width.
  const float borders = UISpriteHP->SmallestSize().x;
  const float gap = (static_cast<float>(UISpriteHP->Width()) - borders) / static_cast<float>(m_max_value);
  if (gap <= MinGap) return;
  for (int i = 1; i < m_max_value; ++i) {
    SceneObject* line = PrefabScaleLine.Create(&UISpriteBG->Object());
    if (line) line->Position = {borders + gap * static_cast<float>(i) + Margin, 0, 0};  // Margin: width of the frame
    m_scale_lines.push_back(line);
  }
}

// Shows the bar with this fill. If AutoDisapear is set, a full bar disappears after a few seconds.
void UIHpBar::SetFillAmount(float fill, float speed) {
  constexpr float SecondsShownWhenFull = 3;
  FillWaves(fill);  // for bars that look like water
  const bool is_unchanged = IsAbout(fill, m_last_fill_value);
  if (is_unchanged) return;
  SetVisible(true);
  if (UISliderHP) {
    UISliderHP->SetValue(fill);
    ShowFoodUse();  // shows nothing unless this is a food bar
  } else if (UISpriteHP) {
    UISpriteHP->SetFill(fill);
  }
  if (TweenWidthCover) MoveCover(fill, speed);
  if (fill < 1) {
    m_wait_to_dispear.Cancel();
  } else if (AutoDisapear && !m_wait_to_dispear.IsPending()) {
    m_wait_to_dispear = After(SecondsShownWhenFull, [this] { SetVisible(false); });
  }
}

// Shows the fill as water in a row of cells, which fill up one after the other, in 30 steps each. Does nothing for bars
// without such cells.
void UIHpBar::FillWaves(float fill) {
  float cells_left = fill * static_cast<float>(UiSpritesBolang.size());
  for (const Ref<Sprite>& each : UiSpritesBolang) {
    SetSprite(each, WaveSprite(std::clamp(CeilToInt(cells_left * WaveFrames), 1, WaveFrames)));
    --cells_left;
  }
}

// The cover is a second bar that shows only whole pieces of food. Animates the cover to the amount of food that is
// expected when the animation ends. `speed` is how much `fill` grows per second.
void UIHpBar::MoveCover(float fill, float speed) {
  m_last_fill_value = fill;
  if (speed <= 0) return;
  const float fill_at_end = TweenWidthCover->Duration * speed + fill;
  const int amount = FloorToInt(fill_at_end * static_cast<float>(m_max_value));
  if (amount == m_last_cover_amount) return;
  m_last_cover_amount = amount;
  TweenWidthCover->From = TweenWidthCover->To;  // starts at the width to which the last animation led
  // The left and the right border of the picture (m_org_cover_border) keep their width.
  TweenWidthCover->To =
      m_max_value == 0 ? 0 : static_cast<float>(m_org_cover_border + amount * m_org_cover_width / m_max_value);
  TweenWidthCover->Restart();
}

// Plays an effect at the edge of the filled part when food was spent.
void UIHpBar::ShowFoodUse() {
  const float value = UISliderHP->Value();
  const bool was_food_used = IsFoodBar && value < lastFoodValue;
  lastFoodValue = value;
  if (!was_food_used) return;
  EffectManager::CreateEffect(EffectFoodUsing, AnchorEffectFood.Get(), {-foodbarLength * (1 - value), 0, 0});
}

void UIHpBar::SetLabelNums(int cur_value, int total_value) {
  if (cur_value == m_cur_value && total_value == m_max_value) return;
  m_cur_value = cur_value;
  if (m_max_value > 0 && m_max_value != total_value) Create(0, 0, total_value);
  m_max_value = total_value;
  SetText(UILableNums, cur_value);
}
