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

// Finds out which tribes the client has received only as results of a search.
void PassingTribes::Created() {
  // Counts how often the server sends each tribe.
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) { ++m_other_arrivals[tribe.ID]; });
  // The results of a search do not count, so subtracts them again.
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
    // Removes only the records that have arrived together with the tribe. Others, such as calls for help, are kept.
    tribe->ClearRelateObjList<BuildingInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<PositionInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<AvatarInst>(/*delete_db=*/false);
    TribeInfo::RemoveInst(*tribe, /*delete_db=*/false);
  }
  std::erase_if(m_other_arrivals, [](const auto& each) { return each.second == 0; });
}
