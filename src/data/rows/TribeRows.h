#pragma once

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

ENUM(TribeType, None = 0, Child = 1, Battle = 2, Pirate = 3, Boss = 5, PVE = 7, ThreeStar = 10, Explorer = 11)
ENUM(TribeExpEvent, CreateBuilding = 1, UpgradeBuilding = 2, BuildMakeup = 3, CreateFarm = 4, InviteMember = 7,
     CreateProducts = 8, UpgradeWarrior = 9, Task = 10)

// Rewards grow with the grade of the enemy. Returns the factor: grade_rate to the power of (target_grade - base_grade).
double GetGradeUp(int target_grade, int base_grade, double grade_rate);

// A tribe that the computer plays. The exception is row 1: the tribes of players are created from it.
struct TribeData : ObjectData {
  std::string Music;  // "" for the usual music
  int MasterID = 0;   // row ID of the tribe's chief in AvatarDB; 0 or less if the tribe has no chief
  int Grade = 1;
  int DistFromStart = 0;  // x coordinate at which its buildings begin in battles
  // The coins and wood for a victory over this tribe at the grade `Grade`. In row 1: what new players start with.
  int Money = 0;
  int Woods = 0;
  int BindID = 0;
  int StarGrade = 0;

  TribeType MyType() const { return TribeType(Type); }
  ProductStacks GetBaseRewards(int target_grade, bool has_star, double grade_rate) const;

  FIELDS(TribeData, Music, MasterID, Grade, DistFromStart, Money, Woods, BindID, StarGrade)
};

// A building in the village of a tribe. TribeID is the tribe's row ID in TribeDB.
struct TribeBuildingData {
  int ID = 0;
  int TribeID = 0;
  int Position = 0;  // not used: buildings are placed in the order of these rows
  int BuildingID = 0;
  int CopyCount = 1;
  int WarriorID = 0;  // kind of warrior that the building sends into battles; 0 or less for none
  float DelayTime = 0;
  float SpawnInterval = 0;
  int LiveCount = 1;  // no more of these warriors spawn while this many are alive
  int TotalCount = 0;

  FIELDS(TribeBuildingData, ID, TribeID, Position, BuildingID, CopyCount, WarriorID, DelayTime, SpawnInterval,
         LiveCount, TotalCount)
};

// How many buildings of one kind (ID) a tribe may own when its grade has reached HomeGrade.
struct TribeBuildingCountGrowthData : ObjectData {
  int HomeGrade = 0;
  int BuildingCount = 0;

  int BuildingID() const { return ID; }

  FIELDS(TribeBuildingCountGrowthData, HomeGrade, BuildingCount)
};

// The experience that a tribe needs to reach the grade NextGrade, and the limits at that grade.
struct TribeGradeExpData : ObjectData {
  int NextGrade = 0;
  int NeedExp = 0;  // experience that the tribe needs to rise to NextGrade from the grade before it
  int MaxPower = 0;
  int MaxMoney = 0;  // not used
  int MaxWoods = 0;  // not used
  int MaxWarriorGrade = 0;

  FIELDS(TribeGradeExpData, NextGrade, NeedExp, MaxPower, MaxMoney, MaxWoods, MaxWarriorGrade)
};

// The experience that a tribe gets for one kind of action.
struct TribeExpEventData : ObjectData {
  int Exp = 0;

  TribeExpEvent MyType() const { return TribeExpEvent(Type); }

  FIELDS(TribeExpEventData, Exp)
};

struct TribePopGradeGrowthData : WithResources3<ObjectData> {
  int Grade = 0;
  int Friendship = 0;

  const ProductStacks& Rewards() const { return CachedStacks(m_resources, *this); }

  FIELDS(TribePopGradeGrowthData, Grade, Friendship)
};

// What the player may do at one VIP level.
struct VIPData {
  int ID = 0;
  int VIP = 0;
  int MinDiamonds = 0;  // how many diamonds a player must have bought to reach this VIP level
  int TicketCountDaily = 0;
  int MaxOrderCountDaily = 0;
  int MaxFriendCount = 0;
  int ReceiveGiftsDaily = 0;
  int SendGiftsDaily = 0;
  int PKRankCountDaily = 0;
  int BuyPowerCountDaily = 0;
  int ResetLevelCountDaily = 0;
  int RefreshMarketDaily = 0;
  bool UnlockResetPKCD = false;
  bool UnlockBuyTicket = false;
  bool UnlockMultiSkip = false;
  int PlusFactoryQueue = 0;
  int FriendBossTimes = 0;

  FIELDS(VIPData, ID, VIP, MinDiamonds, TicketCountDaily, MaxOrderCountDaily, MaxFriendCount, ReceiveGiftsDaily,
         SendGiftsDaily, PKRankCountDaily, BuyPowerCountDaily, ResetLevelCountDaily, RefreshMarketDaily,
         UnlockResetPKCD, UnlockBuyTicket, UnlockMultiSkip, PlusFactoryQueue, FriendBossTimes)
};

// An order: the goods that an avatar asks the player for.
struct OrderData : WithResources6<ObjectDataWith2ndAttribs> {
  int AvatarID = 0;

  const ProductStacks& StorageInstList() const { return CachedStacks(m_resources, *this); }
  void SetStorageInstList(const ProductStacks& stacks) { CopyToPairs(stacks, *this); }

  FIELDS(OrderData, AvatarID)
};

struct OrderMAXData : ObjectDataWith2ndAttribs {
  int AvatarID = 0;

  FIELDS(OrderMAXData, AvatarID)
};

// What an island of a certain grade pays: a reward when it is conquered, and then a tribute.
struct IslandTributeData : WithResources5<PlainRow> {
  int Grade = 0;
  int ProduceCount = 0;  // tribute in an hour

  const ProductStacks& RewardList() const { return CachedStacks(m_resources, *this); }

  FIELDS(IslandTributeData, Grade, ProduceCount)
};

struct GroupData {
  int Type = 0;
  int MaxCount = 50;

  FIELDS(GroupData, Type, MaxCount)
};
