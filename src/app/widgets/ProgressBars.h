#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// A bar of points: so many of `max`, in colours from the first to the last.
class ProgressBarAddPoint : public Component {
 public:
  int max = 1;
  int MyValue() const { return m_value; }
  void SetMyValue(int value);
  // Groups of points instead, each in a colour of its own.
  void CreateMode2(const std::vector<Color>& colors, const std::vector<int>& counts, int max_step);

 private:
  void Start() override;
  void Clear();
  void AddPoints(int count, const Color& first, const Color& step);
  void FitBackGround();

  int m_value = 0;
  bool m_in_groups = false;
  std::vector<Ref<Sprite>> m_points;

  Template<Sprite> SpriteFgLeft, SpriteFgRight, PrefabFg;  // the first point, the last, and those between
  Ref<SceneObject> ProgressRoot;                           // where the first point stands
  Ref<Sprite> BackGround;
  Color colorStart, colorEnd;
  FIELDS(ProgressBarAddPoint, max, m_value, SpriteFgLeft, SpriteFgRight, PrefabFg, BackGround, colorStart, colorEnd)
  OPTIONAL_FIELDS(ProgressBarAddPoint, ProgressRoot)
};

// A bar of segments that lie over each other, each as wide as its value.
class ProgressBarAddValue : public Component {
 public:
  // Values are parts of the width. The first segment lies on top, at this depth.
  void Create(const std::vector<std::string>& sprite_names, const std::vector<float>& values, int first_depth,
              int max_width);

 private:
  Template<Sprite> PrefabFgList;
  Ref<SceneObject> Root;
  FIELDS(ProgressBarAddValue, PrefabFgList, Root)
};

// Colours the bar on its object by its value. A low one blinks.
class SliderColorGradient : public Component {
 private:
  void Created() override;
  void Step(float seconds) override;
  void OnSliderValueChange(float value);

  Color StartColor, EndColor;
  Ref<Sprite> SpriteForeground;
  Color lastColor;
  float MyTimer = 0.5f, MyTimerDelta = 0.7f;  // seconds since the last white frame, and from one to the next
  bool HpLowWarning = false;
  FIELDS(SliderColorGradient, StartColor, EndColor, MyTimerDelta)
  OPTIONAL_FIELDS(SliderColorGradient, SpriteForeground)
};
