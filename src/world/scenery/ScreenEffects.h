#pragma once

#include <string>
#include <vector>

#include "platform/scene/Component.h"

class FreePicture;
class TweenAlpha;

// How the colours of a picture are graded. As it stands here it changes nothing.
struct ColorGrading {
  Color Saturation;                // of red, green and blue, and in a of all
  Color BalanceLight{0, 0, 0, 0};  // towards red, green and blue, in what is light
  Color BalanceDark{0, 0, 0, 0};
  float MasterBrightness = 1;
  float BrightBiasLight = 0, BrightBiasGrey = 0, BrightBiasDark = 0;
};

// Grades the colours of all that hangs on its object, as far as grey, multiplying and adding can.
class BravoX : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  ColorGrading Grading;
  void ClampParams();

 private:
  void AddToStage(Stage& stage) override;
};

// Keeps the colours of what hangs on it, whatever grades those around: the display is no part of the field.
class PlainColors : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

 private:
  void AddToStage(Stage& stage) override;
};

// Lets a blur go or come, for whoever draws with UvOffset.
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

// Fades a picture out and in again and again, and shows the next of its list each time.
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
