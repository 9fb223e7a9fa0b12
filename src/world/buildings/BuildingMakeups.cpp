#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "data/LocalDataManager.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/model/Renderer.h"
#include "world/buildings/Building.h"
#include "world/buildings/Makeup.h"

// The decorations of buildings. A building has at most one decoration of each type, for example one flag.

namespace {

// Whether the building's record stores decorations of this type. The other types depend on the building's grade or its
// boss.
bool IsStoredInRecord(MakeupType type) {
  return type != MakeupType::Roof && type != MakeupType::Upgrade && type != MakeupType::Boss;
}

}  // namespace

// Puts decorations on the building: those in its record (or in its table row, if it has no record), and the decoration
// for its grade.
void Building::UpdateMakeups() {
  if (!MyData() || !IsIdle()) return;  // building sites and ruins get no decorations
  // On a panel, the home is shown without the decorations in its record.
  const bool is_home_on_panel = OnlyForDisp && MyType == BuildingType::Home;
  if (!MyInst) {
    for (const int id : MyData()->MakeupIDs()) ChangeMakeup(id);
  } else if (!is_home_on_panel) {
    const std::vector<int> ids = MyInst->Makeups;  // a copy, because ChangeMakeup changes the record
    for (const int id : ids) ChangeMakeup(id);
  }
  if (const BuildingGradeGrowthData* growth = MyCurGrowthData()) {
    for (Makeup* each : ChangeMakeup(growth->MakeupID)) each->WearTexture(growth->TextureIndex);
  }
  OnUpdateMakeups(*this);
}

// Puts a decoration on the building. Returns one object for each place where the building shows the decoration.
std::vector<Makeup*> Building::ChangeMakeup(int makeup_id) {
  const MakeupData* row = makeup_id > 0 ? DataBank().MakeupDB.Find(makeup_id) : nullptr;
  if (!row) return {};
  RemoveMakeup(row->MyType());
  std::vector<Makeup*> created = CreateMakeups(*row);

  if (MyInst && !OnlyForDisp && IsStoredInRecord(row->MyType())) {
    MyInst->ChangeMakeup(makeup_id);
    const bool does_server_know_building = !MyInst->IsLocal && MyInst->IsMine();
    if (does_server_know_building) BuildingMessages::SubmitBuildingChangeMakeup(InstID, makeup_id);
  }
  OnBuildingMakeupChange(*this);
  return created;
}

// Creates a copy of the decoration at each place that PointsFor returns.
std::vector<Makeup*> Building::CreateMakeups(const MakeupData& row) {
  constexpr int AboveModel = 100;  // in the draw order
  std::vector<Makeup*> created;
  const SceneObject* original = CommonNetwork::LoadResource(ResourceType::Makeup, row.PrefabName);
  for (SceneObject* point : PointsFor(row.MyType())) {
    SceneObject* object = CreateFrom(original, point);
    Makeup* makeup = object ? object->Get<Makeup>() : nullptr;
    if (!makeup) continue;
    makeup->Create(*this, row.ID);
    if (RenderQueue != 0) makeup->ChangeRenderQueue(Drawable::FirstDrawOrder + RenderQueue + AboveModel);
    m_cur_makeup_list.emplace_back(makeup);
    created.push_back(makeup);
  }
  return created;
}

// The part of the model with this name, or the whole building if there is none.
SceneObject* Building::PointOrBuilding(const std::string& name) {
  SceneObject* point = FindPointByName(name);
  return point ? point : &Object();
}

// Returns the parts of the model to which a decoration of this type is attached.
std::vector<SceneObject*> Building::PointsFor(MakeupType mtype) {
  switch (mtype) {
    case MakeupType::Flag:
      return {PointOrBuilding(FlagPointName)};
    case MakeupType::Idol:
    case MakeupType::Boss:
      return {PointOrBuilding(IdolPointName)};
    case MakeupType::Fire:
      return {PointOrBuilding(FirePointName)};
    case MakeupType::Bell:
      return {PointOrBuilding(BellPointName)};
    case MakeupType::Roof:
      return {PointOrBuilding(RoofPointName)};
    case MakeupType::Product:
      return {PointOrBuilding(ProductPointName)};
    case MakeupType::Photo:
      return {PointOrBuilding(PhotoPointName)};
    case MakeupType::Upgrade: {
      std::vector<SceneObject*> points;
      for (const Ref<Renderer>& each : CurMeshRenders()) {
        if (each && each->Object().Name() == UpgradePointName) points.push_back(&each->Object());
      }
      return points;
    }
    default:
      return {GetModelRoot()};
  }
}

// Removes the decoration of this type. Returns its ID, or 0 if there is none.
int Building::RemoveMakeup(MakeupType mtype) {
  int removed_id = 0;
  std::vector<Ref<Makeup>> others;
  for (const Ref<Makeup>& each : m_cur_makeup_list) {
    if (!each) continue;
    if (each->MyData()->MyType() != mtype) {
      others.push_back(each);
      continue;
    }
    removed_id = each->ProtoID;
    each->Object().Destroy();
  }
  m_cur_makeup_list = std::move(others);
  // A building that is only shown on a panel (OnlyForDisp) must not change the record.
  if (removed_id > 0 && MyInst && !OnlyForDisp) MyInst->RemoveMakeup(removed_id);
  return removed_id;
}

void Building::ClearMakeup() {
  for (const Ref<Makeup>& each : std::exchange(m_cur_makeup_list, {})) {
    if (each) each->Object().Destroy();
  }
}
