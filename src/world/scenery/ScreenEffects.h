#pragma once

#include <string>
#include <vector>

#include "platform/scene/Component.h"

class FreePicture;
class TweenAlpha;

// Settings of a colour filter. The default values change nothing.
struct ColorGrading {
  Color Saturation;                // r, g, b: saturation of red, green and blue; a: factor for all three
  Color BalanceLight{0, 0, 0, 0};  // added to the colours of light areas
  Color BalanceDark{0, 0, 0, 0};   // added to the colours of dark areas
  float MasterBrightness = 1;
  float BrightBiasLight = 0, BrightBiasGrey = 0, BrightBiasDark = 0;
};

// A colour filter for its object and the object's descendants, except those that PlainColors protects.
class BravoX : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  ColorGrading Grading;
  void ClampParams();

 private:
  void AddToStage(Stage& stage) override;
};

// Protects its object and the object's descendants from the colour filters (class BravoX) of the object's ancestors.
class PlainColors : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void AddToStage(Stage& stage) override;
};

// Computes UvOffset, the strength of a blur that grows or fades over time. At present, nothing is blurred.
class BlurManager : public Component {
 public:
  static inline float UvOffset = 0;

  void OnClickShow() { showTime = length; }
  void OnClickHide() { hideTime = length; }

 private:
  void Step(float seconds) override;

  float length = 3, showTime = -100, hideTime = -100;  // in seconds

  FIELDS(BlurManager, length, showTime, hideTime)
  OPERATIONS(BlurManager, OnClickShow, OnClickHide)
};

// Shows a list of pictures in turn. Each one fades in and out.
class LightScroll : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void OnFadeFinish();

  Ref<TweenAlpha> TweenAlphaTex;
  Ref<FreePicture> TargetTexture;
  std::vector<std::string> UITextureList;
  std::size_t m_cur_idx = 0;
  bool m_cur_play_forward = true;

  FIELDS(LightScroll, UITextureList)
  OPTIONAL_FIELDS(LightScroll, TweenAlphaTex, TargetTexture)
  OPERATIONS(LightScroll, OnFadeFinish)
};
