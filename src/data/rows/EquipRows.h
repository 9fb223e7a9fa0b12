#pragma once

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

// The kinds of equipment (EquipData::Type).
ENUM(EquipType, None = 0, Body = 1, Hair = 2, Weapon = 3, Ring = 4, Necklase = 5, Watch = 6, WorkTool = 98,
     CarryGoods = 99)

// A kind of equipment that avatars can wear.
struct EquipData : ObjectDataWithAllAttribs {
  // The kind of avatar that can wear the equipment. All avatars can if this is 0 or less, or the default chief's ID.
  int AvatarID = 0;
  int EvoGrade = 0;       // how often the equipment has evolved to become this kind
  int BuildingGrade = 0;  // for horses: sort key among those that the tribe does not own
  int SkillID = 0;        // for horses: the skill that the rider gets
  int GradeGrowthID = 0;  // key in EquipGradeGrowthDB: how the attributes grow with each grade
  int GradeExpID = 0;     // key in EquipGradeExpDB: the prices of upgrades

  EquipType MyType() const { return EquipType(Type); }

  FIELDS(EquipData, AvatarID, EvoGrade, BuildingGrade, SkillID, GradeGrowthID, GradeExpID)
};

struct HorseData : EquipData {};

// How much the attributes of equipment grow with each grade.
struct EquipGradeGrowthData : ObjectDataWithAllAttribs {
  int GradeGrowthID = 0;

  FIELDS(EquipGradeGrowthData, GradeGrowthID)
};

struct HorseGradeGrowthData : EquipGradeGrowthData {};

// The price of upgrading a piece of equipment by one grade.
struct EquipGradeExpData {
  int GradeExpID = 0;
  int NextGrade = 0;
  int ResourceID1 = 0, ResourceNum1 = 0;

  FIELDS(EquipGradeExpData, GradeExpID, NextGrade, ResourceID1, ResourceNum1)
};

// The evolution of a piece of equipment into the piece NextEquipID. The key of the table is the id of the old piece.
struct EquipEvolutionData : WithResources3<PlainRow> {
  int NextEquipID = 0;
  int NeedGrade = 0;

  const ProductStacks& StorageInstList() const { return CachedStacks(m_resources, *this); }
  const ProductStacks& NeedResources() const { return StorageInstList(); }

  FIELDS(EquipEvolutionData, NextEquipID, NeedGrade)
};
