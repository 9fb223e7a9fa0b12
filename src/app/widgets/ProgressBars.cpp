#include "app/widgets/ProgressBars.h"

COMPONENT(ProgressBarAddPoint)
COMPONENT(ProgressBarAddValue)
COMPONENT(SliderColorGradient)

// --- points ---

void ProgressBarAddPoint::Start() {
  if (!m_in_groups) SetMyValue(m_value);
}

void ProgressBarAddPoint::SetMyValue(int value) {
  m_value = value;
  if (m_in_groups) return;
  Clear();
  if (value > 0 && value <= max) AddPoints(value, colorStart, (colorEnd - colorStart) * (1 / static_cast<float>(max)));
  FitBackGround();
}

void ProgressBarAddPoint::CreateMode2(const std::vector<Color>& colors, const std::vector<int>& counts, int max_step) {
  max = max_step;
  m_in_groups = true;
  if (colors.size() != counts.size() || colors.empty()) return;
  Clear();
  for (std::size_t i = 0; i < colors.size(); ++i) AddPoints(counts[i], colors[i], {0, 0, 0, 0});
  FitBackGround();
}

void ProgressBarAddPoint::Clear() {
  for (const Ref<Sprite>& each : m_points) {
    if (each) each->Object().Destroy();
  }
  m_points.clear();
}

// Appends points to the row. The first of them has the colour `first`. For each further point, `step` is added to the
// colour of the one before.
void ProgressBarAddPoint::AddPoints(int count, const Color& first, const Color& step) {
  const float start = ProgressRoot ? ProgressRoot->Position.x : 0;
  for (int i = 0; i < count; ++i) {
    const int index = static_cast<int>(m_points.size());  // the new points follow the existing ones
    Sprite* point = TemplateOfPoint(index).Create(&Object());
    if (!point) return;
    point->Object().Position = {start + static_cast<float>(index * point->Width()), 0, 0};
    Color color = first + step * static_cast<float>(i);
    color.a = 1;  // all points are opaque
    point->SetColor(color);
    m_points.push_back(point);
  }
}

// The points at both ends of a full bar have pictures of their own.
const Template<Sprite>& ProgressBarAddPoint::TemplateOfPoint(int index) const {
  if (index == 0) return SpriteFgLeft;
  return index >= max - 1 ? SpriteFgRight : PrefabFg;
}

void ProgressBarAddPoint::FitBackGround() {
  constexpr int WidthOfBothEnds = 50;  // width of the background behind the first and the last point
  if (max > 0 && BackGround && PrefabFg) {
    BackGround->SetWidth(static_cast<float>(PrefabFg.Get()->Width() * (max - 2) + WidthOfBothEnds));
  }
}

// --- segments ---

// Creates the segments of the bar. Each covers the beginning of the next one.
void ProgressBarAddValue::Create(const std::vector<std::string>& sprite_names, const std::vector<float>& shares,
                                 int first_depth, int max_width) {
  if (sprite_names.size() != shares.size()) return;
  for (std::size_t i = 0; i < shares.size(); ++i) {
    Sprite* segment = PrefabFgList.Create(Root.Get());
    if (!segment) return;
    segment->SetSprite(sprite_names[i]);
    segment->SetWidth(shares[i] * static_cast<float>(max_width));
    segment->SetDepth(first_depth - static_cast<int>(i));
  }
}

// --- colours ---

void SliderColorGradient::Created() {
  ProgressBar* bar = Get<ProgressBar>();
  if (!bar) return;
  if (!SpriteForeground) SpriteForeground = bar->FillSprite();
  Listen(bar->OnChange, &SliderColorGradient::OnSliderValueChange);
}

void SliderColorGradient::OnSliderValueChange(float value) {
  constexpr float LowValue = 0.3f;
  lastColor = Lerp(StartColor, EndColor, value);
  lastColor.a = 1;
  HpLowWarning = value < LowValue;
  if (SpriteForeground) SpriteForeground->SetColor(lastColor);
}

void SliderColorGradient::Step(float seconds) {
  if (!HpLowWarning || !SpriteForeground) return;
  MyTimer += seconds;
  const bool is_white = MyTimer > MyTimerDelta;  // for one frame
  if (is_white) MyTimer = 0;
  SpriteForeground->SetColor(is_white ? Color() : lastColor);
}
