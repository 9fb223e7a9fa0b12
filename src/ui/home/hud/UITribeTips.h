#pragma once

#include "platform/ui/Ui.h"

class TribeInst;

// A bubble with the grade, stars and experience of a tribe. It disappears when the player taps or drags the world or
// the sea map, or when a panel opens.
class UITribeTips : public Component {
 public:
  void Create(const TribeInst& tribe);

  // Shows the experience on the label, such as "20/50", and on the bar. Returns the value of the bar, from 0 to 1.
  static float ShowExperience(const TribeInst& tribe, const Ref<Label>& label, const Ref<ProgressBar>& bar);

 private:
  void Start() override;

  Ref<Label> UILabelGrade, UILabelStar, UILabelExp;
  Ref<ProgressBar> UISliderExp;
  FIELDS(UITribeTips, UILabelGrade, UILabelStar, UILabelExp, UISliderExp)
};
