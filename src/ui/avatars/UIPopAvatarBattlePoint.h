#pragma once

#include "app/panels/UIPopBase.h"

// A message that counts up to the tribe's new battle points. The counting takes at most half of its Duration.
class UIPopAvatarBattlePoint : public UIPopBase {
 public:
  void Create(int target_point, int last_point);

 private:
  void Step(float seconds) override;

  Ref<Label> UILabelPoint;
  double m_last_point = 0;   // the points that the message shows now
  double m_delta_point = 0;  // points to add per second
  int m_target_point = 0;

  FIELDS(UIPopAvatarBattlePoint, UILabelPoint)
};
