#include "world/scenery/VisiterSpawn.h"

#include <algorithm>

#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "platform/base/Log.h"
#include "platform/base/Random.h"
#include "scene/avatars/Avatar.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"

COMPONENT(VisiterSpawn)

void VisiterSpawn::Start() {
  if (!m_valid_role_id_list.empty()) Every(1, &VisiterSpawn::Tick);
  Listen(HomeManager::OnAvatarBecomeMember,
         [this](Avatar& member) { std::erase(m_cur_role_list, PooledRef<Avatar>(&member)); });
}

void VisiterSpawn::Tick() {
  std::erase(m_cur_role_list, PooledRef<Avatar>());
  ForgetOneWhoWaitedLong();
  if (std::ssize(m_cur_role_list) < MaxWaitingCount) CreateVisitor();
}

// If a visitor has waited too long, sometimes takes him off the waiting list. He stays in the village, but a new
// visitor can come.
void VisiterSpawn::ForgetOneWhoWaitedLong() {
  constexpr int OneIn = 6;
  const auto found = std::ranges::find_if(m_cur_role_list, [this](const PooledRef<Avatar>& each) {
    return CommonManager::CompareDateTime(each->CreateTime) > static_cast<float>(MaxWaitingSeconds) &&
           Random::Shared().Next(0, OneIn) == 0;
  });
  if (found != m_cur_role_list.end()) m_cur_role_list.erase(found);
}

// Creates a visitor of a random kind at the left end of the village.
void VisiterSpawn::CreateVisitor() {
  if (!HomeManager::Instance || !HomeManager::Instance->StartPoint) return;
  LogLine("Start Generate Random Avatar.");
  const int index = Random::Shared().Next(0, static_cast<int>(m_valid_role_id_list.size()));
  Avatar* visitor = WorldManager::Instance->CreateVillager(m_valid_role_id_list[static_cast<std::size_t>(index)],
                                                           HomeManager::Instance->StartPoint->Position);
  if (!visitor) return;
  visitor->IsTempLife = true;
  m_cur_role_list.emplace_back(visitor);
  LogLine("Finish Generate Random Avatar. " + visitor->MyInst()->Name);
}
