#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class TaskInst;
class ThroneInfo;

// The seat of an explorer event (ProtoID): the tribe that holds it earns the rewards of the task once a round.
class ThroneInst : public RecordOf<ThroneInst, ThroneInfo, RecordKind::ThroneInst> {
 public:
  int Grade = 0;
  double LastUpdateTimeOA = 0;  // the last change of hands
  double LastGatherTimeOA = 0;

  static inline Event<ThroneInst&, int /*old_tribe_inst_id*/, const std::unordered_set<int>& /*bound*/>
      OnThroneInstUpdated;

  DateTime LastUpdateTime() const { return ToDate(LastUpdateTimeOA); }
  DateTime LastGatherTime() const { return ToDate(LastGatherTimeOA); }

  // Of the holder; as the server sent them while the tribe is not there.
  std::string TribeName() const;
  void SetTribeName(const std::string& name) { m_tribe_name = name; }
  int MasterSex() const;
  void SetMasterSex(int sex) { m_master_sex = sex; }

  int MaxRounds() const;  // a day
  int GetCurGatherRound() const;
  std::optional<ProductStacks> GetRewardsByRounds(int rounds) const;
  std::optional<ProductStacks> GatherRewards();

  void AddBindTribeInstID(int tribe_inst_id);
  void RemoveBindTribeInstID(int tribe_inst_id);
  bool ChangeBindTask(TaskInst& task_inst);  // false in any case

 private:
  mutable std::string m_tribe_name;
  mutable int m_master_sex = -1;
  std::unordered_set<int> m_tribe_inst_ids;
};

class ThroneInfo : public BaseInfo<ThroneInst> {
 public:
  static void ClearAll();

  static ThroneInst* GenerateThroneInst(int proto_id, int tribe_inst_id);
  static std::vector<ThroneInst*> GetThroneListByGrade(int proto_id);
  static void AddThroneInst(int proto_id, ThroneInst& inst);
  static void AddTaskInstToThrone(TaskInst& task_inst, bool be_throne);

 private:
  static inline std::unordered_map<int, std::vector<int>> m_throne_ids_by_task;
};
