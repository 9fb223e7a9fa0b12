#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// A bar that shows a number as a row of points. The first point has the colour colorStart, and the colour of each
// further point is a little closer to colorEnd.
class ProgressBarAddPoint : public Component {
 public:
  int max = 1;  // the number of points in a full bar
  int MyValue() const { return m_value; }
  void SetMyValue(int value);
  // Shows a bar with room for max_step points: first counts[0] points in colors[0], then counts[1] points in colors[1],
  // and so on.
  void CreateMode2(const std::vector<Color>& colors, const std::vector<int>& counts, int max_step);

 private:
  void Start() override;
  void Clear();
  void AddPoints(int count, const Color& first, const Color& step);
  const Template<Sprite>& TemplateOfPoint(int index) const;
  void FitBackGround();

  int m_value = 0;
  bool m_in_groups = false;
  std::vector<Ref<Sprite>> m_points;

  // Templates for a point at the left end of the bar, at its right end, and between the ends
  Template<Sprite> SpriteFgLeft, SpriteFgRight, PrefabFg;
  Ref<SceneObject> ProgressRoot;  // the row of points starts at its x coordinate
  Ref<Sprite> BackGround;
  Color colorStart, colorEnd;
  FIELDS(ProgressBarAddPoint, max, m_value, SpriteFgLeft, SpriteFgRight, PrefabFg, BackGround, colorStart, colorEnd)
  OPTIONAL_FIELDS(ProgressBarAddPoint, ProgressRoot)
};

// A bar of overlapping segments that all begin on the left.
class ProgressBarAddValue : public Component {
 public:
  // Creates a segment for each share (0 to 1) of max_width. Each segment covers the beginning of the next one, which
  // should be longer to remain visible.
  void Create(const std::vector<std::string>& sprite_names, const std::vector<float>& shares, int first_depth,
              int max_width);

 private:
  Template<Sprite> PrefabFgList;  // a segment; its pivot should be on the left
  Ref<SceneObject> Root;
  FIELDS(ProgressBarAddValue, PrefabFgList, Root)
};

// Colours the progress bar on the same object according to its value, and lets it blink while the value is low.
class SliderColorGradient : public Component {
 private:
  void Created() override;
  void Step(float seconds) override;
  void OnSliderValueChange(float value);

  Color StartColor, EndColor;
  Ref<Sprite> SpriteForeground;
  Color lastColor;
  // While the value of the bar is low, the bar blinks: it is white for one frame about every MyTimerDelta seconds.
  // MyTimer counts the seconds between two white frames.
  float MyTimer = 0.5f, MyTimerDelta = 0.7f;
  bool HpLowWarning = false;
  FIELDS(SliderColorGradient, StartColor, EndColor, MyTimerDelta)
  OPTIONAL_FIELDS(SliderColorGradient, SpriteForeground)
};
