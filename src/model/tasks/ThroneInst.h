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

// The throne of an island, for which tribes compete. Its holder earns a reward every ThroneRewardTime seconds.
class ThroneInst : public RecordOf<ThroneInst, ThroneInfo, RecordKind::ThroneInst> {
 public:
  int Grade = 0;
  double LastUpdateTimeOA = 0;  // when the current holder won the throne
  double LastGatherTimeOA = 0;

  static inline Event<ThroneInst&, int /*old_tribe_inst_id*/, const std::unordered_set<int>& /*bound*/>
      OnThroneInstUpdated;

  DateTime LastUpdateTime() const { return ToDate(LastUpdateTimeOA); }
  DateTime LastGatherTime() const { return ToDate(LastGatherTimeOA); }

  // Name of the tribe that holds the throne, and sex of its chief. While that tribe is not loaded, these are the last
  // known values.
  std::string TribeName() const;
  void SetTribeName(const std::string& name) { m_tribe_name = name; }
  int MasterSex() const;
  void SetMasterSex(int sex) { m_master_sex = sex; }

  // The holder gets a reward for each round of ThroneRewardTime seconds. Rewards that he does not collect add up for at
  // most one day.
  int MaxRounds() const;          // how many rounds a day has
  int GetCurGatherRound() const;  // how many rounds the holder can collect now
  std::optional<ProductStacks> GetRewardsByRounds(int rounds) const;
  std::optional<ProductStacks> GatherRewards();

  void AddBindTribeInstID(int tribe_inst_id);
  void RemoveBindTribeInstID(int tribe_inst_id);
  // Gives the throne to the tribe that owns `task_inst`. Always returns false, and no caller uses the result.
  bool ChangeBindTask(TaskInst& task_inst);

 private:
  mutable std::string m_tribe_name;
  mutable int m_master_sex = -1;
  std::unordered_set<int> m_tribe_inst_ids;  // tribes that compete for the throne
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
