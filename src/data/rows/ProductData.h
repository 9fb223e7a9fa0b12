#pragma once

#include <array>

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

// The kinds of products (ProductData::Type). Product stands for products of any type. Item stands for things that
// warriors need for an evolution, and for some materials.
ENUM(ProductType, None = 0, Diamond = 1, Product = 2, Item = 3, Money = 4, Woods = 5, Soul = 6, TribeExp = 7, Star = 8,
     DNA = 9, Friendship = 10, Warrior = 11, Obsidian = 12, Spirit = 13, Bread = 14, BBQ = 15, Soup = 16, Tool = 17,
     HeroExp = 18, Ticket = 19, Credit = 20, Crops = 21, Fish = 22, Animal = 23, Stock = 31, Horse = 35, Power = 50,
     Rebirth = 51, EvoWater = 52, Elite = 53, TaoJin = 54, Egg = 60, Hammer = 61, Float = 71, DiamondCard = 80,
     Idol = 97, Makeup = 98, Building = 99, RMB = 100)

// Goods, currencies, and everything else that has a price, such as warriors, horses and buildings.
struct ProductData : WithResources6<ObjectData> {
  float ProduceTime = 0;
  bool DefaultProduct = false;  // only for GetDefaultProductList, which the game never calls
  // The fields from HP to AttSpeed say what an avatar gains by using the product.
  float HP = 0;
  float AttPhysx = 0, AttMagic = 0;
  float DefPhysx = 0, DefMagic = 0;
  float DeDef = 0;  // is subtracted from the defence of the avatar's targets
  float MoveSpeed = 0, AttSpeed = 0;
  int Money = 0;  // what one piece of the product is worth, on a scale on which a diamond is worth 100
  // For goods from a factory: the grade that the factory needs. For buildings: the grade that the tribe needs. For
  // warriors: their quality.
  int BuildingGrade = 0;
  int Point = 0;        // experience, power or fish points that one piece of the product gives
  int AvatarGrade = 0;  // lowest grade at which an avatar can use the product

  int ProductID() const { return ID; }
  ProductType MyType() const { return ProductType(Type); }
  // IDs of the products in StorageInstList. For a boss, the types of food that it likes follow.
  std::array<int, 6> ResourceIDs() const {
    return {ResourceID1, ResourceID2, ResourceID3, ResourceID4, ResourceID5, ResourceID6};
  }
  // The ingredients or the price of the product. For a bomb (type Hammer): an extra reward for each egg that it breaks.
  const ProductStacks& StorageInstList() const { return CachedStacks(m_resources, *this); }
  void SetStorageInstList(const ProductStacks& stacks) { CopyToPairs(stacks, *this); }
  // The time that it takes to make one piece. For products of the types Bread, BBQ, Soup, Tool and Stock, this includes
  // the time for making their ingredients.
  float TotalProduceTime() const;
  bool IsWarehouseProduct() const;  // whether the warehouse shows the product

  FIELDS(ProductData, ProduceTime, DefaultProduct, HP, AttPhysx, AttMagic, DefPhysx, DefMagic, DeDef, MoveSpeed,
         AttSpeed, Money, BuildingGrade, Point, AvatarGrade)

 private:
  mutable float m_total_produce_time = -1;
};
