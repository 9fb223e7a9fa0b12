#include <algorithm>

#include "app/network/CommonNetwork.h"
#include "data/LocalDataManager.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "platform/model/Renderer.h"
#include "world/buildings/Building.h"
#include "world/buildings/Makeup.h"

// A building has at most one kind of decoration of each type. Decorations are attached to the model, and are created
// again when the model changes.

namespace {

// Whether the building's record stores decorations of this type. The other types depend on the building's grade or its
// boss.
bool IsStoredInRecord(MakeupType type) {
  return type != MakeupType::Roof && type != MakeupType::Upgrade && type != MakeupType::Boss;
}

}  // namespace

// Shows the decorations that the record and the grade ask for. A copy of the home on a panel only has those of its
// grade.
void Building::UpdateMakeups() {
  if (!MyData() || !IsIdle()) return;
  if (!MyInst) {
    for (const int id : MyData()->MakeupIDs()) ChangeMakeup(id);
  } else if (!OnlyForDisp || MyType != BuildingType::Home) {
    for (const int id : std::vector(MyInst->Makeups)) ChangeMakeup(id);
  }
  if (const BuildingGradeGrowthData* growth = MyCurGrowthData()) {
    for (Makeup* each : ChangeMakeup(growth->MakeupID)) each->WearTexture(growth->TextureIndex);
  }
  OnUpdateMakeups(*this);
}

// Creates a decoration at each point of the model where it belongs, and stores it in the record.
std::vector<Makeup*> Building::ChangeMakeup(int makeup_id) {
  constexpr int AboveModel = 100;  // in the draw order
  const MakeupData* row = makeup_id > 0 ? DataBank().MakeupDB.Find(makeup_id) : nullptr;
  if (!row) return {};
  RemoveMakeup(row->MyType());

  std::vector<Makeup*> created;
  const SceneObject* original = CommonNetwork::LoadResource(ResourceType::Makeup, row->PrefabName);
  for (SceneObject* point : PointsFor(row->MyType())) {
    SceneObject* object = CreateFrom(original, point);
    Makeup* makeup = object ? object->Get<Makeup>() : nullptr;
    if (!makeup) continue;
    makeup->Create(*this, makeup_id);
    if (RenderQueue != 0) makeup->ChangeRenderQueue(Drawable::FirstDrawOrder + RenderQueue + AboveModel);
    m_cur_makeup_list.emplace_back(makeup);
    created.push_back(makeup);
  }

  if (MyInst && !OnlyForDisp && IsStoredInRecord(row->MyType())) {
    MyInst->ChangeMakeup(makeup_id);
    const bool does_server_know = !MyInst->IsLocal && MyInst->IsMine();
    if (does_server_know) BuildingMessages::SubmitBuildingChangeMakeup(InstID, makeup_id);
  }
  OnBuildingMakeupChange(*this);
  return created;
}

// The parts of the model to which decorations of this type are attached. Only upgrade decorations can have several.
std::vector<SceneObject*> Building::PointsFor(MakeupType mtype) {
  const auto at = [this](const std::string& name) {
    SceneObject* point = FindPointByName(name);
    return std::vector{point ? point : &Object()};
  };
  switch (mtype) {
    case MakeupType::Flag:
      return at(FlagPointName);
    case MakeupType::Idol:
    case MakeupType::Boss:
      return at(IdolPointName);
    case MakeupType::Fire:
      return at(FirePointName);
    case MakeupType::Bell:
      return at(BellPointName);
    case MakeupType::Roof:
      return at(RoofPointName);
    case MakeupType::Product:
      return at(ProductPointName);
    case MakeupType::Photo:
      return at(PhotoPointName);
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

// Removes the decoration of this type, also from the record. Returns its ID, or 0 if there is none.
int Building::RemoveMakeup(MakeupType mtype) {
  int removed_id = 0;
  std::erase_if(m_cur_makeup_list, [&](const Ref<Makeup>& each) {
    if (!each) return true;
    if (each->MyData()->MyType() != mtype) return false;
    removed_id = each->ProtoID;
    each->Object().Destroy();
    return true;
  });
  if (removed_id > 0 && MyInst && !OnlyForDisp) MyInst->RemoveMakeup(removed_id);
  return removed_id;
}

void Building::ClearMakeup() {
  for (const Ref<Makeup>& each : std::exchange(m_cur_makeup_list, {})) {
    if (each) each->Object().Destroy();
  }
}
