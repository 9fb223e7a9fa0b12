#pragma once

#include <array>
#include <vector>

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

// The kinds of units, buildings and horses. Each value is one bit, so that one number can stand for several kinds.
ENUM(AvatarType, None = 0, Hero = 1, Warrior = 2, Boss = 4, Building = 8, Horse = 16)

ENUM(SexType, Male = 1, Female = 2)
ENUM(HeroType, Man = 1, Woman = 2, Kid = 3)
// The class of an avatar, such as a tank or a mage. Each value is one bit.
ENUM(AvatarCatalog, None = 0, Fighter = 1, Tank = 2, Support = 4, LongShot = 8, Mage = 16, Flying = 32)
ENUM(AvatarRace, None = 0, Human = 1, Orc = 2, Animal = 3, Skull = 4)
ENUM(AvatarBattleType, None = 0, Fighter = 1, Shooter = 2, Flying = 3)
ENUM(LevelColor, White = 0, Green = 1, Blue = 2, Purple = 3, Oringe = 4, Red = 5)

// A hero, warrior or boss.
struct AvatarData : ObjectDataWithAllAttribs {
  int Sex = 0;
  int Age = 0;
  bool CanLord = false;  // whether players can have this avatar
  int Grade = 1;
  int Stars = 0;
  int EvolutionID = 0;  // key of the avatar's evolutions in RoleEvolutionDB
  int GradeGrowthID = 0;
  int GradeExpID = 0;
  float ShootDistance = 0;
  float RangeMin = 0;  // minimum distance of the avatar's targets
  int SkillID1 = 0, SkillID2 = 0, SkillID3 = 0, SkillID4 = 0, SkillID5 = 0;
  int EquipID1 = 0, EquipID2 = 0, EquipID3 = 0, EquipID4 = 0, EquipID5 = 0, EquipID6 = 0;
  int HorseID = 0;
  int Space = 1;  // how many units of this kind enter the battle each time the player uses their card
  bool IsTemp = false;
  float CooldownTime = 0;
  int TargetAvatarTypes = 0;
  int Catalog = 0;
  int Race = 0;
  bool AOE = false;
  bool Flying = false;
  bool LongShot = false;
  bool NoBack = false;   // cannot be pushed back
  bool NoDizzy = false;  // immune to BuffDizzy, which stuns a unit and knocks it down
  bool NoStone = false;  // cannot be petrified
  float Nu = 20;         // fury that the enemy's hero gains when this avatar dies
  float MaxNu = 500;
  float StartFood = 2;
  float RageDuration = 10;

  AvatarType MyType() const { return AvatarType(Type); }
  SexType MySex() const { return SexType(Sex); }
  HeroType MyHeroType() const;
  AvatarCatalog MyCatalog() const { return AvatarCatalog(Catalog); }
  AvatarRace MyRace() const { return AvatarRace(Race); }
  AvatarBattleType MyBattleType() const;
  std::array<int, 5> SkillIDs() const { return {SkillID1, SkillID2, SkillID3, SkillID4, SkillID5}; }
  std::array<int, 6> EquipIDs() const { return {EquipID1, EquipID2, EquipID3, EquipID4, EquipID5, EquipID6}; }
  bool CheckTargetAvatarTypes(int atype) const { return (TargetAvatarTypes & atype) == atype; }

  FIELDS(AvatarData, Sex, Age, CanLord, Grade, Stars, EvolutionID, GradeGrowthID, GradeExpID, ShootDistance, RangeMin,
         SkillID1, SkillID2, SkillID3, SkillID4, SkillID5, EquipID1, EquipID2, EquipID3, EquipID4, EquipID5, EquipID6,
         HorseID, Space, IsTemp, CooldownTime, TargetAvatarTypes, Catalog, Race, AOE, Flying, LongShot, NoBack, NoDizzy,
         NoStone, Nu, MaxNu, StartFood, RageDuration)
};

struct AvatarLevelData {
  int ID = 0;
  int ColorValue = 0;
  std::string ExtName;
  std::string Name;  // name of the colour
  int ReturnValue = 0;

  LevelColor MyColor() const { return LevelColor(ColorValue); }

  FIELDS(AvatarLevelData, ID, ColorValue, ExtName, Name, ReturnValue)
};

// Settings for the automatic development of warriors (DevelopManager). All times are in seconds.
struct AutoDevelopData {
  int DevelopIntervalTime = 30;
  int LackIntervalTime = 60;  // time until the next attempt after a message that no warrior can be improved
  int TipsShowTime = 1;

  FIELDS(AutoDevelopData, DevelopIntervalTime, LackIntervalTime, TipsShowTime)
};

// How much one point of a primary attribute, such as strength, adds to each secondary attribute.
struct RoleAttribExchangeData : ObjectDataWith2ndAttribs {};

struct RoleAttribPointData {
  int AttribType = 0;
  int Grade = 0;
  int NeedPoint = 0;

  ::AttribType MyAttribType() const { return ::AttribType(AttribType); }

  FIELDS(RoleAttribPointData, AttribType, Grade, NeedPoint)
};

// A table row that describes one evolution of an avatar. The evolution adds the attributes in this row to those of the
// avatar.
struct RoleEvolutionData : WithResources6<ObjectDataWith2ndAttribs> {
  int NextRoleID = 0;  // row ID of the avatar's kind after the evolution; 0 or less if the kind stays the same
  int NeedGrade = 0;
  int AutoGrade = 0;  // the evolution raises the avatar to this grade if it was lower
  int Level = 1;      // number of the evolution, from 1
  float NeedTime = 0;
  int Money = 0;
  int EquipID1 = 0, EquipID2 = 0, EquipID3 = 0, EquipID4 = 0, EquipID5 = 0, EquipID6 = 0;

  std::vector<int> EquipIDList() const;  // only ids above 0
  const ProductStacks& NeedResources() const { return CachedStacks(m_resources, *this); }

  FIELDS(RoleEvolutionData, NextRoleID, NeedGrade, AutoGrade, Level, NeedTime, Money, EquipID1, EquipID2, EquipID3,
         EquipID4, EquipID5, EquipID6)
};

// Price and conditions of one upgrade of an avatar.
struct RoleGradeExpData {
  int GradeExpID = 0;
  int NextGrade = 0;
  int NeedExp = 0;
  float NeedTime = 0;
  int BuildingGrade = 0;  // required grade of the training building
  std::string Icon;
  int TextureIndex = 0;
  int EquipID = 0;
  int ResourceID1 = 0, ResourceNum1 = 0;

  ProductStacks NeedResources() const { return StacksOf(*this); }

  FIELDS(RoleGradeExpData, GradeExpID, NextGrade, NeedExp, NeedTime, BuildingGrade, Icon, TextureIndex, EquipID,
         ResourceID1, ResourceNum1)
};

// How much the attributes of an avatar grow with each grade.
struct RoleGradeGrowthData : ObjectDataWithAllAttribs {
  int GradeGrowthID = 0;

  FIELDS(RoleGradeGrowthData, GradeGrowthID)
};

// Price and effect of one more star for an avatar.
struct RoleStarGrowthData : WithResources3<ObjectData> {
  int Stars = 0;              // the avatar's number of stars after this upgrade
  int NextGradeGrowthID = 0;  // the row of RoleGradeGrowthDB that counts for avatars with this number of stars

  const ProductStacks& NeedResources() const { return CachedStacks(m_resources, *this); }

  FIELDS(RoleStarGrowthData, Stars, NextGradeGrowthID)
};
