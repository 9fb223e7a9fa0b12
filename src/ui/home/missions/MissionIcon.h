#pragma once

#include "platform/ui/Ui.h"

class MissionBase;

// Shows a mission's icon in its own proportions, within the size that the template gave the sprite.
class MissionIcon {
 public:
  void Take(const Ref<Sprite>& sprite);
  void Show(const MissionBase& mission) const;  // a mission without an icon leaves the template's

 private:
  Ref<Sprite> m_sprite;
  Vec2 m_room;
};
