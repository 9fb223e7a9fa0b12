#include <algorithm>

#include "data/rows/CommonData.h"
#include "data/rows/MissionRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/missions/MissionInst.h"
#include "model/missions/TemplateInst.h"
#include "model/tribe/TribeInst.h"

// A tribe has lists and maps in which its missions can be found quickly. UpdateObjectRelations adds a mission there.

namespace {

// Whether m_target_missions stores missions of this type, by the id of their target.
bool IsStoredByTarget(const MissionInst& mission) {
  const MissionData* row = mission.MyData();
  return row && row->IsDynamicTargetNewbie();
}

}  // namespace

// Adds a record to the tribe's children. The horse of a new avatar becomes available to the whole tribe.
bool TribeInst::UpdateObjectRelations(BaseInst& child) {
  if (child.Kind() == RecordKind::AvatarInst) {
    const auto& avatar = static_cast<const AvatarInst&>(child);
    if (avatar.HorseInstID > 0) AddHorse(avatar.HorseInstID);
  }
  if (child.Kind() == RecordKind::MissionInst) AddToMissionMaps(static_cast<const MissionInst&>(child));
  return BaseInst::UpdateObjectRelations(child);
}

bool TribeInst::RemoveObjectRelations(BaseInst& child, bool delete_db) {
  if (child.Kind() == RecordKind::MissionInst) RemoveFromMissionMaps(static_cast<const MissionInst&>(child));
  return BaseInst::RemoveObjectRelations(child, delete_db);
}

// Adds a mission to the lists and maps in which it can be found quickly. Also remembers how far the player has come in
// the tutorial and the story.
void TribeInst::AddToMissionMaps(const MissionInst& mission) {
  const MissionData* row = mission.MyData();
  const bool is_stored_by_target = IsStoredByTarget(mission);
  const bool is_sub_mission = mission.ParentInstID > 0;
  if (is_sub_mission) {  // m_missions_by_parent lists the ids of all sub-missions
    const bool is_listed = std::ranges::find(m_missions_by_parent, mission.ID) != m_missions_by_parent.end();
    if (!is_listed) m_missions_by_parent.push_back(mission.ID);
  } else if (!is_stored_by_target) {
    m_proto_mission_ids.try_emplace(mission.ProtoID, mission.ID);
  }
  const bool is_finished = mission.CurStepValue >= MissionStep::Finished;
  if (!is_finished && is_stored_by_target) {
    // `row` is not null here: for a mission without a row, IsStoredByTarget returns false.
    AddToTargetMissions(row->MyType(), mission.TargetID, mission.ID);
  }
  const bool is_tutorial_or_story = row && row->IsNewbieAce();
  if (is_finished && is_tutorial_or_story) {
    LastFinishedNewbieMissionID = std::max(LastFinishedNewbieMissionID, mission.ProtoID);
  }
}

// Removes a mission from the lists and maps to which AddToMissionMaps has added it.
void TribeInst::RemoveFromMissionMaps(const MissionInst& mission) {
  const bool is_stored_by_target = IsStoredByTarget(mission);
  if (is_stored_by_target) RemoveFromTargetMissions(mission.MyData()->MyType(), mission.TargetID);
  if (mission.ParentInstID > 0) {
    std::erase(m_missions_by_parent, mission.ID);
  } else if (!is_stored_by_target) {
    m_proto_mission_ids.erase(mission.ProtoID);
  }
}

void TribeInst::AddToTargetMissions(MissionType mtype, int target_id, int inst_id) {
  m_target_missions[mtype].try_emplace(target_id, inst_id);
}

void TribeInst::RemoveFromTargetMissions(MissionType mtype, int target_id) {
  m_target_missions[mtype].erase(target_id);
}

int TribeInst::GetTargetMissionInstID(MissionType mtype, int target_id) const {
  const auto missions = m_target_missions.find(mtype);
  if (missions == m_target_missions.end()) return 0;
  const auto mission = missions->second.find(target_id);
  return mission == missions->second.end() ? 0 : mission->second;
}

MissionInst* TribeInst::FindMissionInstByProtoID(int proto_id) const {
  return GetRelateObjByProtoID<MissionInst>(proto_id);
}

bool TribeInst::CheckDevelopUnlocked() const {
  const MissionInst* mission = FindMissionInstByProtoID(CommonManager::MyCommonData().UnlockDevelopByMission);
  return mission && mission->CurStepValue > MissionStep::WaitToAchieve;
}

// Creates the missions that the templates of a type describe, with their sub-missions.
void TribeInst::RefreshMissionsByTemplateType(MissionType template_type) {
  constexpr int NoParent = 0;
  for (const TemplateInst* each : TemplateInfo::GetTemplateInstByType(template_type)) {
    const MissionInst* mission = each->GenerateMissionInstByTemplateInst(TribeInstID, NoParent);
    if (!mission) continue;
    for (const TemplateInst* child : TemplateInfo::GetTemplateInstsByParent(each->ID)) {
      child->GenerateMissionInstByTemplateInst(TribeInstID, mission->ID);
    }
  }
}
