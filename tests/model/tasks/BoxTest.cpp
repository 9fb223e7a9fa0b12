/*
 * Checks how boxes of goods are bound to a task or a building, priced, paid for, timed and drawn
 * from the data of a store. The type of a box decides what Prices returns, either the goods
 * themselves or an amount in one currency. GetRewards takes that price from the tribe, after which
 * a market's offer stays and a delivered box is removed. Tests of prices use boxes that BoxInfo
 * does not know, while tests of payment and removal register them first.
 */
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/StoreRows.h"
#include "model/social/ShareInst.h"
#include "tests/model/Products.h"
#include "tests/model/tasks/TaskTest.h"

namespace {

constexpr int Obsidian = CommonManager::ObsidianProductID;

class BoxTest : public TaskTest {
 protected:
  // The box is not registered, so a test that looks it up has to call BoxInfo::UpdateInst itself.
  // All these boxes have the ID 1, which leaves room for one registered box in a test.
  static BoxInst* MakeBox(BoxType type, const ProductStacks& products) {
    BoxInst* box = Make<BoxInst>(1);
    box->Type = type;
    SplitStacks(products, box->ProductIDs, box->ProductNums);
    return box;
  }
  static ProductData* AddProduct(int id, ProductType type, int money, int grade = 0) {
    ProductData* row = AddRow(DataBank().ProductDB, id);
    row->Type = type;
    row->Money = money;
    row->BuildingGrade = grade;
    return row;
  }
};

TEST_F(BoxTest, ABoxIsRefusedWithoutItsTaskOrBuilding) {
  AddTaskRow(20, TaskType::Port);
  TaskInst* port = AddTask(20);
  BoxInst* box = AddBox(1, *port, BoxType::Treature);
  EXPECT_EQ(port->BoxInstList(), std::vector({box}));
  BoxInst* stray = Make<BoxInst>(2);
  stray->BindTargetTypeValue = BindTargetType::BuildingInstID;
  // No building has this ID, so the box is refused and marked as deleted. The same binding with
  // the ID of the store is accepted.
  stray->BindInstID = 999;
  EXPECT_FALSE(BoxInfo::UpdateInst(*stray));
  EXPECT_TRUE(stray->IsDelete);
  stray = Make<BoxInst>(3);
  stray->BindTargetTypeValue = BindTargetType::BuildingInstID;
  stray->BindInstID = store->ID;
  EXPECT_TRUE(BoxInfo::UpdateInst(*stray));
  EXPECT_EQ(store->BoxInstList(), std::vector({stray}));
}

TEST_F(BoxTest, RemovingAMerchantsBoxRemovesItsRequestForHelp) {
  AddTaskRow(20, TaskType::Port, TaskEventType::Carrier);
  BoxInst* box = AddBox(1, *AddTask(20), BoxType::PortCarrier);
  ShareInst* share = Add<ShareInst>(5);
  // For a merchant's box this holds the ID of its share, which is how the removal finds the share
  // to remove with it.
  box->BindTargetID = share->ID;
  Heard removed(BoxInfo::OnBoxInstRemove);
  EXPECT_TRUE(BoxInfo::RemoveInst(*box, true));
  EXPECT_EQ(ShareInfo::GetInst(5), nullptr);
  EXPECT_EQ(removed.Lines.size(), 1u);
  EXPECT_TRUE(TaskInfo::GetInst(20)->BoxInstList().empty());
}

// The price is the value of the first stack alone, converted into a currency chosen by type and
// grade. Spirits below grade 10 cost obsidian, rounded down but at least 1: 5 * 40 / 30 gives 6,
// and 5 * 4 / 30 gives 1. From grade 10 on, spirits and items cost stars: 200 / 50 = 4. The rest
// costs diamonds at 100 pieces of money each, rounded up: 205 gives 3.
TEST_F(BoxTest, APortsMarketPricesTheFirstGoodsOfABox) {
  AddProduct(Obsidian, ProductType::Obsidian, 30);
  AddProduct(Star, ProductType::Star, 50);
  const struct {
    ProductType Type;
    int Money, Grade;
    ProductStack Price;
  } cases[] = {{ProductType::Spirit, 40, 9, {Obsidian, 6}}, {ProductType::Spirit, 4, 9, {Obsidian, 1}},
               {ProductType::Spirit, 40, 10, {Star, 4}},    {ProductType::Item, 40, 10, {Star, 4}},
               {ProductType::Item, 41, 9, {Diamond, 3}},    {ProductType::Bread, 40, 12, {Diamond, 2}}};
  int id = 4000;
  for (const auto& each : cases) {
    SCOPED_TRACE(++id);
    AddProduct(id, each.Type, each.Money, each.Grade);
    EXPECT_EQ(MakeBox(BoxType::PortMarket, {{id, 5}, {Bread, 1}})->Prices(), ProductStacks{each.Price});
  }
  EXPECT_EQ(MakeBox(BoxType::PortMarket, {})->Prices(), ProductStacks());
  // Obsidian without a value must not lead to a division by zero. The price falls back to the
  // minimum of 1.
  AddProduct(Obsidian, ProductType::Obsidian, 0);
  EXPECT_EQ(MakeBox(BoxType::PortMarket, {{4001, 5}})->Prices(), ProductStacks({{Obsidian, 1}}));
}

TEST_F(BoxTest, AMarketSellsAtADiscount) {
  AddProduct(4001, ProductType::Bread, 100);
  AddProduct(4002, ProductType::Bread, 25);
  // The unknown product 999 adds nothing. The others are worth 100 + 2 * 25 = 150, and 150 * 0.8 =
  // 120, which is 2 diamonds after rounding up.
  BoxInst* box = MakeBox(BoxType::Market, {{4001, 1}, {4002, 2}, {999, 1}});
  box->Discount = 0.8f;
  EXPECT_EQ(box->Prices(), ProductStacks({{Diamond, 2}}));
  EXPECT_EQ(box->MoneyID, Diamond);
  box->MoneyID = Money;
  EXPECT_EQ(box->Prices(), ProductStacks({{Money, 120}}));
  // A discount of 0 means that there is none, not that the goods are free.
  box->Discount = 0;
  EXPECT_EQ(box->Prices(), ProductStacks({{Money, 150}}));
}

TEST_F(BoxTest, TheFirstSearchIsNearlyFree) {
  AddTaskRow(20, TaskType::Port, TaskEventType::Discover);
  AddProduct(4001, ProductType::Bread, 1000);
  DataBank().ProductDB.Find(Woods)->ProduceTime = 100;
  TaskInst* port = AddTask(20);
  BoxInst* box = AddBox(1, *port, BoxType::PortDiscover, {{4001, 1}, {Woods, 50}});
  DataBank().CommonDB.emplace_back().DiscoverTimeRate = 0.5f;
  EXPECT_EQ(box->Prices(), ProductStacks({{Money, 50}}));
  EXPECT_EQ(box->GetTotalProductTime(), 50);
  // From the second search on, the goods count. The time is 50 pieces of wood * 100 seconds * the
  // rate 0.5 = 2500.
  port->TotalFinishCount = 1;
  EXPECT_EQ(box->Prices(), ProductStacks({{Money, 300}}));
  EXPECT_EQ(box->GetTotalProductTime(), 2500);
  const ProductStacks products = {{4001, 3}, {Bread, 1}};
  EXPECT_EQ(MakeBox(BoxType::Treature, products)->Prices(), products);
}

TEST_F(BoxTest, AnOfferOfAMarketCanBeBoughtOnce) {
  AddProduct(4001, ProductType::Bread, 100);
  BoxInst* box = MakeBox(BoxType::Market, {{4001, 3}});
  BoxInfo::UpdateInst(*box);
  // The 3 loaves are worth 300, so they cost 3 diamonds and 2 are too few.
  tribe->Diamond = 2;
  EXPECT_FALSE(box->GetRewards(PayWith::Goods));
  tribe->Diamond = 10;
  EXPECT_TRUE(box->GetRewards(PayWith::Goods));
  // The 7 diamonds left would pay for it again, so the refusal comes from the earlier purchase.
  // The box stays registered, unlike a delivered one.
  EXPECT_FALSE(box->GetRewards(PayWith::Goods));
  EXPECT_EQ(tribe->Diamond, 7);
  EXPECT_EQ(BoxInfo::GetInst(1), box);
}

TEST_F(BoxTest, ABoxDisappearsOnceItsGoodsAreDelivered) {
  BoxInst* box = MakeBox(BoxType::Pirate, {{Bread, 3}});
  BoxInfo::UpdateInst(*box);
  Stock(Bread, 2);
  // A delivery is all or nothing: with 2 of the 3 loaves the box stays and waits.
  EXPECT_FALSE(box->GetRewards(PayWith::Goods));
  EXPECT_EQ(BoxInfo::GetInst(1), box);
  Stock(Bread, 3);
  EXPECT_TRUE(box->GetRewards(PayWith::Goods));
  EXPECT_EQ(tribe->GetRemainProductStorage(Bread), 0);
  EXPECT_EQ(BoxInfo::GetInst(1), nullptr);
}

TEST_F(BoxTest, TheLifeTimeOfABoxRunsOut) {
  BoxInst* box = MakeBox(BoxType::Treature, {});
  box->CreateTimeOA = Ago(90);
  // Without a life time the result is 0, however old the box is.
  EXPECT_EQ(box->RemainTime(), 0);
  box->LifeTime = 60;
  // 60 seconds of life minus 90 of age. The result is not cut off at 0, so callers have to expect
  // negative values.
  EXPECT_NEAR(box->RemainTime(), -30, 0.01);
  box->SetRemainTime(20);
  EXPECT_NEAR(box->RemainTime(), 20, 0.01);
}

TEST_F(BoxTest, OnlyABoxOfARunningEventCanAskForHelp) {
  AddTaskRow(20, TaskType::Port, TaskEventType::Carrier);
  TaskInst* port = AddTask(20, 1);
  BoxInst* box = AddBox(1, *port, BoxType::PortCarrier);
  EXPECT_FALSE(box->DoHelpMe(true, false));
  port->State = TaskState::Running;
  port->LastUpdateTimeOA = Ago(0);
  EXPECT_TRUE(box->DoHelpMe(true, false));
  // The box is already asking for help, and a second request is refused.
  EXPECT_FALSE(box->DoHelpMe(true, false));
  EXPECT_TRUE(box->CheckHelpMeBoxAvailible());
  // The check does more than answer: when the task of the box cannot be found, it also removes the
  // box.
  box->BindInstID = 999;
  EXPECT_FALSE(box->CheckHelpMeBoxAvailible());
  EXPECT_EQ(BoxInfo::GetInst(1), nullptr);
}

// An offer with the rate -1 always appears, and one with the rate 0 never. The others are picked at random, with their
// rate as weight.
TEST_F(BoxTest, OffersOfAStoreAreDrawnByTheirWeights) {
  auto& offers = DataBank().StoreDB.FindOrAdd(StoreTypeEnum::EliteMarket);
  const auto add_offer = [&](int id, int rate) {
    StoreData& offer = offers.emplace_back();
    // One number serves as offer, group and product, so the product in a box tells which offer it
    // came from.
    offer.ID = offer.StoreGroupID = id;
    offer.GroupRate = rate;
    offer.MoneyID = Money;
    StoreGroupData& goods = DataBank().StoreGroupDB.FindOrAdd(id).emplace_back();
    goods.ResourceID = id;
    goods.ResourceNum = 2;
    goods.ResourceRate = 5;
  };
  add_offer(1, 0);
  add_offer(2, 10);
  add_offer(3, -1);
  const auto products = [](const std::vector<BoxInst*>& boxes) {
    std::vector<int> ids;
    for (const BoxInst* box : boxes) ids.push_back(box->ProductIDs.at(0));
    return ids;
  };
  const auto generate = [&](StoreTypeEnum type) {
    return BoxInfo::GenerateBoxesByStoreData(7, type, BoxType::Market, BindTargetType::BuildingInstID, store->ID, 4,
                                             99);
  };
  // Offer 3 takes the first of the 4 places. The other 3 places are drawn with repetition, and
  // offer 2 is the only one with a weight above 0, so the result does not depend on chance.
  EXPECT_EQ(products(generate(StoreTypeEnum::EliteMarket)), std::vector({3, 2, 2, 2}));
  EXPECT_EQ(store->BoxInstList().size(), 4u);
  // This type of store has no offers, which gives an empty list and no error.
  EXPECT_TRUE(generate(StoreTypeEnum::PortMarket).empty());
}

}  // namespace
