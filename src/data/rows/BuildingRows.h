#pragma once

#include <array>

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

struct ProductType;

ENUM(BuildingType, None = 0, Home = 1, BuildSlot = 3, Mine = 4, Pool = 5, Gate = 9, Warehouse = 101, Warrior = 102,
     Flag = 103, Farm = 104, Production = 105, Factory = 106, Board = 107, Recruit = 108, HorseSlot = 112,
     Defense = 1000, Boss = 1001, Spawn = 1002)
ENUM(BuildingTargetType, None = 0, Home = 1, Money = 2, Woods = 4, Warehouse = 8, Produce = 16, Battle = 32)
ENUM(MakeupType, Flag = 1, Idol = 2, Fire = 3, Bell = 4, Roof = 5, Product = 6, Photo = 7, Upgrade = 9, Boss = 10,
     Warrior = 11, Weapon = 12)

// A kind of building, with its values at grade 1.
struct BuildingData : ObjectData {
  int GradeGrowthID = 0;
  int BlockIndex = 0;
  float RangeMax = 0, RangeMin = 0;  // distances at which the building can hit targets
  int SkillID = 0;
  int Team = 0;
  int TribeGrade = 0;  // not used
  int HomeGrade = 0;   // the building is unlocked when the tribe reaches this grade
  int Money = 0;
  float HP = 0;
  float AttPhysx = 0, AttMagic = 0;
  float WorkTime = 0;  // how many seconds a worker stays in a mine each time
  // How many goods the building makes in an hour. Has no effect for a mine.
  int ProduceCount = 0;
  int Storage = 0;  // wood in a new lumberyard, or coins in a new gold hut
  int QueueNum = 0;
  int MaxQueueNum = 0;
  int BuildingRoleGrowthID = 0;
  float ProduceSpeedUp = 0;
  int WarehouseID = 0;
  int WarriorID = 0;  // kind of the warrior that guards the building; 0 or less for none
  int WorkerID = 0;   // kind of the building's own worker or animal; 0 or less for none
  int MineBuildingID = 0;
  int ProductID = 0;
  int ProductType = 0;  // type of the products that the building makes
  bool RandomProduce = false;
  int MakeupID1 = 0, MakeupID2 = 0, MakeupID3 = 0, MakeupID4 = 0, MakeupID5 = 0;
  int BuildingTarget = 0;

  BuildingType MyType() const { return BuildingType(Type); }
  ::ProductType MyProductType() const;
  BuildingTargetType MyBuildingTarget() const { return BuildingTargetType(BuildingTarget); }
  std::array<int, 5> MakeupIDs() const { return {MakeupID1, MakeupID2, MakeupID3, MakeupID4, MakeupID5}; }

  FIELDS(BuildingData, GradeGrowthID, BlockIndex, RangeMax, RangeMin, SkillID, Team, TribeGrade, HomeGrade, Money, HP,
         AttPhysx, AttMagic, WorkTime, ProduceCount, Storage, QueueNum, MaxQueueNum, BuildingRoleGrowthID,
         ProduceSpeedUp, WarehouseID, WarriorID, WorkerID, MineBuildingID, ProductID, ProductType, RandomProduce,
         MakeupID1, MakeupID2, MakeupID3, MakeupID4, MakeupID5, BuildingTarget)
};

// The upgrade of a building to the grade CurGrade: the price, the conditions, and how much higher the building's values
// are than at grade 1.
struct BuildingGradeGrowthData : WithResources3<ObjectData> {
  int CurGrade = 0;
  int TribeGrade = 0;  // not used
  int HomeGrade = 0;   // the tribe must have this grade before the building can be upgraded to CurGrade
  float NeedTime = 0;
  float HP = 0;
  float AttPhysx = 0, AttMagic = 0;
  float WorkTime = 0;
  int ProduceCount = 0;
  int Storage = 0;
  int QueueNum = 0;
  int BuildingRoleGrowthID = 0;
  float ProduceSpeedUp = 0;
  float GrowthSpeedUp = 0;
  int UpgradeMeshIndex = 0;  // number of the building's new model, counted from 1; 0 keeps the old model
  int MakeupID = 0;          // decoration that the building gets at this grade
  int TextureIndex = 0;      // number of the decoration's texture, counted from 1; 0 or less keeps the usual one

  const ProductStacks& NeedResources() const { return CachedStacks(m_resources, *this); }
  float CurAttack() const { return AttPhysx > 0 ? AttPhysx : AttMagic; }

  FIELDS(BuildingGradeGrowthData, CurGrade, TribeGrade, HomeGrade, NeedTime, HP, AttPhysx, AttMagic, WorkTime,
         ProduceCount, Storage, QueueNum, BuildingRoleGrowthID, ProduceSpeedUp, GrowthSpeedUp, UpgradeMeshIndex,
         MakeupID, TextureIndex)
};

struct BuildingRoleGrowthData : ObjectData {
  float PhysxExp = 0, StengthExp = 0, IntelExp = 0, AgileExp = 0;
  float Friendship = 0;

  FIELDS(BuildingRoleGrowthData, PhysxExp, StengthExp, IntelExp, AgileExp, Friendship)
};

// A decoration of a building, such as a flag or a statue.
struct MakeupData : ObjectData {
  int BuildingID = 0;
  int Grade = 0;
  int TribeGrade = 0;  // not used
  int HomeGrade = 0;   // not used
  int WarriorID = 0;   // the boss that a statue shows
  int WorkerID = 0, WorkerID2 = 0;

  MakeupType MyType() const { return MakeupType(Type); }

  FIELDS(MakeupData, BuildingID, Grade, TribeGrade, HomeGrade, WarriorID, WorkerID, WorkerID2)
};
