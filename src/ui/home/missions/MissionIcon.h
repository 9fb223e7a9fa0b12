#pragma once

#include "platform/ui/Ui.h"

class MissionBase;

// Shows the icon of a mission on a sprite, which has to be square on the template. The icon keeps its proportions and
// fits into that square.
class MissionIcon {
 public:
  void SetSprite(const Ref<Sprite>& sprite);    // its present size becomes the limit for all icons
  void Show(const MissionBase& mission) const;  // keeps the present picture if the mission has no icon

 private:
  Ref<Sprite> m_sprite;
  Vec2 m_max_size;
};
