#pragma once

#include <vector>

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"
#include "platform/base/DateTime.h"

// The reward of an activity for the players with the ranks from MinRank to MaxRank.
struct ActivityRewardData : WithResources5<PlainRow> {
  int MinRank = 0, MaxRank = 0;

  const ProductStacks& RewardList() const { return CachedStacks(m_resources, *this); }
  // Sets the list that RewardList returns, and copies it into the fields ResourceID1, ResourceNum1 and so on.
  void SetRewardList(ProductStacks rewards);

  FIELDS(ActivityRewardData, MinRank, MaxRank)
};

// How often an activity takes place.
ENUM(DateType, None = 0, Daily = 1, Weekly = 2, Monthly = 3)

// When a recurring activity starts.
struct ScheduleData : ObjectData {
  int DateTypeValue = 0;
  int TheDay = 0;  // weekly activities: day of the week (0 is Sunday); monthly ones: day of the month
  int StartHour = 0, StartMinute = 0;

  DateType MyDateType() const { return DateType(DateTypeValue); }
  // When the activity starts next. If it takes place today, returns today's start, even if that time has passed.
  DateTime StartTime() const;

  FIELDS(ScheduleData, DateTypeValue, TheDay, StartHour, StartMinute)
};

// What players do in an activity: fight the world boss, hunt another boss, or compete by grade or points.
ENUM(ActivityType, None = 0, World = 1, BossTask = 2, GradeRank = 3, PointRank = 4)

// One kind of activity: a world event, the hunt for a boss, or a contest by grade or points.
struct ActivityData : ObjectData {
  int TribeGrade = 0;           // the lowest grade that can take part
  int TribeID = 0;              // the tribe of the world boss; 0 or less in other activities
  int TotalTime = 0;            // default duration in seconds; 0 or less if the activity has no end
  bool SyncInBattle = false;    // whether the activity can be marked for broadcasting (ActivityInst::NeedBoardcast)
  int TriggerProbability = 10;  // chance in percent that a boss appears; the tribe's TrigerBossRate is added
  // How many seconds a battle can last. A battle with the world boss can last until the activity ends.
  float BattleTime = 300;
  // When only this many seconds of a battle are left, the food with which the player pays for warriors grows twice as
  // fast.
  float DoubleTime = 240;

  ActivityType MyType() const { return ActivityType(Type); }
  // Whether the activity is a contest. The server can change the rewards of a contest by sending a TemplateInst.
  bool IsFromTemplate() const { return Type == ActivityType::GradeRank || Type == ActivityType::PointRank; }
  const std::vector<ActivityRewardData>* RewardDataList() const;  // null if there are none
  const std::vector<ScheduleData>* ScheduleList() const;          // sorted by start time; null if there is none
  DateTime GetNextStartTime(DateTime cur_time) const;             // DateTime() if there is no schedule

  FIELDS(ActivityData, TribeGrade, TribeID, TotalTime, SyncInBattle, TriggerProbability, BattleTime, DoubleTime)

 private:
  mutable const std::vector<ScheduleData>* m_schedule_list = nullptr;
};

// The rewards of the arena for one rank. For ranks between two rows, the rewards are interpolated.
struct RewardsByRankData : WithResources3<PlainRow> {
  int ID = 0;
  int Rank = 0;
  std::string Name;
  std::string Icon;
  // The reward for each rank by which a player improves his personal best. Only for GetRecordRewardsByRank, which the
  // game never calls.
  int RecordRewardID = 0;
  int RecordRewardNum = 0;

  const ProductStacks& StorageInstList() const;  // the rewards for this rank

  FIELDS(RewardsByRankData, ID, Rank, Name, Icon, RecordRewardID, RecordRewardNum)
};

// The menu or panel where a button or tab appears (PromotionData::Type).
ENUM(PromotionType, None = 0, Activities = 1, Growth = 2, Objectives = 3, Top = 4, Hero = 5, TaskEvent = 6, Warrior = 7,
     Boss = 8, Share = 9, Develop = 10)

// A button or tab. Icon names the template from which it is created, and PrefabName the panel that it opens, if any.
struct PromotionData : ObjectData {
  int TribeGrade = 0;  // grade of the tribe that unlocks the button; tabs of the chief's panel open at any grade

  PromotionType MyType() const { return PromotionType(Type); }

  FIELDS(PromotionData, TribeGrade)
};

// The kinds of announcements (BoardCastItemInfo::Type). The game only looks for Offline, which means that the game
// servers are not available.
ENUM(BoardCastType, None = 0, Normal = 1, Old = 9, Offline = 10)

// An announcement of the login server or the game server.
struct BoardCastItemInfo {
  int Id = 0;
  int Type = 0;
  std::string Title;
  std::string Content;
  std::string Time;

  BoardCastType MyType() const { return BoardCastType(Type); }

  FIELDS(BoardCastItemInfo, Id, Type, Title, Content, Time)
};
