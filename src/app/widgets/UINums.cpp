#include "app/widgets/UINums.h"

COMPONENT(UINums)

// Shows the number on a badge that is wide enough for its digits. Hides the badge if the number is 0.
void UINums::UpdateNums(int nums) {
  m_cur_nums = nums;
  SetEnable(nums > 0);
  if (nums <= 0) return;
  const std::string text = std::to_string(nums);
  SetText(UILabelNUms, text);
  constexpr float Digit = 20, Rim = 4;
  if (UISpriteBG && text.size() > 1) UISpriteBG->SetWidth(Digit * static_cast<float>(text.size()) + Rim);
}

void UINums::SetEnable(bool enable) {
  SetShown(UISpriteBG, enable);
  SetShown(UILabelNUms, enable);
}
