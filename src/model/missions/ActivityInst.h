#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "data/ProductStack.h"
#include "model/base/BaseInfo.h"
#include "model/missions/PlayerInst.h"

class ActivityInfo;
struct ActivityData;
struct ActivityRewardData;
struct ActivityType;

ENUM(ActivityState, None = 0, Started = 1, Achieved = 8, Finished = 9)

// An activity: an event for a limited time, such as a boss that many tribes can fight, or a contest.
class ActivityInst : public RecordOf<ActivityInst, ActivityInfo, RecordKind::ActivityInst> {
 public:
  // An entry about one tribe in RankDataList, FinishDataList or WaitToSyncActions.
  struct SyncData {
    int TribeInstID = 0;
    std::string Name;      // name of the tribe
    PlayerAction ActType;  // only used in WaitToSyncActions
    int Value = 0;         // RankDataList: the tribe's score; WaitToSyncActions: the damage, if ActType is AttackBoss
  };

  double StartTimeOA = 0;
  double ExpireTimeOA = 0;
  double FinishTimeOA = 0;
  // When the activity ends. While the world boss is away: when he comes back.
  DateTime EndOfWait;
  int TargetScore = 0;  // the hit points that the boss has left
  int TotalScore = 0;   // the hit points of the boss at full health
  int TargetGrade = 0;
  bool PlayerWin = false;
  std::vector<int> FinishTribeInstIDs;
  int TargetTribeInstID = 0;
  int TargetTaskID = 0;
  int TotalCount = 0;
  int CurPlayerInstID = 0;  // id of the PlayerInst that is fighting the boss now, if only one at a time can fight
  float CurProgress = 0;
  std::vector<SyncData> RankDataList;  // the scores of the tribes that take part
  // The tribes that have collected their reward. If the world boss was defeated, the first entry is instead the tribe
  // that made the last hit.
  std::vector<SyncData> FinishDataList;
  std::vector<SyncData> WaitToSyncActions;  // actions of players that the battle has not shown yet

  static inline Event<ActivityInst&, int /*tribe_inst_id*/> OnActivityInstPush;

  const ActivityData* MyData() const;
  ActivityType MyType() const;
  ActivityState MyState() const { return ActivityState(State); }
  DateTime StartTime() const { return ToDate(StartTimeOA); }
  DateTime ExpireTime() const { return ToDate(ExpireTimeOA); }
  DateTime FinishTime() const { return ToDate(FinishTimeOA); }
  float RemainTime() const;
  void SetRemainTime(float seconds);
  TribeInst* TargetTribeInst() const;
  std::string TargetName() const;

  bool NeedBoardcast() const { return m_need_boardcast; }
  void SetNeedBoardcast(bool need);
  void ChangeBoarcastState(bool need);  // like SetNeedBoardcast, but `false` also empties WaitToSyncActions

  std::vector<PlayerInst*> PlayerInstList() const;
  PlayerInst* GetPlayerInstByTribeInstID(int tribe_inst_id) const;
  bool CanBePlayer(int tribe_inst_id, bool set_current) const;
  PlayerInst* CreateNewPlayer(int tribe_inst_id, bool set_current);
  void PushActivity(int tribe_inst_id);

  bool UpdateObjectRelations(BaseInst& child) override;

 protected:
  void ReleaseRecords() override {
    BaseInst::ReleaseRecords();
    m_players_by_tribe.clear();
  }

 private:
  std::unordered_map<int, RecordPtr<PlayerInst>> m_players_by_tribe;
  bool m_need_boardcast = false;
  mutable std::string m_target_name;
};

class ActivityInfo : public BaseInfo<ActivityInst> {
 public:
  static bool UpdateInst(ActivityInst& inst);
  static bool RemoveInst(ActivityInst& inst, bool delete_db);
  static void ClearAll();

  // Can return null, for example if the tribe already has an activity with this `proto_id`.
  static ActivityInst* GenerateActivityInst(int tribe_inst_id, int proto_id, int target_task_id, double start_timeoa,
                                            double expire_timeoa);
  static std::vector<ActivityInst*> GetActivitiesByType(ActivityType atype);

  // The rewards of an activity for each range of ranks.
  static std::vector<ActivityRewardData> RewardDataList(int proto_id);
  static ProductStacks GetRewardsByRank(int proto_id, bool player_win, int rank, int score);

 private:
  static inline std::unordered_map<int, std::vector<int>> m_activities_by_type;
};
