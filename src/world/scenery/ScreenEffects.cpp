#include "world/scenery/ScreenEffects.h"

#include <algorithm>

#include "platform/ui/Stage.h"
#include "platform/ui/Ui.h"

COMPONENT(BravoX)
COMPONENT(PlainColors)
COMPONENT(BlurManager)
COMPONENT(LightScroll)

namespace {

void ClampChannels(Color& color, float low, float high) {
  for (float* each : {&color.r, &color.g, &color.b}) *each = std::clamp(*each, low, high);
}

// Makes a picture grey, with a slight tint towards the colour `saturation`.
Paint Greyed(const Paint& look, const Color& saturation) {
  const float highest = std::max({saturation.r, saturation.g, saturation.b});
  const auto tint = [&](float channel) { return 1 - 0.3f * std::min(highest - channel, 1.0f); };
  Paint grey = Tinted(look, {tint(saturation.r), tint(saturation.g), tint(saturation.b)});
  grey.Grey = true;
  return grey;
}

}  // namespace

// Clamps the settings of this colour filter to the ranges that it supports.
void BravoX::ClampParams() {
  ClampChannels(Grading.Saturation, 0, 5);
  Grading.Saturation.a = std::clamp(Grading.Saturation.a, 0.0f, 4.0f);  // a: a factor for r, g and b
  ClampChannels(Grading.BalanceLight, -0.5f, 0.5f);
  ClampChannels(Grading.BalanceDark, -0.5f, 0.5f);
  Grading.MasterBrightness = std::clamp(Grading.MasterBrightness, 0.0f, 5.0f);
  for (float* each : {&Grading.BrightBiasLight, &Grading.BrightBiasGrey, &Grading.BrightBiasDark}) {
    *each = std::clamp(*each, -1.0f, 1.0f);
  }
}

// Applies the colour filter to this object's descendants. The result is only approximate: settings for light areas
// become a factor for all colours, and settings for dark areas are added to all colours.
void BravoX::AddToStage(Stage& stage) {
  constexpr float GreyBelow = 0.5f;         // the picture turns grey if its saturation is lower
  constexpr float WeightOfMidtones = 0.5f;  // midtones (BrightBiasGrey) count half as much as light areas
  const Color& light = Grading.BalanceLight;
  const Color& dark = Grading.BalanceDark;
  const float brightness = 1 + Grading.BrightBiasLight + Grading.BrightBiasGrey * WeightOfMidtones;
  // A colour channel is drawn as value * factor + summand. `balance` is the channel's part of BalanceLight or
  // BalanceDark.
  const auto factor = [&](float balance) {
    return std::clamp(Grading.MasterBrightness * (brightness + balance), 0.0f, 1.0f);
  };
  const auto summand = [&](float balance) { return std::max(Grading.BrightBiasDark + balance, 0.0f); };

  Paint& look = stage.Look;
  look = Tinted(look, {factor(light.r), factor(light.g), factor(light.b)});
  look.Add = look.Add + Color{summand(dark.r), summand(dark.g), summand(dark.b), 0};

  const Color& saturation = Grading.Saturation;  // r, g and b: one value for each channel; a: a factor for all three
  const float average_saturation = saturation.a * (saturation.r + saturation.g + saturation.b) / 3;
  if (average_saturation < GreyBelow) look = Greyed(look, saturation);
}

void PlainColors::AddToStage(Stage& stage) { stage.Look = {.Multiply = {1, 1, 1, stage.Look.Multiply.a}}; }

// Computes the strength of the blur: it falls to 0 during showTime, and grows during hideTime.
void BlurManager::Step(float seconds) {
  constexpr float FullOffset = 0.005f;
  if (showTime > 0) {
    showTime -= seconds;
    UvOffset = showTime / length * FullOffset;
  }
  if (hideTime > 0) {
    hideTime -= seconds;
    UvOffset = (1 - hideTime / length) * FullOffset;
  }
}

// Called when a picture has faded in or out. Changes the picture while it is invisible, and starts the opposite fade.
void LightScroll::OnFadeFinish() {
  if (!TweenAlphaTex) return;
  if (TweenAlphaTex->CurrentValue() <= 0 && TargetTexture && UITextureList.size() > 1) {
    m_cur_idx = (m_cur_idx + 1) % UITextureList.size();
    TargetTexture->SetPicture(Picture::Load(UITextureList[m_cur_idx]));
  }
  m_cur_play_forward = !m_cur_play_forward;
  TweenAlphaTex->Play(m_cur_play_forward);
}
