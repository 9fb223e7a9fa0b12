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

// Appends points to the row. The first one has the colour `first`, and `step` is added to the colour for each further
// point.
void ProgressBarAddPoint::AddPoints(int count, const Color& first, const Color& step) {
  for (int i = 0; i < count; ++i) {
    const int index = static_cast<int>(m_points.size());
    const Template<Sprite>* original = &PrefabFg;
    if (index >= max - 1) original = &SpriteFgRight;
    if (index == 0) original = &SpriteFgLeft;
    Sprite* point = original->Create(&Object());
    if (!point) return;
    const float start = ProgressRoot ? ProgressRoot->Position.x : 0;
    point->Object().Position = {start + static_cast<float>(index * point->Width()), 0, 0};
    Color color = first + step * static_cast<float>(i);
    color.a = 1;
    point->SetColor(color);
    m_points.push_back(point);
  }
}

void ProgressBarAddPoint::FitBackGround() {
  constexpr int Rims = 50;  // room for the first and the last point
  if (max > 0 && BackGround && PrefabFg) {
    BackGround->SetWidth(static_cast<float>(PrefabFg.Get()->Width() * (max - 2) + Rims));
  }
}

// --- segments ---

// Creates a segment for each value. All begin at the same place, and the first one is in front.
void ProgressBarAddValue::Create(const std::vector<std::string>& sprite_names, const std::vector<float>& values,
                                 int first_depth, int max_width) {
  if (sprite_names.size() != values.size()) return;
  for (std::size_t i = 0; i < values.size(); ++i) {
    Sprite* segment = PrefabFgList.Create(Root.Get());
    if (!segment) return;
    segment->SetSprite(sprite_names[i]);
    segment->SetWidth(values[i] * static_cast<float>(max_width));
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
