#pragma once

#include <string>

#include "platform/ui/Ui.h"

class GameBehaviour;

// A text such as "Wood +12" that floats up (Common::CreateFloatUpText) or down (Common::CreateFloatDownText).
class UIFloatUpText : public Component {
 public:
  Event<UIFloatUpText&> OnFloatUpTextFinish;
  // The object that the text is about. Only CreateFloatUpTextBig sets it; for all other texts, it is null.
  Ref<GameBehaviour> MyParent;

  void Create(const Vec3& delta, const Color& color, const std::string& name, float count);
  // Closes the text. The template's TweenAlpha, which lets the text fade, calls this at its end.
  void CloseUI();

 private:
  Ref<Label> UILabelName, UILabelCount;

  FIELDS(UIFloatUpText, UILabelName, UILabelCount)
  OPERATIONS(UIFloatUpText, CloseUI)
};
