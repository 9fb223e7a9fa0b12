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
// memory. For that, m_other_arrivals counts how often the server has sent each tribe for any other reason.
void PassingTribes::Created() {
  // Counts how often the server sends the data of each tribe. That includes the results of a search, which the next
  // listener subtracts again.
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) { ++m_other_arrivals[tribe.ID]; });
  // The client has received the results of a search. The listener above has already counted them, but m_other_arrivals
  // is only for tribes that were sent for another reason than a search. So this listener subtracts the results again.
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
    // Skips tribes that were removed already, and those that the server has also sent for another reason than a search.
    if (!tribe || other_arrivals != 0) continue;
    // Removes the tribe with its buildings, formations and avatars, which the server has sent together with it. Other
    // records that belong to the tribe, such as calls for help, came with other messages and are kept.
    tribe->ClearRelateObjList<BuildingInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<PositionInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<AvatarInst>(/*delete_db=*/false);
    TribeInfo::RemoveInst(*tribe, /*delete_db=*/false);
  }
  std::erase_if(m_other_arrivals, [](const auto& each) { return each.second == 0; });
}
