#pragma once

#include "platform/base/Fields.h"

// General settings of the game. Times are in seconds, unless the name says hours.
struct CommonData {
  int UnlockSkillGrade = 9;
  int UnlockAutoBattle = 7;
  int HeroSkillCount = 1;  // how many active skills of a hero can have a button in battle, besides his attack
  float HeroSpawnCD = 6;
  int MaxFighterCount = 4;  // warriors in a formation
  int MaxHeroCount = 3;     // heroes in a formation

  float TaskGradeRewardRate = 1.2f;  // factor by which rewards grow with each grade of the enemy
  float UpgradeBuildingExpRate = 1.3f;
  float UpgradeWarriorExpRate = 1.2f;
  float TaskTribeExpRate = 1.1f;
  int MinGatherTributeCount = 50;
  float IntelToSkillChance = 0.002f;
  float DeffenseRate = 100;
  int InitialTribeDiamonds = 500;

  int MaxTribePower = 100;
  int UpgradePower = 15;  // power that a tribe gets with each new grade
  int FriendGiftPower = 2;
  int MaxSoulPerBattle = 30;

  int BossIslandRemainTime = 600;
  int BossIslandRefreshTime = 600;
  int BossPointDaily = 60;
  int RefreshIslandInteval = 300;
  int FreeIslandRefreshTribeTime = 14400;
  int ResetIslandTribeTime = 14400;
  int EliteTaskDuration = 86400;

  int PVEWin = 1;       // stars for beating a tribe that has taken over a level
  int PKAttackWin = 2;  // stars for a victory in the arena, or on an island whose grade is not in IslandTributeDB
  int PKDefenseLose = 0;
  int PKChildWin = 1;
  float PKLostResourceRate = 0.3f;
  float MaxIslandTributeHours = 24;

  float RejectOrderDeleteTime = 3600;
  int MaxInterOrderCount = 6;
  int MaxShareOrderCount = 3;
  int TribeExpPerOrder = 10;
  float OrderMoneyDiscount = 0.32f;
  float OrderTotalProduceTime = 3600;

  int WorldBossSpawnTime = 10;
  int WorldBossSpawnDiamonds = 10;
  float SendChatInteval = 10;
  int LostFarmInteval = 3600;
  float DiscoverTimeRate = 0.01f;

  int CarrierCheckInTime = 60;
  int CarrierCheckOutTime = 600;
  int TransportGoldRate = 8;
  int TransportTotalTime = 600;
  int ExplorerTotalTime = 600;
  int OnlineTimeOut = 600;
  int MaxShareCarrier = 3;
  int MaxShareCountExplorer = 1;
  int ShareHelpCredit = 10;
  float WorldShareInterval = 60;

  float PKWarriorInterval = 15;  // has no effect: only widgets that never appear use it
  int PKWarriorWaves = 3;
  float PKMultiWarriorPlusTime = 0;
  float PKRankCD = 300;
  int BuyPowerNums = 50;
  int PKRankRewardHour = 21;  // hour of the day
  int TaskRandomTicketRate = 30;
  int MonthlyCardDiamonds = 120;
  int FreeSmallBombCountDaily = 5;
  int HugeBombDiamonds = 2388;
  int IslandBattleMoney = 100;
  int ThroneRewardTime = 1200;
  float UnderAttackExpTime = 300;
  float RootTreatureRefreshTime = 60;
  float HeartTickTime = 1;
  float HeartTimeOut = 30;
  float RefreshMarketTime = 3600;

  float BPSpaceRate = 1.5f;
  float BPExploseRate = 1.3f;
  float BPLongShotRate = 1.2f;
  float BPFlyingRate = 1.1f;
  float BPShootDistPoint = 300;
  float BPAttackPoint = 1000;
  float BPHPPoint = 800;
  float BPAttSpeedPoint = 500;
  float BPMoveSpeedPoint = 150;
  float BPDefencePoint = 600;

  int UnlockDevelopByMission = 0;  // ID of the mission that unlocks the button UIBtnDevelop

  FIELDS(CommonData, UnlockSkillGrade, UnlockAutoBattle, HeroSkillCount, HeroSpawnCD, MaxFighterCount, MaxHeroCount,
         TaskGradeRewardRate, UpgradeBuildingExpRate, UpgradeWarriorExpRate, TaskTribeExpRate, MinGatherTributeCount,
         IntelToSkillChance, DeffenseRate, InitialTribeDiamonds, MaxTribePower, UpgradePower, FriendGiftPower,
         MaxSoulPerBattle, BossIslandRemainTime, BossIslandRefreshTime, BossPointDaily, RefreshIslandInteval,
         FreeIslandRefreshTribeTime, ResetIslandTribeTime, EliteTaskDuration, PVEWin, PKAttackWin, PKDefenseLose,
         PKChildWin, PKLostResourceRate, MaxIslandTributeHours, RejectOrderDeleteTime, MaxInterOrderCount,
         MaxShareOrderCount, TribeExpPerOrder, OrderMoneyDiscount, OrderTotalProduceTime, WorldBossSpawnTime,
         WorldBossSpawnDiamonds, SendChatInteval, LostFarmInteval, DiscoverTimeRate, CarrierCheckInTime,
         CarrierCheckOutTime, TransportGoldRate, TransportTotalTime, ExplorerTotalTime, OnlineTimeOut, MaxShareCarrier,
         MaxShareCountExplorer, ShareHelpCredit, WorldShareInterval, PKWarriorInterval, PKWarriorWaves,
         PKMultiWarriorPlusTime, PKRankCD, BuyPowerNums, PKRankRewardHour, TaskRandomTicketRate, MonthlyCardDiamonds,
         FreeSmallBombCountDaily, HugeBombDiamonds, IslandBattleMoney, ThroneRewardTime, UnderAttackExpTime,
         RootTreatureRefreshTime, HeartTickTime, HeartTimeOut, RefreshMarketTime, BPSpaceRate, BPExploseRate,
         BPLongShotRate, BPFlyingRate, BPShootDistPoint, BPAttackPoint, BPHPPoint, BPAttSpeedPoint, BPMoveSpeedPoint,
         BPDefencePoint, UnlockDevelopByMission)
};
