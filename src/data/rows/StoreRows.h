#pragma once

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

struct ProductType;

// The kinds of offers in the store (GoodsData::Type).
ENUM(ShopType, None = 0, Treasure = 1, Building = 2, Makeup = 3, Defense = 4, Boss = 5, Horse = 6)
// The kinds of markets (StoreData::StoreType).
ENUM(StoreTypeEnum, None = 0, Treasure = 1, EliteMarket = 2, PortMarket = 3)
// Not used, like CallingStageDropData.
ENUM(CallingTypeEnum, None = 0, MoneyCall = 1, DiamondCall = 2)

// An offer of the store, such as a pack of diamonds or a building.
struct GoodsData : ObjectData {
  std::string ChID;  // not used
  std::string Code;  // identifies the offer in requests and at the payment service
  int TheID = 0;     // row ID of the product that the player gets; buildings are products, too
  // How many pieces of the product the player gets. For the month card: how many diamonds he gets when he buys it.
  int Nums = 0;
  int PriceType = 0;  // what the player pays with, as a ProductType: diamonds, for example, or real money (RMB)
  int Days = 0;       // for the month card, which brings diamonds each day: how many days it lasts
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

// The price for ending a waiting time of TimeSecond seconds.
struct DiamondByTimeData {
  int ID = 0;
  int TimeSecond = 0;
  int Diamond = 0;

  FIELDS(DiamondByTimeData, ID, TimeSecond, Diamond)
};

// The price of the BuyTime-th purchase of power on one day.
struct PowerData {
  int BuyTime = 0;
  int ResourceID1 = 0, ResourceNum1 = 0;

  FIELDS(PowerData, BuyTime, ResourceID1, ResourceNum1)
};

// The reward for one check-in of a month.
struct CheckInData : ObjectData {
  int Month = 0;  // 0: for all months without rows of their own
  int Days = 0;   // 1 for the player's first check-in of the month, 2 for the second, and so on
  int ResourceID1 = 0, ResourceNum1 = 0;
  int VIP = 0;  // lowest VIP level that doubles the reward; 0 or less if none does

  FIELDS(CheckInData, Month, Days, ResourceID1, ResourceNum1, VIP)
};

// One of several rewards for staying online. Each is due some time after the one before. Players cannot claim them,
// because there is no request for that.
struct OnlineRewardData : ObjectData {
  int OnlineTime = 0;  // seconds to wait after the previous reward
  int ResourceID1 = 0, ResourceNum1 = 0;
  int VIP = 0;  // lowest VIP level that doubles the reward; 0 or less if none does

  FIELDS(OnlineRewardData, OnlineTime, ResourceID1, ResourceNum1, VIP)
};

// A kind of offer that a market can have. The product of each offer is chosen at random.
struct StoreData {
  int ID = 0;
  int StoreGroupID = 0;  // the product is chosen from the rows that StoreGroupDB has under this key
  // The weight of this offer when the market draws its offers at random. Below 0: the market always has this offer.
  int GroupRate = 0;
  int MoneyID = 0;  // product to pay with; 0 for diamonds; not used by the market of a port
  float Discount = 1;
  int StoreType = 0;

  StoreTypeEnum MyStoreType() const { return StoreTypeEnum(StoreType); }

  FIELDS(StoreData, ID, StoreGroupID, GroupRate, MoneyID, Discount, StoreType)
};

// A product that may be chosen at random for an offer (StoreData).
struct StoreGroupData {
  int ID = 0;
  int ResourceID = 0, ResourceNum = 0;
  int ResourceRate = 0;  // how likely this product is chosen, compared with the other products of its group

  FIELDS(StoreGroupData, ID, ResourceID, ResourceNum, ResourceRate)
};

// Not used: the game loads this table, but never reads it.
struct DropGroupData {
  int ID = 0;
  int ResourceID = 0, ResourceNum = 0;
  int ResourceRate = 0;

  FIELDS(DropGroupData, ID, ResourceID, ResourceNum, ResourceRate)
};

// Not used: the game loads this table, but never reads it.
struct CallingStageDropData {
  int ID = 0;
  int CallingType = 0;
  int DropGroupID = 0;
  int GroupRate = 0;
  int AmpleTimeRate = 0;

  CallingTypeEnum MyCallingType() const { return CallingTypeEnum(CallingType); }

  FIELDS(CallingStageDropData, ID, CallingType, DropGroupID, GroupRate, AmpleTimeRate)
};
