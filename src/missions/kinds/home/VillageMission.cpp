#include "missions/kinds/home/VillageMission.h"

#include "app/Common.h"
#include "data/rows/StoreRows.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "ui/store/UIStoreContentBase.h"
#include "ui/store/UIStoreItem.h"
#include "world/WorldManager.h"

COMPONENT(VillageMission)

namespace {
std::vector<Building*> WithRecords(std::vector<Building*> buildings) {
  std::erase_if(buildings, [](const Building* each) { return !each || !each->MyInst || !each->MyData(); });
  return buildings;
}
}  // namespace

VillageMission::Buildings VillageMission::AllBuildings() {
  Buildings all;
  if (!WorldManager::Instance) return all;
  for (const Ref<Building>& each : WorldManager::Instance->BuildingList()) all.push_back(each.Get());
  std::ranges::stable_sort(all, {}, [](const Building* each) { return each->InstID; });
  return WithRecords(std::move(all));
}

VillageMission::Buildings VillageMission::BuildingsOf(int building_id) {
  return WorldManager::Instance ? WithRecords(WorldManager::Instance->FindBuildingsByID(building_id)) : Buildings();
}

VillageMission::Buildings VillageMission::BuildingsOfType(BuildingType type) {
  return WorldManager::Instance ? WithRecords(WorldManager::Instance->FindBuildingsByType(type)) : Buildings();
}

void VillageMission::Indicate(Building& building) {
  m_cur_step = MStep::WaitUIBuildingPop;
  m_point_building_id = building.ProtoID;
  Common::ShowIndicator(&building.Object());
}

void VillageMission::PointAtFinishNow(int building_inst_id, float delay) {
  PointAt(FindButton("BtnFinish_" + std::to_string(building_inst_id)), delay);
}

namespace {

// Scrolls a list until the item is in the middle. Then switches the centering off again; otherwise the list would also
// centre an item after each drag by the player.
void ScrollToMiddle(Centering& list, SceneObject& item) {
  list.SetOn(true);
  list.Center(item);
  list.ListenOnce(list.OnEnd, [&list] { list.SetOn(false); });
}

}  // namespace

// Scrolls the shop to the product or building with the ID `the_id`, and points at its buy button.
void VillageMission::PointAtArticle(UIStoreContentBase& shop, int the_id, const Vec3& offset) {
  constexpr float UntilShopIsStill = 0.3f;  // seconds
  shop.After(UntilShopIsStill, [mission = Ref<VillageMission>(this), &shop, the_id, offset] {
    UIStoreItem* article = shop.CurStoreIconList().Find(
        [the_id](const UIStoreItem& each) { return each.MyData && each.MyData->TheID == the_id; });
    if (!mission || !article) return;
    mission->PointAt(article->UIBtnBuy, UsualDelay, offset);
    if (shop.UICenterOnContents) ScrollToMiddle(*shop.UICenterOnContents, article->Object());
  });
}

void VillageMission::RecheckOnStock() {
  const auto recheck = [this] { CheckMissionCanAction(); };
  Listen(TribeInfo::OnTribeProductsAdd, recheck);
  Listen(TribeInfo::OnTribeProductsUse, recheck);
  // The two events above are usually not raised when a server adds money.
  Listen(BuildingMessages::OnGetStorageInstData, recheck);
}

void VillageMission::WaitToAchieve() {
  if (MyInst->CurStepValue < MissionStep::WaitToAchieve) MyInst->ChangeMissionStep(MissionStep::WaitToAchieve, false);
}
