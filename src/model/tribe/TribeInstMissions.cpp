#include <algorithm>

#include "data/rows/CommonData.h"
#include "data/rows/MissionRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/missions/MissionInst.h"
#include "model/missions/TemplateInst.h"
#include "model/tribe/TribeInst.h"

// The tribe lists its missions in ways of its own as they come and go.

namespace {

bool HasDynamicTarget(const MissionInst& mission) {
  const MissionData* row = mission.MyData();
  return row && row->IsDynamicTargetNewbie();
}

}  // namespace

bool TribeInst::UpdateObjectRelations(BaseInst& child) {
  if (child.Kind() == RecordKind::AvatarInst) {
    const auto& avatar = static_cast<const AvatarInst&>(child);
    if (avatar.HorseInstID > 0) AddHorse(avatar.HorseInstID);
  }
  if (child.Kind() == RecordKind::MissionInst) EnterMission(static_cast<const MissionInst&>(child));
  return BaseInst::UpdateObjectRelations(child);
}

bool TribeInst::RemoveObjectRelations(BaseInst& child, bool delete_db) {
  if (child.Kind() == RecordKind::MissionInst) LeaveMission(static_cast<const MissionInst&>(child));
  return BaseInst::RemoveObjectRelations(child, delete_db);
}

void TribeInst::EnterMission(const MissionInst& mission) {
  const MissionData* row = mission.MyData();
  const bool has_dynamic_target = HasDynamicTarget(mission);
  if (mission.ParentInstID > 0) {
    if (std::ranges::find(m_missions_by_parent, mission.ID) == m_missions_by_parent.end()) {
      m_missions_by_parent.push_back(mission.ID);
    }
  } else if (!has_dynamic_target) {
    m_proto_mission_ids.try_emplace(mission.ProtoID, mission.ID);
  }
  if (mission.CurStepValue < MissionStep::Finished) {
    if (has_dynamic_target) AddToTargetMissions(row->MyType(), mission.TargetID, mission.ID);
  } else if (row && row->IsNewbieAce()) {
    LastFinishedNewbieMissionID = std::max(LastFinishedNewbieMissionID, mission.ProtoID);
  }
}

void TribeInst::LeaveMission(const MissionInst& mission) {
  const bool has_dynamic_target = HasDynamicTarget(mission);
  if (has_dynamic_target) RemoveFromTargetMissions(mission.MyData()->MyType(), mission.TargetID);
  if (mission.ParentInstID > 0) {
    std::erase(m_missions_by_parent, mission.ID);
  } else if (!has_dynamic_target) {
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

void TribeInst::RefreshMissionsByTemplateType(MissionType template_type) {
  for (const TemplateInst* pattern : TemplateInfo::GetTemplateInstByType(template_type)) {
    const MissionInst* mission = pattern->GenerateMissionInstByTemplateInst(TribeInstID, 0);
    if (!mission) continue;
    for (const TemplateInst* child : TemplateInfo::GetTemplateInstsByParent(pattern->ID)) {
      child->GenerateMissionInstByTemplateInst(TribeInstID, mission->ID);
    }
  }
}
