#pragma once

#include "platform/ui/Ui.h"

// Frame rate and memory, for those who develop the game: a scene that holds the template UI/DebugInfo shows them.
class DebugInfo : public Component {
 private:
  void Step(float seconds) override;

  float m_time = 0;  // since the last refresh
  Ref<Label> UILabelFPS, UILabelDebugInfo;
  FIELDS(DebugInfo, UILabelFPS, UILabelDebugInfo)
};
