#pragma once

#include "platform/ui/Ui.h"

// Shows the frame rate and the use of memory, for developers: add the template UI/DebugInfo to a scene.
class DebugInfo : public Component {
 private:
  void Step(float seconds) override;

  float m_since_refresh = 0;  // seconds
  Ref<Label> UILabelFPS, UILabelDebugInfo;
  FIELDS(DebugInfo, UILabelFPS, UILabelDebugInfo)
};
