/*
 * Hangs the panel on a scene object at zero offset and sets its text.
 */
#include "app/panels/UITips.h"

COMPONENT(UITips)

void UITips::Create(SceneObject& parent, const std::string& tips) {
  Object().SetParent(&parent);
  Object().Position = {};
  SetText(UILabelText, tips);
}
