#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"

class MissionInfo;
struct MissionData;
struct MissionType;

// The steps of a mission. It is open in the steps None to WaitToAchieve. In the step Achieve, its reward can be
// claimed.
ENUM(MissionStep, None = 0, Dialog = 1, WaitToAchieve = 2, Achieve = 3, Finished = 4, Canceled = 9)

// The progress of a tribe in one mission. A mission with sub-missions is achieved when all of them are achieved.
class MissionInst : public RecordOf<MissionInst, MissionInfo, RecordKind::MissionInst> {
 public:
  int ParentInstID = 0;
  int CurStepValue = 0;
  int FinishCount = 0;
  int CurStar = 0;
  double LastUpdateTimeOA = 0;
  // What the mission is about, such as the id of a product. For the type PayReturn, the number of diamonds in the
  // reward.
  int TargetID = 0;
  // The fallback for TotalCount(), which returns how much the player has to do.
  int TotalCountProto = 0;
  double CreateTimeOA = 0;  // the mission can be worked on from this date until ExpireTimeOA; 0 for no limit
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
  bool IsDaily() const;       // the mission can be done again each day
  bool HasStarsLeft() const;  // a main mission has up to three stars, each with a goal and a reward of its own

  const ProductStacks& RewardList();
  void SetRewardList(const ProductStacks& rewards);
  std::optional<ProductStacks> GetCurRewards(int stars) const;
  std::optional<ProductStack> GetSkipPrice() const;

  int TotalCount() const;
  int GetFinishCount();  // if a new day has begun, first resets the progress of a daily mission
  // Returns whether the player can work on the mission or claim its reward. If the time for an open mission is over,
  // this call ends the mission.
  bool CheckMissionValid();
  bool AddFinishCount(int count);
  bool ChangeMissionStep(MissionStep new_step, bool skip);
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
  static constexpr int MaxLevels = 16;  // how many levels of nested missions CheckMissionValid looks at

  bool CheckPeriod();
  int AchievedChildren() const;
  bool PaySkipPrice();
  void PayRewards(TribeInst& tribe) const;
  void OnAchieved();
  void OnFinished();

  std::optional<ProductStacks> m_reward_list;
  std::vector<RecordPtr<MissionInst>> m_child_inst_list;
};

class MissionInfo : public BaseInfo<MissionInst> {
 public:
  static bool UpdateInst(MissionInst& inst);

  // Creates a mission. If `mtype` is None, `totalcount` is 0 or `reward_list` is empty, the value in the table row
  // applies.
  static MissionInst* GenerateMissionInst(int tribe_inst_id, int proto_id, MissionType mtype, int target_id,
                                          int totalcount, const ProductStacks& reward_list, int parent_inst_id,
                                          double create_timeoa, double expire_timeoa);
};
