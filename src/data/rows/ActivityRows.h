#pragma once

#include <vector>

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"
#include "platform/base/DateTime.h"

ENUM(ActivityType, None = 0, World = 1, BossTask = 2, GradeRank = 3, PointRank = 4)
ENUM(DateType, None = 0, Daily = 1, Weekly = 2, Monthly = 3)
ENUM(PromotionType, None = 0, Activities = 1, Growth = 2, Objectives = 3, Top = 4, Hero = 5, TaskEvent = 6, Warrior = 7,
     Boss = 8, Share = 9, Develop = 10)
ENUM(BoardCastType, None = 0, Normal = 1, Old = 9, Offline = 10)

// The reward of the ranks from MinRank to MaxRank. The table's key is the activity.
struct ActivityRewardData : WithResources5<PlainRow> {
  int MinRank = 0, MaxRank = 0;

  const ProductStacks& RewardList() const { return CachedStacks(m_resources, *this); }
  void SetRewardList(ProductStacks rewards);  // also into the pairs

  FIELDS(ActivityRewardData, MinRank, MaxRank)
};

// When a recurring activity starts.
struct ScheduleData : ObjectData {
  int DateTypeValue = 0;
  int TheDay = 0;  // of the week, from Sunday 0, or of the month
  int StartHour = 0, StartMinute = 0;

  DateType MyDateType() const { return DateType(DateTypeValue); }
  DateTime StartTime() const;  // today or the next such day, even when the hour has passed

  FIELDS(ScheduleData, DateTypeValue, TheDay, StartHour, StartMinute)
};

// A world event, a boss task, a ranking by grade or points.
struct ActivityData : ObjectData {
  int TribeGrade = 0;  // the least
  int TribeID = 0;     // its boss; 0 or less for none
  int TotalTime = 0;
  bool SyncInBattle = false;
  int TriggerProbability = 10;  // of a boss task, in percent
  float BattleTime = 300;
  float DoubleTime = 240;

  ActivityType MyType() const { return ActivityType(Type); }
  bool IsFromTemplate() const { return Type == ActivityType::GradeRank || Type == ActivityType::PointRank; }
  const std::vector<ActivityRewardData>* RewardDataList() const;  // null without rewards
  const std::vector<ScheduleData>* ScheduleList() const;          // by start time; null without a schedule
  DateTime GetNextStartTime(DateTime cur_time) const;             // the earliest date without a schedule

  FIELDS(ActivityData, TribeGrade, TribeID, TotalTime, SyncInBattle, TriggerProbability, BattleTime, DoubleTime)

 private:
  mutable const std::vector<ScheduleData>* m_schedule_list = nullptr;
};

// One tier of the arena's rewards, from its rank up to that of the tier before.
struct RewardsByRankData : WithResources3<PlainRow> {
  int ID = 0;
  int Rank = 0;
  std::string Name;
  std::string Icon;
  int RecordRewardID = 0;   // for a new best rank
  int RecordRewardNum = 0;  // for each rank gained

  const ProductStacks& StorageInstList() const;  // counts of 0 included

  FIELDS(RewardsByRankData, ID, Rank, Name, Icon, RecordRewardID, RecordRewardNum)
};

// A button of a menu. Icon is its template, PrefabName its name in the menu.
struct PromotionData : ObjectData {
  int TribeGrade = 0;  // from which it shows

  PromotionType MyType() const { return PromotionType(Type); }

  FIELDS(PromotionData, TribeGrade)
};

// An announcement of the login server.
struct BoardCastItemInfo {
  int Id = 0;
  int Type = 0;
  std::string Title;
  std::string Content;
  std::string Time;

  BoardCastType MyType() const { return BoardCastType(Type); }

  FIELDS(BoardCastItemInfo, Id, Type, Title, Content, Time)
};
