#include "world/WorldManager.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/network/TribeCorrection.h"
#include "battle/BattleInfo.h"
#include "battle/BattleManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/base/Log.h"
#include "platform/ui/Camera.h"
#include "scene/ai/AvatarAIWorker.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "scene/avatars/outfit/Horse.h"
#include "world/HomeManager.h"
#include "world/buildings/Building.h"
#include "world/scenery/ScreenEffects.h"

COMPONENT(ScenePlace)
COMPONENT(WorldManager)

namespace {

using Buildings = std::vector<Ref<Building>>;

template <class Condition>
Building* FirstBuilding(const Buildings& buildings, Condition condition) {
  for (const Ref<Building>& each : buildings) {
    if (each && condition(*each)) return each.Get();
  }
  return nullptr;
}

// All buildings that meet the condition and are not destroyed, the oldest first.
template <class Condition>
std::vector<Building*> FindStandingBuildings(const Buildings& buildings, Condition condition) {
  std::vector<Building*> found;
  for (const Ref<Building>& each : buildings) {
    if (each && condition(*each) && each->MyInst->MyState() != BuildingInstState::Destoy) found.push_back(each.Get());
  }
  std::ranges::stable_sort(found, {}, [](const Building* each) { return each->InstID; });
  return found;
}

bool CanBeAttacked(const Building& building, int team) {
  return building.Team == team && building.MyType != BuildingType::None && building.MyType != BuildingType::BuildSlot &&
         building.MyData()->BuildingTarget != 0 && !building.IsDestroyed();
}

float MiddleOf(const Building& building) { return building.Object().Position.x + building.BodyRect.x / 2; }
void PutMiddleAt(Building& building, Vec3 place) {
  building.Object().Position = place - Vec3{building.BodyRect.x / 2, 0, 0};
}

// Returns the component of type Kind from the template that this table row names. Returns null if the row is null, or
// if there is no such template.
template <class Kind>
const Kind* TemplateOf(ResourceType type, const ObjectData* row) {
  const SceneObject* original = row ? CommonNetwork::LoadResource(type, row->PrefabName) : nullptr;
  return original ? original->Get<Kind>() : nullptr;
}

const SceneObject* MeshOf(ResourceType type, const ObjectData* row) {
  const GameBehaviour* original = TemplateOf<GameBehaviour>(type, row);
  return original ? original->PrefabMesh.Original() : nullptr;
}

}  // namespace

// Stores how the scene file has placed the camera and the scenery.
void WorldManager::Created() {
  Instance = this;
  if (MainCamera) m_camera_parent = MainCamera->Object().Parent();
  if (AvatarRoot) m_ground_y = AvatarRoot->Position.y;
  FindLayers();
  FitToScreen();
  Listen(Building::OnBuidDestroied, &WorldManager::OnBuidDestroied);
  Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) {
    // TribeCorrection requests the tribe again if the client's own records may be wrong.
    const bool is_correction = TribeCorrection::IsUnderWay() && tribe.ID == MyTribeInstID;
    if (is_correction && HomeManager::Instance) OnVillageCorrected();
  });
}

void WorldManager::Destroyed() {
  RemoveVillagerRecords();
  if (TribeInst* tribe = MyTribeInst(); tribe && !tribe->Permanent) TribeInfo::RemoveInst(*tribe, /*delete_db=*/false);
}

TribeInst* WorldManager::MyTribeInst() const {
  if (!m_my_tribe_inst) m_my_tribe_inst = TribeInfo::GetInst(MyTribeInstID);
  return m_my_tribe_inst;
}

TribeInst* WorldManager::AttTribeInst() const {
  if (!m_att_tribe_inst) m_att_tribe_inst = TribeInfo::GetInst(AttackTribeInstID);
  return m_att_tribe_inst;
}

const TribeData* WorldManager::MyTribeData() const { return MyTribeInst() ? MyTribeInst()->MyData() : nullptr; }

// --- loading ---

// Prepares the scene for the village of a tribe, or for a battle against this tribe.
void WorldManager::InitialWorld(int tribe_inst_id, const std::string& scene_name) {
  MyTribeInstID = tribe_inst_id;
  m_my_tribe_inst = nullptr;
  m_fullscreen_effect_count = 0;
  m_cur_bind_target = nullptr;
  if (BattleManager::Instance) LoadBattleBackground(BattleInfo::Instance().IsDuel() ? "Battle0" : scene_name);
  LogLine("Finish InitialWorld.");
}

// Loads the buildings and people of a tribe's village, or the buildings of a battlefield.
void WorldManager::LoadScene(int tribe_inst_id, int att_tribe_inst_id) {
  // Clears the tribes that MyTribeInst and AttTribeInst have cached, so that their next calls look up the new tribes.
  m_my_tribe_inst = m_att_tribe_inst = nullptr;
  MyTribeInstID = tribe_inst_id;
  AttackTribeInstID = att_tribe_inst_id;
  ClearScene();
  if (TribeInst* tribe = MyTribeInst()) {
    if (HomeManager::Instance) LoadVillage(*tribe);
    if (BattleManager::Instance) LoadBattleLine(*tribe);
    CreateResidents();  // only the village has places for residents
  }
  UpdateBuildingPos();
  UpdateCameraPos(/*point=*/{}, /*check_bound=*/true);
}

// Removes all buildings and villagers from the village or battlefield.
void WorldManager::ClearScene() {
  const Buildings old_buildings = std::exchange(m_building_list, {});
  for (const Ref<Building>& each : old_buildings) {
    if (!each) continue;
    each->ClearWorkers();
    // The building still exists until the end of the frame, but must no longer react to events of its record.
    each->StopListening();
    each->Object().Destroy();
  }
  m_block_building_list.clear();  // the buildings that block the road
  HomeList = {};
  const std::vector<PooledRef<Avatar>> old_villagers = std::exchange(m_villagers, {});
  for (const PooledRef<Avatar>& each : old_villagers) {
    if (each) each->RemoveAvatar(/*delay_remove=*/false);
  }
  RemoveVillagerRecords();  // CreateVillager has generated them
}

void WorldManager::RemoveVillagerRecords() {
  for (AvatarInst* each : std::exchange(m_villager_insts, {})) AvatarInfo::RemoveInst(*each, /*delete_db=*/false);
}

// Creates the buildings that the tribe owns but that the village does not show yet. Leaves out kinds of buildings for
// which the scene has no place.
void WorldManager::AddMissingBuildings(const TribeInst& tribe) {
  for (const Ref<ScenePlace>& place : InitBuildingList) {
    for (BuildingInst* each : tribe.FindBuildingInstsByProtoID(place->ProtoID)) AddBuilding(each, VillageTeam);
  }
}

void WorldManager::LoadVillage(TribeInst& tribe) {
  AddMissingBuildings(tribe);
  ArrangeVillage();
  CreateMine("PrefabMineRocks", CommonManager::RocksMineProtoID);
  CreateMine("PrefabMineWoods", CommonManager::WoodsMineProtoID);
  if (SceneObject* unused = SceneObject::Find("PrefabTechnology")) unused->Show(false);
  for (const Ref<Building>& each : Buildings(m_building_list)) each->TryStart();
}

// Puts the buildings of the village in their places. The player can change the order of most buildings. If there are
// too few places, the village becomes longer.
void WorldManager::ArrangeVillage() {
  std::vector<Building*> movable, fixed;
  std::vector<Vec3> places;  // for the movable buildings
  for (const Ref<ScenePlace>& place : InitBuildingList) {
    bool has_movable_building = false;
    for (const Ref<Building>& each : m_building_list) {
      if (!each || each->ProtoID != place->ProtoID) continue;
      if (each->StaticPosition) {
        PutMiddleAt(*each, place->Object().Position);
        fixed.push_back(each.Get());
      } else {
        movable.push_back(each.Get());
        has_movable_building = true;
      }
    }
    if (has_movable_building) places.push_back(place->Object().Position);
  }

  m_length_of_added_plots = 0;
  while (places.size() < movable.size()) {
    places.push_back(places.back() + Vec3{PlotWidth, 0, 0});
    m_length_of_added_plots += PlotWidth;
  }
  // The player cannot move these buildings, but they make room for the added plots.
  for (Building* each : fixed) each->Object().Position.x += m_length_of_added_plots;

  std::ranges::stable_sort(movable, {}, [](const Building* each) { return each->MyInst->Position; });
  for (std::size_t i = 0; i < movable.size(); ++i) PutMiddleAt(*movable[i], places[i]);
}

// Updates the village when TribeCorrection has fetched the tribe's data again.
void WorldManager::OnVillageCorrected() {
  AddMissingBuildings(*MyTribeInst());
  ArrangeVillage();
  UpdateBuildingPos();
  for (const Ref<Building>& each : Buildings(m_building_list)) each->UpdateFromRecord();
}

void WorldManager::AddToVillage(BuildingInst& inst) {
  if (!CreateBuilding(&inst, VillageTeam)) return;
  ArrangeVillage();
  UpdateBuildingPos();
}

// Creates a mine at the place of the scene's object with the name `marker_name`. If the scene has no such object,
// creates nothing.
void WorldManager::CreateMine(std::string_view marker_name, int building_id) {
  const SceneObject* marker = SceneObject::Find(marker_name);
  Building* mine = marker ? CreateLocalBuilding(building_id, -1) : nullptr;
  if (mine) mine->Object().Position = marker->Position;
}

// Creates the buildings of a battle. In a duel, flags separate the buildings of the two tribes.
void WorldManager::LoadBattleLine(TribeInst& defender) {
  constexpr int WarFlagProtoID = 1300, WarFlags = 3;
  int defenders_start = 0;
  if (BattleInfo::Instance().IsDuel()) {
    int last_position = 0;
    if (TribeInst* attacker = AttTribeInst()) last_position = CreateBuildingsByTribe(*attacker, AttackingTeam, 0);
    for (int i = 0; i < WarFlags; ++i) {
      ++last_position;
      CreateLocalBuilding(WarFlagProtoID, last_position);
    }
    defenders_start = last_position + 1;
  } else {
    const bool is_hero_on_battlefield = BattleManager::Instance->ShowHero;
    if (!is_hero_on_battlefield) CreateHomeAttacker();
  }
  CreateBuildingsByTribe(defender, DefendingTeam, defenders_start);
}

// Creates the camp of the attackers. Its grade is that of their home, except in the first battle.
void WorldManager::CreateHomeAttacker() {
  constexpr int GradeInFirstBattle = 30;
  if (m_home_att_inst) {
    m_home_att_inst->State = BuildingInstState::Idle;  // a destroyed camp is whole again
  } else {
    int grade = AttTribeInst() ? AttTribeInst()->GetHomeGrade() : 1;
    if (BattleInfo::Instance().IsFirstBattle()) grade = GradeInFirstBattle;
    m_home_att_inst =
        BuildingInfo::GenerateBuildingInst(/*tribe_inst_id=*/0, CommonManager::HomeAttackerProtoID, /*position=*/-1,
                                           grade, BuildingInstState::Idle, /*permanent=*/false);
  }
  CreateBuilding(m_home_att_inst, AttackingTeam);
}

// Creates the villagers for which the scene has places.
void WorldManager::CreateResidents() {
  for (const Ref<ScenePlace>& place : InitAvatarList) {
    Avatar* avatar = CreateVillager(place->ProtoID, place->Object().Position);
    if (AvatarAIWorker* worker = avatar ? avatar->CurAIWorker() : nullptr) worker->IsResident = true;
  }
}

// Villagers need a record like all avatars. Theirs is generated here, and RemoveVillagerRecords removes it.
Avatar* WorldManager::CreateVillager(int proto_id, Vec3 position) {
  AvatarInst* inst = AvatarInfo::GenerateTemporary(proto_id);
  if (!inst) return nullptr;
  m_villager_insts.emplace_back(inst);
  const AvatarSetup setup{.Pooled = true, .Mode = Common::GameState::Home, .HasAI = true, .StartPos = position};
  Avatar* avatar = AvatarManager::CreateAvatar(inst->ID, setup);
  if (!avatar) return nullptr;
  avatar->Object().Scale = {VillagerScale, VillagerScale, 1};
  m_villagers.emplace_back(avatar);
  return avatar;
}

// Creates the tribe's buildings in a row, and returns their number. On both sides, the first building is nearest to the
// enemy.
int WorldManager::CreateBuildingsByTribe(TribeInst& tribe_inst, int team, int first_position) {
  const std::vector<BuildingInst*> records = BuildingsForLine(tribe_inst);
  const bool is_mirrored = BattleManager::Instance && team == AttackingTeam;
  const int count = static_cast<int>(records.size());
  int mirrored_position = count;
  for (BuildingInst* each : records) {
    each->LocalPosition = is_mirrored ? mirrored_position : AddSaturating(each->Position, first_position);
    --mirrored_position;
    CreateBuilding(each, team);
  }
  return count;
}

// Returns the tribe's buildings that the scene has to show, but does not show yet. Also repairs the buildings that an
// earlier battle has destroyed.
std::vector<BuildingInst*> WorldManager::BuildingsForLine(const TribeInst& tribe) const {
  const bool in_battle = static_cast<bool>(BattleManager::Instance);
  std::vector<BuildingInst*> records;
  for (BuildingInst* each : tribe.BuildingInstList()) {
    if (each->MyState() == BuildingInstState::Destoy) each->State = BuildingInstState::Idle;
    const BuildingInstState state = each->MyState();
    const bool is_built =
        state != BuildingInstState::Locked && state != BuildingInstState::InPackage && !each->IsSite();
    // At present, only battles call this function. A village would show all buildings but those that produce enemies
    // (type Spawn).
    const bool belongs_here =
        in_battle ? CommonManager::ValidInBattle(each->MyData()) : each->MyType() != BuildingType::Spawn;
    if (is_built && belongs_here && !FindBuildingByInstID(each->ID)) records.push_back(each);
  }
  std::ranges::stable_sort(records, {}, &BuildingInst::Position);
  return records;
}

Building* WorldManager::CreateLocalBuilding(int building_id, int position) {
  if (building_id <= 0) return nullptr;
  BuildingInst* inst = BuildingInfo::GenerateBuildingInst(/*tribe_inst_id=*/0, building_id, position, /*grade=*/1,
                                                          BuildingInstState::Idle, /*permanent=*/false);
  return CreateBuilding(inst, AttackingTeam);
}

Building* WorldManager::CreateBuilding(BuildingInst* inst, int team) {
  Building* building = AddBuilding(inst, team);
  if (!building) return nullptr;
  building->Object().Position = BuildingLinePos;
  if (building->IsBlockRoad) m_block_building_list.emplace_back(building);
  OnCreateBuilding(*building);
  return building;
}

// Creates the building of a record, without giving it a place. Returns null if that building exists already, or if the
// tables or templates have no building of its kind.
Building* WorldManager::AddBuilding(BuildingInst* inst, int team) {
  if (!inst || FindBuildingByInstID(inst->ID)) return nullptr;
  const BuildingData* row = inst->MyData();
  if (!row || row->PrefabName.empty()) return nullptr;
  const Building* original = TemplateOf<Building>(ResourceType::Building, row);
  if (!original) {
    Log::Write(LogLevel::Warning, row->Name + " Prefab Not Found!");
    return nullptr;
  }
  SceneObject* created = CreateFrom(&original->Object(), AvatarRoot.Get());
  if (!created) return nullptr;
  Building* building = created->Get<Building>();
  building->Create(*inst, team, *row, /*for_disp=*/false);  // a real building, not a copy that is only for show

  // Stores the main building of each team in HomeList.
  const bool is_defender = BattleManager::Instance && team == DefendingTeam;
  Ref<Building>& home_of_team = HomeList[is_defender ? DefendingTeam : AttackingTeam];
  const bool is_first_home = row->MyType() == BuildingType::Home && !home_of_team;
  if (is_first_home) home_of_team = building;
  m_building_list.emplace_back(building);
  return building;
}

// In the village, a destroyed building is gone for good. In a battle its ruin stays.
void WorldManager::OnBuidDestroied(Building& building) {
  if (!HomeManager::Instance) return;
  std::erase(m_building_list, Ref(building));
  if (building.MyInst) BuildingInfo::RemoveInst(*building.MyInst, /*delete_db=*/false);
  building.Object().Destroy();
  UpdateBuildingPos();
}

// --- layout ---

// Updates the order of the buildings and the limits of the camera after buildings were added, removed or moved.
void WorldManager::UpdateBuildingPos() {
  std::erase(m_building_list, Ref<Building>());
  std::erase(m_block_building_list, Ref<Building>());  // the buildings that block the road
  // Both branches set StartLine and EndLine, the left and right end of the land.
  if (BattleManager::Instance) {
    LayOutBattleLine();
  } else if (const HomeManager* home = HomeManager::Instance.Get()) {
    std::ranges::stable_sort(m_building_list, {}, [](const Ref<Building>& each) { return MiddleOf(*each); });
    if (home->StartPoint) StartLine = home->StartPoint->Position;
    if (home->EndPoint) EndLine = home->EndPoint->Position + Vec3{m_length_of_added_plots, 0, 0};
  }
  UpdateCameraLimits();
  UpdateSceneBG();
  OnUpdateBuildingPos();
}

// Puts the buildings of a battle side by side, and finds out how far the battlefield reaches.
void WorldManager::LayOutBattleLine() {
  constexpr float RoomBeforeHome = 30, RoomBeforeAndBehindHome = 130;
  const auto local_position = [](const Ref<Building>& each) { return each->MyInst->LocalPosition; };
  std::ranges::stable_sort(m_building_list, {}, local_position);
  std::ranges::stable_sort(m_block_building_list, {}, local_position);  // for FindFirstBlockBuilding

  // On taller screens, the buildings stand farther apart, but are not larger.
  const float scale = Common::ScreenScaleRate();
  float next_x = BattleInfo::Instance().IsDuel() ? 0 : BuildingStartPosX;
  float field_start = 0, field_end = BuildingStartPosX;
  for (const Ref<Building>& each : m_building_list) {
    // Some buildings do not belong to the row and stay where they are, for example the attackers' camp.
    if (each->StaticPosition || local_position(each) < 0) continue;
    const bool is_home = each->MyType == BuildingType::Home;
    const float x = is_home ? next_x + RoomBeforeHome : next_x;
    const float width = each->BodyRect.x;
    each->Object().Position.x = x;
    next_x += scale * (is_home ? width + RoomBeforeAndBehindHome : width);

    const bool can_extend_field = each->MyType != BuildingType::None && each->MyType != BuildingType::Spawn;
    if (!can_extend_field) continue;
    if (x + width > field_end) {
      field_end = x + width;
    } else {
      field_start = std::min(field_start, x);  // stays 0 at present, because no building is to the left of x = 0
    }
  }
  StartLine = {field_start, 0, 0};
  EndLine = {field_end, 0, 0};
}

// Returns the neighbour with which the building can change places, or null if there is none. Homes and gates keep their
// places.
Building* WorldManager::FindMovableNeighbour(const Building& building, bool to_left) const {
  const auto is_home_or_gate = [](const Building& each) {
    return each.MyType == BuildingType::Home || each.MyType == BuildingType::Gate;
  };
  // How far `other` is away in the direction of the search. Negative if it is in the opposite direction.
  const auto distance = [&](const Building& other) {
    const float to_the_right = MiddleOf(other) - MiddleOf(building);
    return to_left ? -to_the_right : to_the_right;
  };
  Building* nearest = nullptr;
  for (const Ref<Building>& each : m_building_list) {
    if (!each || each->StaticPosition || distance(*each) <= 0) continue;
    if (!nearest || distance(*each) < distance(*nearest)) nearest = each.Get();
  }
  if (!nearest) return nullptr;
  const bool can_swap = !building.StaticPosition && !is_home_or_gate(building) && !is_home_or_gate(*nearest);
  return can_swap ? nearest : nullptr;
}

// Lets two buildings change places, on the screen and in their records.
void WorldManager::SwapBuildings(Building& building, Building& next_building) {
  const float distance = MiddleOf(next_building) - MiddleOf(building);
  building.Object().Position.x += distance;
  next_building.Object().Position.x -= distance;
  const int position = building.MyInst->Position;
  building.MyInst->ChangePosition(next_building.MyInst->Position);
  next_building.MyInst->ChangePosition(position);
  UpdateBuildingPos();
}

// --- searches ---

std::vector<Building*> WorldManager::FindBuildingsByID(int building_id) const {
  return FindStandingBuildings(m_building_list, [&](const Building& each) { return each.ProtoID == building_id; });
}

std::vector<Building*> WorldManager::FindBuildingsByType(BuildingType btype) const {
  return FindStandingBuildings(m_building_list, [&](const Building& each) { return each.MyType == btype; });
}

Building* WorldManager::OldestBuilding(int building_id) {
  const std::vector<Building*> found = Instance ? Instance->FindBuildingsByID(building_id) : std::vector<Building*>();
  return found.empty() ? nullptr : found.front();
}

Building* WorldManager::GetBuildingByPosition(int position) const {
  return FirstBuilding(m_building_list, [&](const Building& each) { return each.MyInst->Position == position; });
}

Building* WorldManager::FindBuildingByInstID(int building_inst_id) const {
  return FirstBuilding(m_building_list, [&](const Building& each) { return each.InstID == building_inst_id; });
}

Building* WorldManager::FindBuildingByGameBehaviourID(int gid) const {
  return FirstBuilding(m_building_list, [&](const Building& each) { return each.GameBehaviorID == gid; });
}

Building* WorldManager::MyWoods() const {
  return FirstBuilding(m_building_list,
                       [](const Building& each) { return each.ProtoID == CommonManager::WoodsMineProtoID; });
}

Building* WorldManager::FindFirstBlockBuilding(int target_team) const {
  return FirstBuilding(m_block_building_list, [&](const Building& each) { return CanBeAttacked(each, target_team); });
}

// Returns the nearest building of the team that can be attacked. If two are about equally near, prefers the one on the
// right.
Building* WorldManager::FindNearestBuilding(Vec3 pos, int team) const {
  Building* nearest = nullptr;
  float distance_to_middle_of_nearest = 0;
  for (const Ref<Building>& each : m_building_list) {
    if (!each || !CanBeAttacked(*each, team)) continue;
    const float distance_to_edge = each->FarFromHere(pos);
    if (nearest && distance_to_middle_of_nearest <= distance_to_edge) continue;
    nearest = each.Get();
    distance_to_middle_of_nearest = std::abs(each->CurPos().x - pos.x);
  }
  return nearest;
}

Vec3 WorldManager::GetTargetPos(const GameBehaviour& target, int avatar_team) {
  return target.Object().Position + Vec3{avatar_team == DefendingTeam ? target.BodyRect.x : 0, 0, 0};
}

const SceneObject* WorldManager::GetBuildingMesh(int building_id) {
  return MeshOf(ResourceType::Building, DataBank().GetBuildingData(building_id));
}

const SceneObject* WorldManager::GetMakeupMesh(int makeup_id) {
  return MeshOf(ResourceType::Makeup, DataBank().MakeupDB.Find(makeup_id));
}

const SceneObject* WorldManager::GetAvatarMesh(int avatar_id) {
  return MeshOf(ResourceType::Avatar, DataBank().AvatarDB.Find(avatar_id));
}

const SceneObject* WorldManager::GetHorseMesh(int horse_id) {
  const Horse* original = TemplateOf<Horse>(ResourceType::Horse, DataBank().HorseDB.Find(horse_id));
  return original && !original->PrefabMeshList.empty() ? original->PrefabMeshList.front().Original() : nullptr;
}
