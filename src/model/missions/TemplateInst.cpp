#include "model/missions/TemplateInst.h"

#include <algorithm>

#include "data/rows/MissionRows.h"
#include "data/rows/ResourcePairs.h"
#include "model/base/CommonManager.h"
#include "model/missions/MissionInst.h"

namespace {

constexpr int InUse = 1;  // value of TemplateInst::State

}  // namespace

MissionType TemplateInst::MyType() const { return MissionType(Type); }
const ProductStacks& TemplateInst::RewardList() const { return CachedStacks(m_reward_list, *this); }

// Creates the mission that the template describes, unless the template is out of use.
MissionInst* TemplateInst::GenerateMissionInstByTemplateInst(int tribe_inst_id, int parent_mission_inst_id) const {
  if (State != InUse) return nullptr;
  double start = StartTimeOA;
  double end = FinishTimeOA;
  const bool is_one_of_seven_days = Type == MissionType::SevenDays || Type == MissionType::SevenDaysGrade;
  if (is_one_of_seven_days) {
    // MissionTargetID says on which day the mission can be done: 0 means today, 1 tomorrow, and so on.
    const int days_from_today = MissionTargetID;
    const DateTime day = CommonManager::CurDateTime().Midnight().AddDays(days_from_today);
    start = day.ToOA();
    end = day.AddDays(1).AddSeconds(-60).ToOA();  // one minute before midnight
  }
  return MissionInfo::GenerateMissionInst(tribe_inst_id, MissionProtoID, MyType(), MissionTargetID, MissionTargetCount,
                                          RewardList(), parent_mission_inst_id, start, end);
}

// Adds a template to the collection, and to the lists in which the functions below look for it. Returns true only if it
// is new.
bool TemplateInfo::UpdateInst(TemplateInst& inst) {
  const bool is_part = inst.ParentInstID > 0;
  if (is_part) {
    std::vector<int>& parts = m_insts_by_parents[inst.ParentInstID];
    const bool is_listed = std::ranges::find(parts, inst.ID) != parts.end();
    if (!is_listed) parts.push_back(inst.ID);
  } else {
    m_insts_by_protos.try_emplace(inst.ProtoID, &inst);  // if several templates have this ProtoID, keeps the first
    m_insts_by_type[inst.Type].insert_or_assign(inst.ID, &inst);
  }
  return BaseInfo::UpdateInst(inst);
}

bool TemplateInfo::RemoveInst(TemplateInst& inst, bool delete_db) {
  if (inst.ParentInstID <= 0) {
    m_insts_by_protos.erase(inst.ProtoID);
    m_insts_by_type[inst.Type].erase(inst.ID);
  } else {
    std::erase(m_insts_by_parents[inst.ParentInstID], inst.ID);
  }
  return BaseInfo::RemoveInst(inst, delete_db);
}

void TemplateInfo::ClearAll() {
  BaseInfo::ClearAll();
  m_insts_by_protos.clear();
  m_insts_by_type.clear();
  m_insts_by_parents.clear();
}

TemplateInst* TemplateInfo::GetTemplateInstByProto(int proto_id) {
  const auto found = m_insts_by_protos.find(proto_id);
  return found == m_insts_by_protos.end() ? nullptr : found->second;
}

std::vector<TemplateInst*> TemplateInfo::GetTemplateInstByType(MissionType ttype) {
  std::vector<TemplateInst*> templates;
  const auto found = m_insts_by_type.find(ttype);
  if (found == m_insts_by_type.end()) return templates;
  for (const auto& [id, inst] : found->second) templates.push_back(inst);
  return templates;
}

// Finds the templates that describe the parts of another template.
std::vector<TemplateInst*> TemplateInfo::GetTemplateInstsByParent(int parent_inst_id) {
  std::vector<TemplateInst*> children;
  const auto found = m_insts_by_parents.find(parent_inst_id);
  if (found == m_insts_by_parents.end()) return children;
  for (const int id : found->second) {
    if (TemplateInst* child = GetInst(id)) children.push_back(child);
  }
  return children;
}
