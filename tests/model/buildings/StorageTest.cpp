/*
 * Checks the stacks of goods that a tribe owns and the offers through which it buys more. The
 * first tests change a stack by AddCount, MinusCount and SetCount and then look at its count, its
 * registration in StorageInfo and the published events. GoodsTest puts offers into the tables and
 * buys them; the result arrives in the tribe's diamonds, in an optional stack passed as the last
 * argument, and in an event.
 */
#include "data/rows/BuildingRows.h"
#include "data/rows/StoreRows.h"
#include "model/buildings/GoodsInst.h"
#include "tests/model/ModelTest.h"

namespace {

using StorageTest = ModelTest;

TEST_F(StorageTest, OnlyTheServerChangesMoney) {
  StorageInst* money = Stock(CommonManager::MoneyProductID, 10);
  Heard published(StorageInfo::OnDataInstUpdate);
  // Neither of these calls may publish anything for money. Only SetCount, which sets an absolute
  // value, takes effect and is published.
  money->AddCount(5);
  money->MinusCount(5);
  EXPECT_EQ(published.Lines.size(), 0u);
  money->SetCount(7);
  EXPECT_EQ(money->Count, 7);
  EXPECT_EQ(published.Lines.size(), 1u);
}

TEST_F(StorageTest, AnEmptyStackInASlotIsRemoved) {
  StorageInst* bread = Stock(Bread, 3);
  // Taking 10 from 3 stops at 0. The empty stack stays registered, so it can be filled again.
  bread->MinusCount(10);
  EXPECT_EQ(bread->Count, 0);
  EXPECT_EQ(StorageInfo::GetInst(bread->ID), bread);
  bread->AddCount(3);
  // In a slot the same change to 0 removes the stack from StorageInfo and from the building's
  // products, and marks it as deleted.
  bread->InSlot = true;
  bread->MinusCount(3);
  EXPECT_EQ(StorageInfo::GetInst(bread->ID), nullptr);
  EXPECT_TRUE(bread->IsDelete);
  EXPECT_TRUE(store->Products().empty());
}

TEST_F(StorageTest, StacksWithoutTribeOrProductAreRefused) {
  StorageInst* stray = Make<StorageInst>(1, Bread);
  // A missing tribe and a missing product are both refused, but only the stack without a product
  // is marked as deleted.
  stray->TribeInstID = 0;
  EXPECT_FALSE(StorageInfo::UpdateInst(*stray));
  EXPECT_FALSE(stray->IsDelete);
  StorageInst* empty = Make<StorageInst>(2, 0);
  EXPECT_FALSE(StorageInfo::UpdateInst(*empty));
  EXPECT_TRUE(empty->IsDelete);
}

class GoodsTest : public ModelTest {
 protected:
  // Adds an offer of the store: `nums` pieces of the product for 10 diamonds.
  const GoodsData* AddGoods(int id, int type, int product, int nums) {
    GoodsData goods;
    goods.ID = id;
    goods.Code = "g" + std::to_string(id);
    goods.Type = type;
    goods.TheID = product;
    goods.Nums = nums;
    goods.PriceType = ProductType::Diamond;
    goods.Price = 10;
    // Offers are grouped by their type. The returned pointer refers to the entry in the table, not
    // to the local variable.
    auto& list = DataBank().GoodsDB.FindOrAdd(type);
    list.push_back(goods);
    return &list.back();
  }
  std::optional<ProductStack> product;
};

TEST_F(GoodsTest, APurchaseIsPaidAndGivenToTheTribe) {
  AddGoods(1, ShopType::Treasure, CommonManager::WoodsProductID, 50);
  Stock(CommonManager::WoodsProductID, 1);
  Heard finished(GoodsInfo::OnPayGoodsToTribeFinish);
  // Enough for one purchase at 10 diamonds, but not for two: the second attempt finds only 5.
  tribe->Diamond = 15;
  EXPECT_TRUE(GoodsInfo::FinishPurchaseByCode(7, "g1", 2, product));
  EXPECT_EQ(product, (ProductStack{CommonManager::WoodsProductID, 50}));
  EXPECT_EQ(tribe->Diamond, 5);
  EXPECT_FALSE(GoodsInfo::FinishPurchaseByCode(7, "g1", 2, product));
  // A failed purchase clears the result of the one before, so the caller cannot mistake the old
  // stack for a new one.
  EXPECT_EQ(product, std::nullopt);
  // Neither an unknown tribe nor an unknown code buys anything, and the event was raised only for
  // the purchase that succeeded.
  EXPECT_FALSE(GoodsInfo::FinishPurchaseByCode(8, "g1", 2, product));
  EXPECT_FALSE(GoodsInfo::FinishPurchaseByCode(7, "unknown", 2, product));
  EXPECT_EQ(finished.Lines, std::vector<std::string>({"2"}));
}

TEST_F(GoodsTest, BuyingABuildingOnlyRaisesAnEvent) {
  const GoodsData* building = AddGoods(2, ShopType::Building, 505, 1);
  Heard finished(GoodsInfo::OnPayGoodsToTribeFinish);
  EXPECT_TRUE(GoodsInfo::PayGoodsToTribe(*tribe, *building, 0, false, product));
  EXPECT_EQ(finished.Lines.size(), 1u);
}

TEST_F(GoodsTest, TheCatalogueListsGoodsAndBuildings) {
  AddGoods(1, ShopType::Treasure, CommonManager::DiamondProductID, 60);
  // A building needs no offer of its own. Its entry is made from the product row, with
  // ResourceNum1 as the price.
  ProductData* bakery = AddRow(DataBank().ProductDB, 505);
  bakery->Type = ProductType::Building;
  bakery->ResourceID1 = CommonManager::MoneyProductID;
  bakery->ResourceNum1 = 500;
  EXPECT_EQ(GoodsInfo::GetGoodsData(1)->Nums, 60);
  EXPECT_EQ(GoodsInfo::GetGoodsData(505)->Price, 500);
  EXPECT_EQ(GoodsInfo::GetGoodsData(506), nullptr);
}

}  // namespace
