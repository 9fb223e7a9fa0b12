#pragma once

#include <array>
#include <string_view>

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

ENUM(SkillType, Internal = 0, NormalAttack = 1, External = 2, Leader = 3, OnDeath = 4, OnDamage = 5)
ENUM(FlyingStyle, Direct = 0, Curve = 1, Gravity = 2, Horizontal = 3)
ENUM(TargetSortType, None = 0, CurHPRateAsc = 1, CurHPAsc = 2, MaxHPDesc = 3, AttDesc = 4, DefPhysxDesc = 5,
     DefMagicDesc = 6, LongShot = 7, Random = 8)
ENUM(BuffType, Normal = 0, Dizzy = 2, Shake = 3, Ghost = 4, SkillBoost = 5, Back = 6, SetColor = 7, Hard = 8, Stone = 9)

struct SkillData : ObjectData {
  int Level = 0;
  int AvatarID = 0;  // kind of avatar that can learn this skill; the default chief's ID stands for all chiefs
  std::string Tips;
  int TargetType = 0;  // bits: 1 own team, 2 other teams, 4 the caster
  int AvatarType = 0;  // what the skill can hit, such as warriors or buildings: bits of the enumeration AvatarType
  int FlyingTypeValue = 0;
  int SortType = 0;  // how targets are chosen, as a TargetSortType
  float Gravity = 0;
  float ShootAngle = 0;
  int Buff1 = 0, Buff2 = 0, Buff3 = 0, Buff4 = 0, Buff5 = 0;
  int NeedGrade = 0;
  int NeedStars = 0;
  int GradeExpID = 0;
  int GradeGrowthID = 0;
  int ChildAvatarID = 0;    // kind of unit that appears when the projectile explodes; 0 or less for none
  bool FullScreen = false;  // shows a banner while the skill is used
  bool OneTime = false;     // a warrior or boss usually chooses the skill only once in its life
  bool Suicide = false;     // the owner dies when the projectile explodes
  bool NoDamage = false;
  bool IsTimer = false;       // a mine, which waits on the ground for Lifetime and then explodes
  bool ThroughBlock = false;  // a projectile that misses its target flies on to the end of its range
  bool LockTarget = false;    // a beam, which stays on its target for up to Lifetime seconds
  int OnlyTeam = 0;           // 0: for both teams; 1: only for the attackers; 2: only for the defenders
  int ExplosionType = 0;
  float BulletHitPauseTime = 0;
  float BulletInterval = 0;
  float ShootDelay = 0;
  float BulletDelay = 0;
  float Lifetime = 0;
  float TickTime = 0;
  float PowerPlus = 0, DamagePlus = 0;  // what each tick of a beam adds to Power and Damage
  float MaxTotalDamage = 0;
  float Duration = 0;
  float BulletSpeed = 0;
  float FlytDistanceMax = 0;
  float CooldownTime = 0;
  float Cost = 0;  // price in mana
  float ExploseRange = 0;
  float ActionChance = 0;  // from 0 to 1
  int RandomRange = 0;
  float Power = 0;
  float Damage = 0;
  int AffectNums = 0;  // how many targets a projectile, or each tick of its explosion, can hit; with 0, it hits none
  int AttType = 0;
  int BulletCount = 0;
  bool RageMode = false;
  int ActionWeight = 0;  // the skill can interrupt other skills with a lower weight
  float ActionTime = 0;
  // If ParentID is a normal attack, 3 means that this skill replaces the third attack of a series.
  int TrigeRows = 0;
  // ID of the skill after which, or in place of which, this skill is used automatically; 0 for none.
  int ParentID = 0;

  SkillType MyType() const { return SkillType(Type); }
  FlyingStyle MyFlyingType() const { return FlyingStyle(FlyingTypeValue); }
  TargetSortType MySortType() const { return TargetSortType(SortType); }
  std::array<int, 5> BuffIDs() const { return {Buff1, Buff2, Buff3, Buff4, Buff5}; }

  // Returns the value for a placeholder in a skill's description. The name "Duration", for example, belongs to the
  // placeholder [Skill:Duration].
  float GetAttribValueByName(std::string_view name) const;

  // The description for this grade. Placeholders such as [Skill:Damage] and [Buff1:Duration] are replaced by values.
  std::string GetInfo(int grade) const;

  FIELDS(SkillData, Level, AvatarID, Tips, TargetType, AvatarType, FlyingTypeValue, SortType, Gravity, ShootAngle,
         Buff1, Buff2, Buff3, Buff4, Buff5, NeedGrade, NeedStars, GradeExpID, GradeGrowthID, ChildAvatarID, FullScreen,
         OneTime, Suicide, NoDamage, IsTimer, ThroughBlock, LockTarget, OnlyTeam, ExplosionType, BulletHitPauseTime,
         BulletInterval, ShootDelay, BulletDelay, Lifetime, TickTime, PowerPlus, DamagePlus, MaxTotalDamage, Duration,
         BulletSpeed, FlytDistanceMax, CooldownTime, Cost, ExploseRange, ActionChance, RandomRange, Power, Damage,
         AffectNums, AttType, BulletCount, RageMode, ActionWeight, ActionTime, TrigeRows, ParentID)
};

// How much a skill grows with each grade above 1. In battle, only Power (0.05 means 5 % more), Damage, ActionChance and
// MaxTotalDamage grow.
struct SkillGradeGrowthData : SkillData {};

// The price of upgrading a skill by one grade.
struct SkillGradeExpData {
  int GradeExpID = 0;
  int NextGrade = 0;
  int ResourceID1 = 0, ResourceNum1 = 0;

  FIELDS(SkillGradeExpData, GradeExpID, NextGrade, ResourceID1, ResourceNum1)
};

struct SkillEvolutionData : WithResources3<PlainRow> {
  int SkillID = 0;
  int NextID = 0;
  int NextClasses = 0;
  int NeedGrade = 0;

  const ProductStacks& StorageInstList() const { return CachedStacks(m_resources, *this); }
  const ProductStacks& NeedResources() const { return StorageInstList(); }

  FIELDS(SkillEvolutionData, SkillID, NextID, NextClasses, NeedGrade)
};

// A temporary effect on a unit or building, good or bad.
struct BuffData : ObjectDataWith2ndAttribs {
  int TargetType = 0;     // bits: 1 own team, 2 other teams, 4 the caster
  int AvatarType = 0;     // what the buff affects, such as warriors or buildings: bits of the enumeration AvatarType
  bool ShowTips = false;  // texts that float up tell what the buff changes, such as the attack
  int Catalog = 0;        // classes of avatars that the buff affects: bits of AvatarCatalog, or 0 for all
  // What the buff protects its target from: being pushed back, being knocked down, being petrified.
  bool NoBack = false, NoDizzy = false, NoStone = false;
  bool AffectInRate = false;  // if true, MaxHP, AttPhysx and similar fields are fractions of the target's own values
  int ActionID = 0;
  float AffectTick = 0;  // seconds until the first effect of the buff, and from each effect to the next
  float Duration = 0;    // in seconds; 0 or less means the Duration of the skill
  int AffectNums = 0;
  float AffectValue = 0;
  float Damage = 0;
  float MaxHP = 0;
  float HPS = 0;
  float Power = 0;  // fraction of the caster's attack that is added to Damage
  float AddFood = 0;

  BuffType MyType() const { return BuffType(Type); }

  // Returns the value for a placeholder in a skill's description. The name "Duration", for example, belongs to the
  // placeholder [Buff1:Duration].
  float GetAttribValueByName(std::string_view name) const;

  FIELDS(BuffData, TargetType, AvatarType, ShowTips, Catalog, NoBack, NoDizzy, NoStone, AffectInRate, ActionID,
         AffectTick, Duration, AffectNums, AffectValue, Damage, MaxHP, HPS, Power, AddFood)
};

struct BuffGradeGrowthData : BuffData {};
