/*
 * Checks how orders find their table row, how they are finished, and how they are rejected and
 * deleted. An order comes from a warrior, from a request for help or from neither, and OrderFromID
 * is read according to that type. The fixture supplies one order, a daily limit of five and a
 * listener that shows how often an order was really finished. Finishing depends on the state of
 * the order and on the tribe's count for the day.
 */
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/StoreRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/social/ShareInst.h"
#include "model/tribe/OrderInst.h"
#include "tests/model/ModelTest.h"

namespace {

class OrderTest : public ModelTest {
 protected:
  OrderTest() {
    DataBank().VIPDB.push_back({.MaxOrderCountDaily = 5});
    order = Add<OrderInst>(1, 3);
    // The third product has no count and does not appear in Products().
    order->ProductIDs = {Bread, 1, 2};
    order->ProductNums = {4, 5};
  }
  OrderInst* order;
  std::optional<ProductStacks> rewards;
  Heard<OrderInst&> finished{OrderInst::OnOrderInstFinish};
};

TEST_F(OrderTest, KeepsItsRowWhenTheWarriorEvolves) {
  AddRow(DataBank().AvatarDB, 902);
  AvatarInst* warrior = Add<AvatarInst>(5, 902);
  // The rows for orders are grouped by the row of the warrior, here 902. The id 3 is the one that
  // the order was created with.
  DataBank().OrderDB.FindOrAdd(902).emplace_back().ID = 3;
  order->Type = OrderType::Warrior;
  order->OrderFromID = warrior->ID;
  const OrderData* row = order->MyData();
  ASSERT_NE(row, nullptr);
  // There are no orders for 903. The row found by the first call has to be kept, or the order
  // would lose its data now.
  warrior->ProtoID = 903;
  EXPECT_EQ(order->MyData(), row);
}

TEST_F(OrderTest, CanBeFinishedIfItsWarriorDoesNotExist) {
  AddRow(DataBank().AvatarDB, 902);
  AvatarInst* warrior = Add<AvatarInst>(5, 902);
  OrderData& row = DataBank().OrderDB.FindOrAdd(902).emplace_back();
  row.ID = 3;
  row.HP = 12;
  order->Type = OrderType::Warrior;
  order->OrderFromID = warrior->ID;
  // This call is needed before the warrior is replaced, because it makes the order keep its row.
  // Finishing then succeeds, but nobody receives the 12 HP.
  ASSERT_EQ(order->MyData(), &row);
  order->OrderFromID = 6;  // there is no warrior with this id
  EXPECT_TRUE(order->FinishOrder(rewards));
  EXPECT_EQ(warrior->GetAttribInstValue(AttribType::HP), 0);
}

TEST_F(OrderTest, AWarriorBecomesStrongerWhenHisOrderIsFulfilled) {
  AddRow(DataBank().AvatarDB, 902);
  AvatarInst* warrior = Add<AvatarInst>(5, 902);
  OrderData& row = DataBank().OrderDB.FindOrAdd(902).emplace_back();
  row.ID = 3;
  row.HP = 12;
  // A negative value is not given to the warrior, so HP stays his only attribute.
  row.DefPhysx = -1;
  order->Type = OrderType::Warrior;
  order->OrderFromID = 5;
  order->RewardIDs = {Bread};
  order->RewardNums = {2};
  Stock(Bread, 0);
  EXPECT_EQ(order->Products(), ProductStacks({{Bread, 4}, {1, 5}}));
  EXPECT_TRUE(order->FinishOrder(rewards));
  EXPECT_EQ(rewards, ProductStacks({{Bread, 2}}));
  // The store was empty, and the order only adds its reward here: 0 + 2.
  EXPECT_EQ(tribe->GetRemainProductStorage(Bread), 2);
  EXPECT_EQ(tribe->OrderFinishCountToday, 1);
  EXPECT_EQ(warrior->GetAttribInstValue(AttribType::HP), 12);
  EXPECT_EQ(warrior->AttribInstList().size(), 1u);
  // An order can be finished once. This refusal and the one for the daily limit raise no event.
  EXPECT_FALSE(order->FinishOrder(rewards));
  tribe->OrderFinishCountToday = 5;
  EXPECT_FALSE(Add<OrderInst>(2)->FinishOrder(rewards));  // fails, because the daily limit is reached
  EXPECT_EQ(finished.Lines.size(), 1u);
}

TEST_F(OrderTest, AnOrderForHelpCanBeFinishedWithOrWithoutItsRequest) {
  ShareInst* share = Add<ShareInst>(9);
  share->ShareCount = 2;
  order->Type = OrderType::HelpMe;
  order->OrderFromID = 9;
  EXPECT_TRUE(order->FinishOrder(rewards));
  EXPECT_EQ(rewards, std::nullopt);
  // One of the two shares of the request is used up.
  EXPECT_EQ(share->ShareCount, 1);
  OrderInst* second = Add<OrderInst>(2);
  second->Type = OrderType::HelpMe;
  // No request 99 is loaded. The order can still be finished, and its request is taken off the
  // list of ignored ones, while 98 stays on it.
  second->OrderFromID = 99;
  for (const int id : {98, 99}) tribe->AddToIgnoreShares(id);
  EXPECT_TRUE(second->FinishOrder(rewards));
  EXPECT_TRUE(tribe->IgnoresShare(98));
  EXPECT_FALSE(tribe->IgnoresShare(99));
  EXPECT_EQ(finished.Lines.size(), 2u);
}

TEST_F(OrderTest, ARejectedOrderDisappearsAfterAWaitOrForDiamonds) {
  DataBank().CommonDB.emplace_back().RejectOrderDeleteTime = 3600;
  DataBank().DiamondByTimeDB.push_back({.TimeSecond = 3600, .Diamond = 36});
  EXPECT_TRUE(order->ChangeStatus(OrderState::Rejected));
  Clock::Advance(600);
  // A second rejection is refused and does not restart the wait, so 3000 of the 3600 seconds are
  // left.
  EXPECT_FALSE(order->ChangeStatus(OrderState::Rejected));
  EXPECT_NEAR(order->RemainDeleteTime(), 3000, 0.01);
  EXPECT_FALSE(order->FinishOrder(rewards));
  EXPECT_FALSE(order->DeleteOrder(true));
  // The 3000 seconds cost 30 diamonds, which leaves 1.
  tribe->Diamond = 31;
  EXPECT_TRUE(order->DeleteOrder(true));
  EXPECT_EQ(tribe->Diamond, 1);
  EXPECT_EQ(OrderInfo::GetInst(1), nullptr);
  // The test still uses the pointer after the removal. An order that is already deleted cannot be
  // deleted again.
  EXPECT_FALSE(order->DeleteOrder(false));

  OrderInst* second = Add<OrderInst>(2);
  // This order was never rejected, so it can be deleted at once, although its timer still shows
  // 100 seconds.
  second->SetRemainDeleteTime(100);
  EXPECT_NEAR(second->RemainDeleteTime(), 100, 0.01);
  EXPECT_TRUE(second->DeleteOrder(false));
}

}  // namespace
