#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class MissionInfo;
struct MissionData;
struct MissionType;

// From None to WaitToAchieve a mission runs; achieved, its reward waits to be taken.
ENUM(MissionStep, None = 0, Dialog = 1, WaitToAchieve = 2, Achieve = 3, Finished = 4, Canceled = 9)

// How far one tribe has come with one mission. A mission with child missions counts those instead of its own actions.
class MissionInst : public RecordOf<MissionInst, MissionInfo, RecordKind::MissionInst> {
 public:
  int ParentInstID = 0;
  int CurStepValue = 0;
  int FinishCount = 0;
  int CurStar = 0;
  double LastUpdateTimeOA = 0;
  int TargetID = 0;  // for a payment return the diamonds it pays
  int TotalCountProto = 0;
  double CreateTimeOA = 0;  // with ExpireTimeOA the period in which it is valid, when it has one
  double ExpireTimeOA = 0;
  int ResourceID1 = 0, ResourceID2 = 0, ResourceID3 = 0, ResourceID4 = 0, ResourceID5 = 0;
  int ResourceNum1 = 0, ResourceNum2 = 0, ResourceNum3 = 0, ResourceNum4 = 0, ResourceNum5 = 0;

  const MissionData* MyData() const;
  std::string MyName() const;
  MissionStep MyStep() const { return MissionStep(CurStepValue); }
  DateTime LastUpdateTime() const { return ToDate(LastUpdateTimeOA); }
  DateTime CreateTime() const { return ToDate(CreateTimeOA); }
  DateTime ExpireTime() const { return ToDate(ExpireTimeOA); }
  bool AlwaysInMem() const;
  bool IsDaily() const;  // each day it begins anew
  bool HasStarsLeft() const;

  const ProductStacks& RewardList();
  void SetRewardList(const ProductStacks& rewards);
  std::optional<ProductStacks> GetCurRewards(int stars) const;
  std::optional<ProductStack> GetSkipPrice() const;

  int TotalCount() const;
  int GetFinishCount();  // begins a new day for a daily mission
  bool CheckMissionValid();
  bool AddFinishCount(int count);
  bool ChangeMissionStep(MissionStep cur_step, bool skip);
  MissionStep CheckMissionStep();
  bool GetReward(bool skip);
  void AddChildMission(MissionInst& child);

 protected:
  void ReleaseRecords() override {
    BaseInst::ReleaseRecords();
    m_child_inst_list.clear();
  }

 private:
  static constexpr int MaxStars = 3;
  static constexpr int MaxLevels = 16;  // of missions within missions

  bool IsWithinItsPeriod();
  bool PaySkipPrice();
  void OnAchieved();
  void OnFinished();

  std::optional<ProductStacks> m_reward_list;
  std::vector<RecordPtr<MissionInst>> m_child_inst_list;
};

class MissionInfo : public BaseInfo<MissionInst> {
 public:
  static bool UpdateInst(MissionInst& inst);

  // Null without a row. A mission type, target, count or reward list that says nothing is taken from the row.
  static MissionInst* GenerateMissionInst(int tribe_inst_id, int proto_id, MissionType mtype, int target_id,
                                          int totalcount, const ProductStacks& reward_list, int parent_inst_id,
                                          double create_timeoa, double expire_timeoa);
};
