#include <algorithm>

#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"

// The places of avatars in the tribe's three formations, and the places of buildings in the village.

namespace {

constexpr int GroupCount = 3;  // how many formations a tribe has

// How many places a formation has for avatars of that type.
int PlaceCountOf(AvatarType type) {
  const CommonData& common = CommonManager::MyCommonData();
  if (type == AvatarType::Warrior) return common.MaxFighterCount;
  return type == AvatarType::Hero ? common.MaxHeroCount : 0;
}

PositionInst* FindPlace(const TribeInst& tribe, const AvatarInst& avatar, int group_id, int position) {
  const bool is_hero = avatar.MyType() == AvatarType::Hero;
  return tribe.GetRelateObjByProtoID<PositionInst>(PositionInfo::GetPositionProtoID(is_hero, group_id, position));
}

}  // namespace

// Returns the places of a formation, sorted by Position. If `atype` is not None, leaves out places that have an avatar
// of another type.
std::vector<PositionInst*> TribeInst::GetGroupPositions(int groupid, AvatarType atype) const {
  std::vector<PositionInst*> places = GetRelateObjList<PositionInst>();
  std::erase_if(places, [&](const PositionInst* place) {
    const AvatarInst* avatar = place->MyAvatarInst();
    return place->GroupID != groupid || (atype != AvatarType::None && avatar && avatar->MyType() != atype);
  });
  std::ranges::stable_sort(places, {}, &PositionInst::Position);  // the hero on the first place fights first
  return places;
}

// Puts an avatar on a place of a formation. Returns false if he may not stand there, for example because he already has
// a place in this formation.
bool TribeInst::AddAvatarToPosition(const AvatarInst& avatar_inst, int group_id, int position) {
  const bool is_formation = group_id >= 0 && group_id < GroupCount;
  const bool is_place = position >= 0 && position < PlaceCountOf(avatar_inst.MyType());
  if (!is_formation || !is_place || avatar_inst.TribeInstID != ID) return false;
  for (const PositionInst* place : GetGroupPositions(group_id, AvatarType::None)) {  // places for all types of avatars
    if (place->MyAvatarInst() == &avatar_inst) return false;
  }
  PositionInst* place = FindPlace(*this, avatar_inst, group_id, position);
  if (place) place->ChangeAvatar(avatar_inst);  // if the place has no record yet, the server sends it later
  return true;
}

// Adds an avatar to all formations that have a free place.
void TribeInst::TryAutoAddToPosition(const AvatarInst& avatar_inst) {
  for (int group = 0; group < GroupCount; ++group) {
    for (int position = 0; position < PlaceCountOf(avatar_inst.MyType()); ++position) {
      const PositionInst* place = FindPlace(*this, avatar_inst, group, position);
      const bool is_taken = place && place->MyAvatarInst();
      if (is_taken) continue;
      AddAvatarToPosition(avatar_inst, group, position);
      break;
    }
  }
}

bool TribeInst::ChangeCurrentGroup(int group_id) {
  if (group_id != CurFormationID) {
    CurFormationID = group_id;
    UpdateToDB();
  }
  return true;
}

// Gives experience to each warrior of the current formation.
void TribeInst::DoAddExpToGroupAvatars(int exps) {
  for (const PositionInst* place : GetGroupPositions(CurFormationID, AvatarType::Warrior)) {
    if (AvatarInst* avatar = place->MyAvatarInst()) avatar->AddExp(exps);
  }
}

// The buildings that are being built or upgraded.
std::vector<BuildingInst*> TribeInst::GetCurBusyBuildingList() const {
  std::vector<BuildingInst*> buildings = BuildingInstList();
  std::erase_if(buildings, [](const BuildingInst* each) {
    return each->State != BuildingInstState::PreBuild && each->State != BuildingInstState::Upgrade &&
           each->State != BuildingInstState::InBuild;
  });
  return buildings;
}

// Makes room for a building: moves all other buildings at its position or behind it by one position.
void TribeInst::InsertBuildingPosition(const BuildingInst& insert_inst) {
  for (BuildingInst* each : BuildingInstList()) {
    if (each == &insert_inst || each->Position < insert_inst.Position) continue;
    each->ChangePosition(AddSaturating(each->Position, 1));
  }
}

bool TribeInst::UpgradeBuildingInst(int building_inst_id, PayWith pay_with) {
  BuildingInst* building = BuildingInfo::GetInst(building_inst_id);
  return building && building->StartUpgrade(pay_with);
}

// Finds the building that trains avatars of a type.
BuildingInst* TribeInst::GetAvatarBindBuildingInst(AvatarType avatar_type) const {
  int building_id = CommonManager::HomeProtoID;
  if (avatar_type == AvatarType::Warrior) building_id = CommonManager::TechnologyProtoID;
  if (avatar_type == AvatarType::Boss) building_id = CommonManager::GodHallProtoID;
  return GetRelateObjByProtoID<BuildingInst>(building_id);
}
