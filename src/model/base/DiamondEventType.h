#pragma once

#include "platform/base/Enum.h"

// The reasons for which a tribe gains or spends diamonds, money, wood or other goods.
ENUM(DiamondEventType, PurchaseGoodsDebug = 0, PurchaseGoods = 1, PurchaseReturn = 2, InitialTribe = 10,
     DefenseReward = 11, AddStorage = 12, MissionFinish = 13, BoxReward = 14, MailReward = 15, LevelReset = 21,
     LevelSkip = 22, PKRankResetTime = 25, FriendGift = 26, AvatarCancelUpgrade = 29, AvatarUseExpWater = 30,
     AvatarStartUpgrade = 31, AvatarFinishUpgrade = 32, AvatarEvolution = 33, AvatarSkillStudy = 34,
     AvatarSkillUpdate = 35, AvatarSkillEvolution = 36, AvatarEquipUpdate = 37, AvatarEquipEvolution = 38,
     AvatarPlusStars = 39, AvatarUseProduct = 40, BuildingStartUpgrade = 41, BuildingFinishUpgrade = 42,
     BuildingStartProduce = 43, BuildingFinishProduce = 44, BuildingStartBuild = 45, BuildingFinishBuild = 46,
     BuildingUnlock = 47, BuildingGatherToStore = 48, BuildingCancelUpgrade = 49, FarmWeeds = 50, FarmSeed = 51,
     FarmGrowUp = 52, BuildingCancelProduce = 55, UseGiftcard = 60, GoodsPurchase = 61, CheckIn = 62, BuyHammer = 63,
     OnlineReward = 64, MonthlyCard = 65, StoragePurchaseProducts = 71, StorageUse = 72, MakeProduct = 73,
     SellProduct = 74, IslandSearchPK = 81, ResetBoatRoot = 82, BoxSubmitProducts = 83, GoForward = 84,
     IslandBattle = 85, MarketBuy = 86, BoatRootFinish = 87, OrderRemove = 91, OrderFinish = 92,
     TribePowerRefresh = 100, TribePowerAdd = 101, BossRecruit = 102, BuyHorse = 103, StartFishing = 104,
     SkipMission = 105, ReturnDiamonds = 106, TribeUpgrade = 107, BuyMoney = 110, PromotionTribeGrade = 201,
     WorldBossSpawn = 201, PortDiscoverGo = 301, PortDiscoverFinish = 302, PortCarriorSkipCheckIn = 303,
     PortCarriorProducts = 304, PortCarriorFinish = 305, PortMarketProducts = 306, PortMarketSkipCheckIn = 307,
     PortMarketFinish = 308, PortCarriorFinishShare = 309, PortCarriorDoShare = 401, IslandExplorerDoShare = 402,
     IslandTribute = 403, ActivityReward = 501, CombatReward = 601, TaskReward = 602, ThroneReward = 603,
     PKRankReward = 604, VIPReward = 605, BombReward = 606, TaskFinish = 607, GMAdd = 608, Unknown = 999)
