#include "world/buildings/kinds/WaitingLine.h"

#include <algorithm>

#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "world/buildings/Building.h"

// Sends the avatar to a place beside the building, the farther away the more avatars wait. Its AI then does nothing but
// wait there.
void WaitingLine::Join(Avatar& avatar, Building& building, float y) {
  constexpr float Gap = 150;
  if (std::ranges::find(m_waiting, Ref(avatar)) != m_waiting.end()) return;
  m_waiting.emplace_back(avatar);
  avatar.MoveToPos({building.Object().Position.x - Gap * static_cast<float>(m_waiting.size()), y, 0}, &building);
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) worker->IsWaitingMode = true;
}

void WaitingLine::Leave(Avatar& avatar) {
  if (std::erase(m_waiting, Ref(avatar)) == 0) return;
  if (AvatarAIWorker* worker = avatar.CurAIWorker()) worker->IsWaitingMode = false;
}
