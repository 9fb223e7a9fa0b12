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

// Finds out which tribes the server sends only as search results, so that RemoveFoundTribes can remove them.
void PassingTribes::Created() {
  // This event is raised for every tribe that the server sends, including search results.
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) { ++m_arrivals_besides_searches[tribe.ID]; });
  // The listener above has also counted the search results, so they are subtracted again.
  Listen(SocialMessages::OnSearchTribeInstsByNameData, [this](const std::vector<TribeInst*>& found) {
    for (const TribeInst* each : found) --m_arrivals_besides_searches[each->ID];
  });
  Listen(CommonNetwork::OnReturnToLogin, [this] { m_arrivals_besides_searches.clear(); });
  Listen(Engine::OnSceneLoaded, &PassingTribes::RemoveFoundTribes);
}

// When the scene "home" is loaded, removes the tribes that the server has sent only as results of a search.
void PassingTribes::RemoveFoundTribes(const std::string& scene) {
  CommonNetwork::Instance->MyCurrentSearchTribeDataList.clear();
  const bool is_home = Common::Instance && scene == Common::Instance->SceneHome;
  if (!is_home) return;  // in a battle, all tribes are kept, because one of them may be the enemy
  for (const auto& [id, arrivals_besides_searches] : m_arrivals_besides_searches) {
    TribeInst* tribe = TribeInfo::GetInst(id);
    if (!tribe || arrivals_besides_searches != 0) continue;
    // Removes only the records that have arrived together with the tribe. Others, such as calls for help, are kept.
    tribe->ClearRelateObjList<BuildingInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<PositionInst>(/*delete_db=*/false);
    tribe->ClearRelateObjList<AvatarInst>(/*delete_db=*/false);
    TribeInfo::RemoveInst(*tribe, /*delete_db=*/false);
  }
  std::erase_if(m_arrivals_besides_searches, [](const auto& each) { return each.second == 0; });
}
