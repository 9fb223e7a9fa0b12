#pragma once

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

struct ProductType;

ENUM(ShopType, None = 0, Treasure = 1, Building = 2, Makeup = 3, Defense = 4, Boss = 5, Horse = 6)
ENUM(StoreTypeEnum, None = 0, Treasure = 1, EliteMarket = 2, PortMarket = 3)
ENUM(CallingTypeEnum, None = 0, MoneyCall = 1, DiamondCall = 2)

// An article of the store.
struct GoodsData : ObjectData {
  std::string ChID;
  std::string Code;  // of the purchase
  int TheID = 0;     // the product delivered
  int Nums = 0;
  int PriceType = 0;  // the kind of product it is paid in
  int Days = 0;       // of a diamond card
  int Price = 0;

  int GoodsID() const { return ID; }
  ShopType MyType() const { return ShopType(Type); }
  ProductType MyPriceType() const;

  FIELDS(GoodsData, ChID, Code, TheID, Nums, PriceType, Days, Price)
};

struct GiftcardData : WithResources6<PlainRow> {
  int ID = 0;
  std::string Name;
  int Type = 0;

  const ProductStacks& StorageInstList() const { return CachedStacks(m_resources, *this); }
  const ProductStacks& ProductResources() const { return StorageInstList(); }

  FIELDS(GiftcardData, ID, Name, Type)
};

// What waiting so many seconds costs.
struct DiamondByTimeData {
  int ID = 0;
  int TimeSecond = 0;
  int Diamond = 0;

  FIELDS(DiamondByTimeData, ID, TimeSecond, Diamond)
};

// The price of the day's first, second ... purchase of power.
struct PowerData {
  int BuyTime = 0;
  int ResourceID1 = 0, ResourceNum1 = 0;

  FIELDS(PowerData, BuyTime, ResourceID1, ResourceNum1)
};

// One day of the monthly check-in. Month 0 serves the months without rows of their own.
struct CheckInData : ObjectData {
  int Month = 0;
  int Days = 0;
  int ResourceID1 = 0, ResourceNum1 = 0;
  int VIP = 0;  // level that doubles the reward; 0 or less for none

  FIELDS(CheckInData, Month, Days, ResourceID1, ResourceNum1, VIP)
};

// One step of the rewards for being online.
struct OnlineRewardData : ObjectData {
  int OnlineTime = 0;  // in seconds
  int ResourceID1 = 0, ResourceNum1 = 0;
  int VIP = 0;  // level that doubles the reward; 0 or less for none

  FIELDS(OnlineRewardData, OnlineTime, ResourceID1, ResourceNum1, VIP)
};

// One offer of a random store.
struct StoreData {
  int ID = 0;
  int StoreGroupID = 0;  // the goods it draws from
  int GroupRate = 0;     // its weight; below 0 it is always offered
  int MoneyID = 0;       // the product paid
  float Discount = 1;
  int StoreType = 0;

  StoreTypeEnum MyStoreType() const { return StoreTypeEnum(StoreType); }

  FIELDS(StoreData, ID, StoreGroupID, GroupRate, MoneyID, Discount, StoreType)
};

// One of the goods that an offer draws from.
struct StoreGroupData {
  int ID = 0;
  int ResourceID = 0, ResourceNum = 0;
  int ResourceRate = 0;  // its weight

  FIELDS(StoreGroupData, ID, ResourceID, ResourceNum, ResourceRate)
};

struct DropGroupData {
  int ID = 0;
  int ResourceID = 0, ResourceNum = 0;
  int ResourceRate = 0;

  FIELDS(DropGroupData, ID, ResourceID, ResourceNum, ResourceRate)
};

struct CallingStageDropData {
  int ID = 0;
  int CallingType = 0;
  int DropGroupID = 0;
  int GroupRate = 0;
  int AmpleTimeRate = 0;

  CallingTypeEnum MyCallingType() const { return CallingTypeEnum(CallingType); }

  FIELDS(CallingStageDropData, ID, CallingType, DropGroupID, GroupRate, AmpleTimeRate)
};
