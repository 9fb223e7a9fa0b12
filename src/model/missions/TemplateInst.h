#pragma once

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class MissionInst;
class TemplateInfo;
struct MissionType;

// The server's description of a mission, or of the rewards of an activity.
class TemplateInst : public RecordOf<TemplateInst, TemplateInfo, RecordKind::TemplateInst> {
 public:
  double StartTimeOA = 0;
  double FinishTimeOA = 0;
  int ParentInstID = 0;
  int MissionProtoID = 0;
  int MissionTargetType = 0;
  // What this number means depends on what the TemplateInst describes:
  // - a seven-day mission: the day of the mission, counted from 0
  // - any other mission: the id of what the mission is about, such as a product
  // - the rewards of an activity: the first rank that gets them
  int MissionTargetID = 0;
  int MissionTargetCount = 0;  // how much the player has to do; for rewards, the last rank that gets them
  int ResourceID1 = 0, ResourceID2 = 0, ResourceID3 = 0, ResourceID4 = 0, ResourceID5 = 0;
  int ResourceNum1 = 0, ResourceNum2 = 0, ResourceNum3 = 0, ResourceNum4 = 0, ResourceNum5 = 0;

  MissionType MyType() const;
  DateTime StartTime() const { return ToDate(StartTimeOA); }
  DateTime FinishTime() const { return ToDate(FinishTimeOA); }
  const ProductStacks& RewardList() const;

  MissionInst* GenerateMissionInstByTemplateInst(int tribe_inst_id, int parent_mission_inst_id) const;

 private:
  mutable std::optional<ProductStacks> m_reward_list;
};

class TemplateInfo : public BaseInfo<TemplateInst> {
 public:
  static bool UpdateInst(TemplateInst& inst);
  static bool RemoveInst(TemplateInst& inst, bool delete_db);
  static void ClearAll();

  static TemplateInst* GetTemplateInstByProto(int proto_id);
  static std::vector<TemplateInst*> GetTemplateInstByType(MissionType ttype);  // only templates without a parent
  static std::vector<TemplateInst*> GetTemplateInstsByParent(int parent_inst_id);

 private:
  static inline std::unordered_map<int, RecordPtr<TemplateInst>> m_insts_by_protos;
  static inline std::unordered_map<int, std::map<int, RecordPtr<TemplateInst>>> m_insts_by_type;
  static inline std::unordered_map<int, std::vector<int>> m_insts_by_parents;
};
