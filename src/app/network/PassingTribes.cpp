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

// Counts for each tribe how often the server sends it for another reason than a search. RemoveFoundTribes then removes
// the tribes for which there was no other reason.
void PassingTribes::Created() {
  // This event is raised each time the client receives a tribe.
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) { ++m_other_arrivals[tribe.ID]; });
  // This event is raised after a search. The tribes that were found have been counted above, so they are subtracted
  // again.
  Listen(SocialMessages::OnSearchTribeInstsByNameData, [this](const std::vector<TribeInst*>& found) {
    for (const TribeInst* each : found) --m_other_arrivals[each->ID];
  });
  Listen(CommonNetwork::OnReturnToLogin, [this] { m_other_arrivals.clear(); });
  Listen(Engine::OnSceneLoaded, &PassingTribes::RemoveFoundTribes);
}

// When the scene "home" is loaded, frees the tribes that the server has sent only because of a search.
void PassingTribes::RemoveFoundTribes(const std::string& scene) {
  CommonNetwork::Instance->MyCurrentSearchTribeDataList.clear();
  const bool is_home = Common::Instance && scene == Common::Instance->SceneHome;
  if (!is_home) return;  // keeps the tribes in a battle, as one may be the enemy
  for (const auto& [id, other_arrivals] : m_other_arrivals) {
    TribeInst* tribe = TribeInfo::GetInst(id);
    if (!tribe || other_arrivals != 0) continue;
    // The tribe's other records, such as calls for help, came with other messages and are still needed.
    tribe->ClearRelateObjList<BuildingInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<PositionInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<AvatarInst>(/*delete_db=*/false);
    TribeInfo::RemoveInst(*tribe, /*delete_db=*/false);
  }
  std::erase_if(m_other_arrivals, [](const auto& each) { return each.second == 0; });
}
