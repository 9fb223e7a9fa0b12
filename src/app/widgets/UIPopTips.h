#pragma once

#include <string>

#include "platform/ui/Ui.h"

// A small bubble with a tip about the thing that the player presses. CommonNetwork::ShowPopTips creates it.
class UIPopTips : public Component {
 public:
  void Create(const std::string& words);
  void Create(const std::string& words, const std::string& name, int grade);
  void MoveBy(const Vec3& delta_pos);  // moves the bubble, but not beyond the edges of the screen

 private:
  void Fit(bool has_heading);

  Ref<Sprite> UISpriteBg;  // the background of the bubble; its lower edge is at the position of this component's object
  Ref<Label> UILableTips, UILabelName, UILabelGrage, UILabelInfo;

  FIELDS(UIPopTips, UISpriteBg, UILableTips, UILabelName, UILabelGrage)
  OPTIONAL_FIELDS(UIPopTips, UILabelInfo)
};
