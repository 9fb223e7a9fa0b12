#pragma once

#include "app/panels/UIPopBase.h"

// Counts up to the tribe's new battle point, in the first half of its time.
class UIPopAvatarBattlePoint : public UIPopBase {
 public:
  void Create(int target_point, int last_point);

 private:
  void Step(float seconds) override;

  Ref<Label> UILabelPoint;
  double m_last_point = 0;   // what is shown
  double m_delta_point = 0;  // a second
  int m_target_point = 0;

  FIELDS(UIPopAvatarBattlePoint, UILabelPoint)
};
