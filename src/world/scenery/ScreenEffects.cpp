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

}  // namespace

// Clamps the settings to the ranges that the filter supports.
void BravoX::ClampParams() {
  ClampChannels(Grading.Saturation, 0, 5);
  Grading.Saturation.a = std::clamp(Grading.Saturation.a, 0.0f, 4.0f);
  ClampChannels(Grading.BalanceLight, -0.5f, 0.5f);
  ClampChannels(Grading.BalanceDark, -0.5f, 0.5f);
  Grading.MasterBrightness = std::clamp(Grading.MasterBrightness, 0.0f, 5.0f);
  for (float* each : {&Grading.BrightBiasLight, &Grading.BrightBiasGrey, &Grading.BrightBiasDark}) {
    *each = std::clamp(*each, -1.0f, 1.0f);
  }
}

// Multiplying changes light colours most, and adding changes dark colours most. So the settings for light areas become
// factors, and those for dark areas are added.
void BravoX::AddToStage(Stage& stage) {
  constexpr float GreyBelow = 0.5f, WeightOfGrey = 0.5f;
  const Color& saturation = Grading.Saturation;
  const float light = 1 + Grading.BrightBiasLight + Grading.BrightBiasGrey * WeightOfGrey;
  const auto factor = [&](float balance) { return std::clamp(Grading.MasterBrightness * (light + balance), 0.f, 1.f); };
  const auto summand = [&](float balance) { return std::max(Grading.BrightBiasDark + balance, 0.0f); };

  Paint& look = stage.Look;
  look = Tinted(look, {factor(Grading.BalanceLight.r), factor(Grading.BalanceLight.g), factor(Grading.BalanceLight.b)});
  look.Add = look.Add +
             Color{summand(Grading.BalanceDark.r), summand(Grading.BalanceDark.g), summand(Grading.BalanceDark.b), 0};
  if (saturation.a * (saturation.r + saturation.g + saturation.b) / 3 >= GreyBelow) return;

  // A picture can only be completely grey or not at all. Colours with more saturation than others tint the grey.
  const float most = std::max({saturation.r, saturation.g, saturation.b});
  const auto tinge = [&](float channel) { return 1 - 0.3f * std::min(most - channel, 1.0f); };
  look = Tinted(look, {tinge(saturation.r), tinge(saturation.g), tinge(saturation.b)});
  look.Grey = true;
}

void PlainColors::AddToStage(Stage& stage) { stage.Look = {.Multiply = {1, 1, 1, stage.Look.Multiply.a}}; }

// UvOffset falls while showTime is above 0, and rises while hideTime is. Both are the remaining seconds of that change.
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

// Called when a picture has faded in or out. Changes the picture while it is invisible, and fades in the other
// direction.
void LightScroll::OnFadeFinish() {
  if (!TweenAlphaTex) return;
  if (TweenAlphaTex->CurrentValue() <= 0 && TargetTexture && UITextureList.size() > 1) {
    m_cur_idx = (m_cur_idx + 1) % UITextureList.size();
    TargetTexture->SetPicture(Picture::Load(UITextureList[m_cur_idx]));
  }
  m_cur_play_forward = !m_cur_play_forward;
  TweenAlphaTex->Play(m_cur_play_forward);
}
