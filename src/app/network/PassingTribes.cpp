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

void PassingTribes::Created() {
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) { ++m_other_arrivals[tribe.ID]; });
  Listen(SocialMessages::OnSearchTribeInstsByNameData, [this](const std::vector<TribeInst*>& found) {
    for (const TribeInst* each : found) --m_other_arrivals[each->ID];
  });
  Listen(CommonNetwork::OnReturnToLogin, [this] { m_other_arrivals.clear(); });
  Listen(Engine::OnSceneLoaded, &PassingTribes::Forget);
}

void PassingTribes::Forget(const std::string& scene) {
  CommonNetwork::Instance->MyCurrentSearchTribeDataList.clear();
  if (!Common::Instance || scene != Common::Instance->SceneHome) return;  // one of them may be the enemy of a battle
  for (const auto& [id, arrivals] : m_other_arrivals) {
    TribeInst* tribe = arrivals == 0 ? TribeInfo::GetInst(id) : nullptr;
    if (!tribe) continue;
    // What else it owns, a hunt or a call for help, came by other ways and stays.
    tribe->ClearRelateObjList<BuildingInst>(false);
    tribe->ClearRelateObjList<PositionInst>(false);
    tribe->ClearRelateObjList<AvatarInst>(false);
    TribeInfo::RemoveInst(*tribe, false);
  }
  std::erase_if(m_other_arrivals, [](const auto& each) { return each.second == 0; });
}
