/*
 * Scales mission pictures of any shape into the size that the sprite has when SetSprite is called,
 * so that call must come before Show resizes it.
 */
#include "ui/home/missions/MissionIcon.h"

#include "missions/MissionBase.h"

void MissionIcon::SetSprite(const Ref<Sprite>& sprite) {
  m_sprite = sprite;
  if (sprite) m_max_size = {sprite->Bounds().width, sprite->Bounds().height};
}

void MissionIcon::Show(const MissionBase& mission) const {
  if (!m_sprite || mission.IconName.empty()) return;
  if (!mission.IconAtlas.empty()) m_sprite->SetAtlas(mission.IconAtlas);
  m_sprite->SetSprite(mission.IconName);
  const Vec2 size = m_sprite->NaturalSize();
  if (size.x <= 0 || size.y <= 0) return;
  const float aspect = size.x / size.y;
  // With a limit of 60 by 60, a 100 by 50 picture has aspect 2 and becomes 60 by 30.
  m_sprite->SetSize(std::ceil(m_max_size.x * std::min(aspect, 1.0f)), std::ceil(m_max_size.y / std::max(aspect, 1.0f)));
}
