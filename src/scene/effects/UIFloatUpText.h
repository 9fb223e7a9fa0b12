#pragma once

#include <string>

#include "platform/ui/Ui.h"

class GameBehaviour;

// A name with a signed amount that floats away from where something has happened. See Common::CreateFloatUpText.
class UIFloatUpText : public Component {
 public:
  Event<UIFloatUpText&> OnFloatUpTextFinish;
  Ref<GameBehaviour> MyParent;  // among whose texts it queues

  void Create(const Vec3& delta, const Color& color, const std::string& name, float count);
  void CloseUI();  // its template calls it at the end of its motion

 private:
  Ref<Label> UILabelName, UILabelCount;

  FIELDS(UIFloatUpText, UILabelName, UILabelCount)
  OPERATIONS(UIFloatUpText, CloseUI)
};
