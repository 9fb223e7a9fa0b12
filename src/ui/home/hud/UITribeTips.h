#pragma once

#include "platform/ui/Ui.h"

class TribeInst;

// A bubble with a tribe's grade, stars and experience. It goes when the player does anything else.
class UITribeTips : public Component {
 public:
  void Create(const TribeInst& tribe);

  // "20/50" and the bar; at the highest grade the number alone. Gives the bar's value.
  static float ShowExperience(const TribeInst& tribe, const Ref<Label>& label, const Ref<ProgressBar>& bar);

 private:
  void Start() override;

  Ref<Label> UILabelGrade, UILabelStar, UILabelExp;
  Ref<ProgressBar> UISliderExp;
  FIELDS(UITribeTips, UILabelGrade, UILabelStar, UILabelExp, UISliderExp)
};
