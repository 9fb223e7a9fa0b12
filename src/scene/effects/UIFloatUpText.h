#pragma once

#include <string>

#include "platform/ui/Ui.h"

class GameBehaviour;

// A text such as "Wood +12" that floats up from a place. One template lets it float down instead. See
// Common::CreateFloatUpText.
class UIFloatUpText : public Component {
 public:
  Event<UIFloatUpText&> OnFloatUpTextFinish;
  Ref<GameBehaviour> MyParent;  // the object that a large text is about (CreateFloatUpTextBig)

  void Create(const Vec3& delta, const Color& color, const std::string& name, float count);
  void CloseUI();  // closes the text; the TweenAlpha of the template calls this (OnEnd) when the text has faded

 private:
  Ref<Label> UILabelName, UILabelCount;

  FIELDS(UIFloatUpText, UILabelName, UILabelCount)
  OPERATIONS(UIFloatUpText, CloseUI)
};
