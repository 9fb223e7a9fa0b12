#pragma once

#include <optional>

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

struct TribeData;
struct TribeType;

ENUM(TaskType, None = 0, ChildTribe = 1, Battle = 2, Port = 3, Island = 4, Boss = 5, Elite = 6, PVE = 7, PKRank = 8,
     EliteHost = 9, Act = 10, StarHost = 11, ChildHost = 12, Tower = 13, EndLess = 15)
ENUM(TaskEventType, None = 0, Discover = 1, Carrier = 2, Transport = 3, Market = 4, PKRank = 5, Boss = 9,
     ThreeStar = 10, Explorer = 11, WorldBoss = 12, Group = 13, Elite = 14, Tower = 15, EndLess = 16)
ENUM(StarRule, RemainTime = 0, DestoryHome = 1, KillTarget = 2, WarriorKills = 3, WarriorSpawn = 4, SurviveTime = 5,
     HomeHPMoreThan = 7, FighterDeathLessThan = 8)

// A place on the sea map, such as a port, an island or the arena, or a level that is played there.
struct TaskData : WithResources5<ObjectData> {
  TaskData();

  int Chapter = 0;  // row ID of the chapter that the level belongs to; 0 or 1 for none
  // Row ID of the task before this one, or 0. Most tasks are locked until the player has won the task before them.
  int ParentID = 0;
  int SceneID = 0;    // key in SceneDB of the units that the level adds to the battle; 0 or less for none
  int Levels = 0;     // difficulty; 0 is the lowest
  int HomeGrade = 0;  // required grade of the tribe
  int TribeID = 0;    // row of the enemy's tribe
  // Type Act: row ID of the activity. Type ChildTribe: row ID of the tribe whose chief is shown on the task's button.
  int BindID = 0;
  bool DoBossTask = false;  // not used
  int EventTypeValue = 0;
  int WeekDay = 0;  // not used
  int EnemyTribeType = 0;
  int Grade = 0;         // in battles, Money and Woods are the rewards for beating an enemy of this grade
  int RootStep = 0;      // number of steps that the boat needs for the whole route
  int OpenDialogID = 0;  // id of a dialog; 0 or less for none
  int WinDialogID = 0;   // id of a dialog; 0 or less for none
  // The conditions for a level's three stars. Example: kill StarValue1 enemies of the kind StarTarget1.
  int StarRule1 = 1, StarTarget1 = 0, StarValue1 = 0;
  int StarRule2 = 0, StarTarget2 = 0, StarValue2 = 0;
  int StarRule3 = 0, StarTarget3 = 0, StarValue3 = 0;
  int Exp = 0;
  int Money = 0;
  int Woods = 0;
  // The chance of each drop in percent; 0 (not set) counts as 100.
  int Rate1 = 0, Rate2 = 0, Rate3 = 0, Rate4 = 0, Rate5 = 0;
  bool FirstDrop1 = false, FirstDrop2 = false, FirstDrop3 = false, FirstDrop4 = false, FirstDrop5 = false;

  TaskType MyType() const { return TaskType(Type); }
  TaskEventType MyEventType() const { return TaskEventType(EventTypeValue); }
  TribeType MyEnemyTribeType() const;
  StarRule MyStarRule1() const { return StarRule(StarRule1); }
  StarRule MyStarRule2() const { return StarRule(StarRule2); }
  StarRule MyStarRule3() const { return StarRule(StarRule3); }
  bool IsChapterChild() const { return Chapter >= 2 && (Type == TaskType::ChildTribe || Type == TaskType::Battle); }
  int Power() const { return IsChapterChild() ? Levels * 6 + 6 : 0; }
  int TimesDaily() const { return IsChapterChild() && Levels > 0 ? 3 : 0; }
  const TribeData* MyTribeData() const;
  const ProductStacks& ProductResources() const;  // products that the row lists, such as drops

  // The rewards for a victory, including all possible drops.
  //   target_grade        grade of the beaten enemy
  //   total_finish_count  how often the player has won this level before; nullopt if unknown
  //   rate_per_grade      factor by which coins and wood grow with each grade of the enemy
  ProductStacks GetBaseRewards(int target_grade, std::optional<int> total_finish_count, double rate_per_grade) const;

  FIELDS(TaskData, Chapter, ParentID, SceneID, Levels, HomeGrade, TribeID, BindID, DoBossTask, EventTypeValue, WeekDay,
         EnemyTribeType, Grade, RootStep, OpenDialogID, WinDialogID, StarRule1, StarTarget1, StarValue1, StarRule2,
         StarTarget2, StarValue2, StarRule3, StarTarget3, StarValue3, Exp, Money, Woods, Rate1, Rate2, Rate3, Rate4,
         Rate5, FirstDrop1, FirstDrop2, FirstDrop3, FirstDrop4, FirstDrop5)
};

// A warrior, boss or hero that a level adds to the battle.
struct SceneData {
  int ID = 0;  // the level's SceneID
  bool IsEnermy = false;
  int ProtoID = 0;
  int Grade = 0;
  float PosX = 0, PosY = 0;  // if PosX is -2000 or less, no unit is placed on the field

  FIELDS(SceneData, ID, IsEnermy, ProtoID, Grade, PosX, PosY)
};
