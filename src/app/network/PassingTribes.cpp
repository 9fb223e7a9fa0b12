#include "app/network/PassingTribes.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/scene/Engine.h"

COMPONENT(PassingTribes)

// Counts for each tribe how often the server sends it for another reason than a search.
void PassingTribes::Created() {
  // A search raises the first event for each tribe that it finds, which adds 1 to its count. The second event then
  // subtracts 1 again.
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) { ++m_other_arrivals[tribe.ID]; });
  Listen(SocialMessages::OnSearchTribeInstsByNameData, [this](const std::vector<TribeInst*>& found) {
    for (const TribeInst* each : found) --m_other_arrivals[each->ID];
  });
  Listen(CommonNetwork::OnReturnToLogin, [this] { m_other_arrivals.clear(); });
  Listen(Engine::OnSceneLoaded, &PassingTribes::RemoveFoundTribes);
}

// When home is loaded, frees the tribes that have only arrived because of a search.
void PassingTribes::RemoveFoundTribes(const std::string& scene) {
  CommonNetwork::Instance->MyCurrentSearchTribeDataList.clear();
  // In a battle one of the tribes may be the enemy.
  if (!Common::Instance || scene != Common::Instance->SceneHome) return;
  for (const auto& [id, arrivals] : m_other_arrivals) {
    TribeInst* tribe = arrivals == 0 ? TribeInfo::GetInst(id) : nullptr;
    if (!tribe) continue;
    // The tribe's other records, such as calls for help, came with other messages and are still needed.
    tribe->ClearRelateObjList<BuildingInst>(false);
    tribe->ClearRelateObjList<PositionInst>(false);
    tribe->ClearRelateObjList<AvatarInst>(false);
    TribeInfo::RemoveInst(*tribe, false);
  }
  std::erase_if(m_other_arrivals, [](const auto& each) { return each.second == 0; });
}
