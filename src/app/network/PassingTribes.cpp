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

// Finds out which tribes the client has received only as results of a search, so that RemoveFoundTribes can free their
// memory. For that, m_other_arrivals counts how often each tribe has arrived for any other reason.
void PassingTribes::Created() {
  // Each time a tribe arrives, adds 1 to its count, also if it is the result of a search.
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) { ++m_other_arrivals[tribe.ID]; });
  // This event follows when all results of a search have arrived. Subtracts 1 for each result, as only other arrivals
  // count.
  Listen(SocialMessages::OnSearchTribeInstsByNameData, [this](const std::vector<TribeInst*>& found) {
    for (const TribeInst* each : found) --m_other_arrivals[each->ID];
  });
  Listen(CommonNetwork::OnReturnToLogin, [this] { m_other_arrivals.clear(); });
  Listen(Engine::OnSceneLoaded, &PassingTribes::RemoveFoundTribes);
}

// When the scene "home" is loaded, removes the tribes that the server has sent only as results of a search.
void PassingTribes::RemoveFoundTribes(const std::string& scene) {
  CommonNetwork::Instance->MyCurrentSearchTribeDataList.clear();
  const bool is_home = Common::Instance && scene == Common::Instance->SceneHome;
  if (!is_home) return;  // in a battle, all tribes are kept, because one of them may be the enemy
  for (const auto& [id, other_arrivals] : m_other_arrivals) {
    TribeInst* tribe = TribeInfo::GetInst(id);
    if (!tribe || other_arrivals != 0) continue;  // removed already, or also sent for another reason
    // The tribe's other records, such as calls for help, came with other messages and are still needed.
    tribe->ClearRelateObjList<BuildingInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<PositionInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<AvatarInst>(/*delete_db=*/false);
    TribeInfo::RemoveInst(*tribe, /*delete_db=*/false);
  }
  std::erase_if(m_other_arrivals, [](const auto& each) { return each.second == 0; });
}
