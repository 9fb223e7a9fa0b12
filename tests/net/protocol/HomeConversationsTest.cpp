/*
 * Plays the actions of the home screens against a sandbox server: buildings, orders, goods, gifts,
 * purchases and avatars. A test enters with a named player state, sends requests through Net, and
 * compares the Wealth that Step returns, a map from product id to signed change, with prices and
 * rewards that mostly come from the client's own data. A negative key stands for products that
 * still lie in a building's storage. Several tests change the client's records first and then send
 * the matching request, so that both sides arrive at the same state. Old values and prices are
 * read before the step that changes them.
 */
#include <gmock/gmock.h>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "tests/net/protocol/Conversation.h"
#include "tests/net/protocol/ConversationIds.h"

namespace {

using namespace Row;
using testing::Contains;
using testing::ElementsAre;
using testing::Gt;
using testing::IsEmpty;
using testing::Key;
using testing::Lt;
using testing::Not;
using testing::Pair;

// --- buildings, goods and orders ---

TEST_F(Conversation, UpgradesBuildings) {
  Enter("grown");
  BuildingInst& lumberyard = BuildingOf(Lumberyard);
  // `lumberyard` refers to the live record, which the upgrade changes, so the old grade and the
  // price of the next one are copied first.
  const int grade = lumberyard.Grade;
  const ProductStacks price = lumberyard.NextGradeGrowthData()->NeedResources();
  Wealth change = Step(Net::SubmitBuildingUpgradeNow(lumberyard.ID));
  EXPECT_EQ(lumberyard.Grade, grade + 1);
  for (const ProductStack& each : price) EXPECT_EQ(change[each.ProtoID], -each.Count);
  EXPECT_GT(change[Exp], 0);

  BuildingInst& mine = BuildingOf(GoldMine);
  const int diamonds = mine.GetFastUpgradeDiamonds();
  EXPECT_EQ(Step(Net::SubmitBuildingInstUpgradeByDiamond(mine.ID))[Diamonds], -diamonds);

  // The mine's place must be saved before the swap. Afterwards mine.Position may hold the
  // lumberyard's old place, and the comparison would mean nothing.
  const int place = mine.Position;
  Step(Net::SubmitBuildingSwap(lumberyard.ID, mine.ID));
  EXPECT_EQ(lumberyard.Position, place);
}

TEST_F(Conversation, GathersTheProductsOfAnHour) {
  Enter("grown");
  MoveClock(3600);
  for (const auto& [kind, product] : {std::pair(Lumberyard, Woods), std::pair(GoldMine, Gold)}) {
    BuildingInst& mine = BuildingOf(kind);
    // The client first adds the products of the hour to its own record. The request then lets the
    // sandbox do the same, and only after that is there something to gather on both sides.
    ASSERT_GT(mine.TryProduceWithMine(), 0);
    Net::SubmitBuildingTryMine(mine.ID);
    WaitForReplies();  // until the reply arrives, client and sandbox may differ by one product
    EXPECT_GE(Step()[-product], mine.CurProduceCount());
    // Gathering on the client returns the amount that it moved, and the server must move the same.
    // If 5 units were stored, the change is 5 under `product` and -5 under `-product`, so the sum
    // stays equal.
    const int stored = mine.GatherStorageToTribe(product, 0);
    EXPECT_EQ(Step(Net::SubmitGatherStorage2Tribe(mine.ID, {{product, 0}})),
              (Wealth{{product, stored}, {-product, -stored}}));
  }
}

TEST_F(Conversation, ProducesOneFlatbreadAndCancelsAnother) {
  Enter("grown");
  BuildingInst& bakery = BuildingOf(Bakery);
  for (int queued = 0; queued < 2; ++queued) {
    // The client fills its own queue before it sends the request. Each flatbread takes 3 millet
    // when it is queued, not when it is finished.
    ASSERT_TRUE(bakery.InsertProductSlot(Flatbread, PayWith::Goods));
    EXPECT_EQ(Step(Net::SubmitBuildingAddProductSlot(bakery.ID, Flatbread, PayWith::Goods)), (Wealth{{Millet, -3}}));
  }
  // The ID has to be read while the second flatbread is still in the queue, because the next line
  // removes it.
  const int second = bakery.ProduceQueueList().at(1)->ID;
  ASSERT_TRUE(bakery.ReduceItemInProduceQueue(second, false));
  EXPECT_EQ(Step(Net::SubmitRemoveProductQueue(bakery.ID, second, false)), (Wealth{{Millet, 3}}));

  // The first request has no effect, because the production still takes time. The second one pays diamonds.
  EXPECT_THAT(Step(Net::SubmitBuildingFinishWork(bakery.ID, false, false)), IsEmpty());
  // The finished flatbread appears under the negative key, since it waits in the bakery until it
  // is gathered. It is the only one, because the other was cancelled.
  EXPECT_EQ(Step(Net::SubmitBuildingFinishWork(bakery.ID, true, true))[-Flatbread], 1);
  EXPECT_THAT(bakery.ProduceQueueList(), IsEmpty());
  bakery.GatherStorageToTribe(Flatbread, 0);
  EXPECT_EQ(Step(Net::SubmitGatherStorage2Tribe(bakery.ID, {{Flatbread, 0}}))[Flatbread], 1);

  // This way takes 6 millet instead of the bakery's 3, but the flatbread goes directly to the
  // tribe's goods, without a stop in a storage.
  EXPECT_EQ(Step(Net::SubmitFactorNow(BuildingOf(Store).ID, Flatbread)), (Wealth{{Flatbread, 1}, {Millet, -6}}));
  // `shown` is not cleared in this test, so the equality also means that none of the earlier steps
  // added anything to it.
  EXPECT_EQ(shown, (ProductStacks{{Flatbread, 1}}));
}

TEST_F(Conversation, FinishesQueuedProductsWhileThePlayerIsAway) {
  Enter("young");
  sandbox.Tell("game give 3101 6");  // gives the tribe 6 units of millet
  // This step absorbs the gift, so that the millet is not counted in a later change. The 6 units
  // are just enough for two flatbreads at 3 each.
  Step();
  BuildingInst& bakery = BuildingOf(Bakery);
  for (int queued = 0; queued < 2; ++queued) {
    ASSERT_TRUE(bakery.InsertProductSlot(Flatbread, PayWith::Goods));
    Step(Net::SubmitBuildingAddProductSlot(bakery.ID, Flatbread, PayWith::Goods));
  }
  MoveClock(600);
  // The same request has no effect while the production still takes time. After 600 seconds it
  // delivers both flatbreads, and as the whole map is compared, it must not cost diamonds.
  EXPECT_EQ(Step(Net::SubmitBuildingFinishWork(bakery.ID, false, false)), (Wealth{{-Flatbread, 2}}));
}

TEST_F(Conversation, FillsAndRejectsOrders) {
  Enter("grown");
  // The pointers are copied, because finishing an order adds a new one to the tribe's list. The
  // copy keeps the indexes and the old size for the checks below.
  const std::vector<OrderInst*> orders = Tribe().OrderInstList();
  ASSERT_GE(orders.size(), 3u);
  ASSERT_TRUE(Tribe().ValidStorage(orders[0]->Products()));
  Wealth change = Step(Net::SubmitFinishOrder(orders[0]->ID, PayWith::Goods, 0));
  // `change` holds one sum for each product, so this check and the next one rely on an order that
  // does not reward a product that it also asks for.
  for (const ProductStack& each : orders[0]->Products()) EXPECT_EQ(change[each.ProtoID], -each.Count);
  const ProductStacks rewards = *orders[0]->Rewards();
  for (const ProductStack& each : rewards) EXPECT_EQ(change[each.ProtoID], each.Count);
  EXPECT_EQ(Tribe().OrderInstList().size(), orders.size() + 1);  // a new order; the delivered one is still in the list

  // The tribe's goods do not cover this order, so a payment with goods alone changes nothing. With
  // GoodsAndDiamonds, the same order is finished at a cost in diamonds.
  EXPECT_THAT(Step(Net::SubmitFinishOrder(orders[1]->ID, PayWith::Goods, 0)), IsEmpty());
  EXPECT_LT(Step(Net::SubmitFinishOrder(orders[1]->ID, PayWith::GoodsAndDiamonds, 0))[Diamonds], 0);
  EXPECT_EQ(orders[1]->MyStatus(), OrderState::Finished);

  // The order is rejected before it is deleted, and each change is made on the client first.
  // Diamonds must be the only thing that the removal costs.
  orders[2]->ChangeStatus(OrderState::Rejected);
  Step(Net::SubmitChangeOrderByID(orders[2]->ID, OrderState::Rejected));
  ASSERT_TRUE(orders[2]->DeleteOrder(true));
  EXPECT_THAT(Step(Net::SubmitRemoveOrderByID(orders[2]->ID, true)), ElementsAre(Pair(Diamonds, Lt(0))));
}

TEST_F(Conversation, TradesAndMakesGoods) {
  Enter("grown");
  const int proceeds = Tribe().GetProductSellPrice(Flatbread, 5).Count;
  EXPECT_EQ(Step(Net::SubmitSellProduct(Flatbread, 5, false)), (Wealth{{Flatbread, -5}, {Gold, proceeds}}));
  const int price = CommonManager::ConvertResourcesToDiamond(RiceBall, 4);
  // The last argument turns the direction round: with false the tribe sells for gold, with true it
  // buys for diamonds.
  EXPECT_EQ(Step(Net::SubmitSellProduct(RiceBall, 4, true)), (Wealth{{RiceBall, 4}, {Diamonds, -price}}));
  ASSERT_TRUE(Tribe().MakeNewProduct(Bracer));
  EXPECT_EQ(Step(Net::SubmitMakeNewItem(Bracer)), (Wealth{{Bracer, 1}, {Handle, -1}, {PirateBadge, -1}}));

  BuildingInst& market = BuildingOf(EliteMarket);
  // Only the ID of the old offer is kept, because the refresh replaces the boxes. The new offer is
  // therefore looked up again after the request.
  const int old_offer = market.BoxInstList().at(0)->ID;
  ASSERT_TRUE(market.TryRefreshMaketBoxes(true, false));
  Step(Net::SubmitRefreshMarket(market.ID, true, false));
  BoxInst& offer = *market.BoxInstList().at(0);
  EXPECT_NE(offer.ID, old_offer);
  const ProductStack goods = offer.Products().at(0);
  ASSERT_TRUE(offer.GetRewards(PayWith::GoodsAndDiamonds));
  EXPECT_EQ(Step(Net::SubmitGetBoxInstRewards(offer.ID, PayWith::Goods)),
            (Wealth{{goods.ProtoID, goods.Count}, {EliteCoins, -offer.Prices()->at(0).Count}}));
}

// --- the store and the rewards of the day ---

// Sends each request in `gifts` twice. Only the first one may bring the gift.
TEST_F(Conversation, GetsEachGiftOnlyOnce) {
  Enter("grown");
  const ProductStacks check_in = Tribe().DoCheckIn();
  // The table holds functions, because a request is sent when its function is called, and each
  // must be sent twice. The expected amounts are computed here, before any of the requests can
  // change the tribe's records.
  const std::pair<std::function<PendingRequest()>, Wealth> gifts[] = {
      {Net::SubmitDoCheckIn, {{check_in.at(0).ProtoID, check_in.at(0).Count}}},
      {[] { return Net::SubmitTribeUseGiftCard(Tribe().ID, "GIFT0001"); },
       {{Diamonds, 100}, {Gold, 500}, {Woods, 500}, {SmallHammer, 3}}},
      {Net::SubmitGetMonthlyCardDiamonds, {{Diamonds, CommonManager::MyCommonData().MonthlyCardDiamonds}}},
      {Net::SubmitGetVipDailyRewards, {{Tickets, Tribe().GetVipDailyRewards(Tribe().VIP)->at(0).Count}}},
      {Net::SubmitGetReturnRewards, {{Diamonds, Tribe().ReturnDiamonds}}},
  };
  for (const auto& [ask, gift] : gifts) {
    // Clearing the list limits the next count to this gift: GIFT0001, for example, brings four
    // products and must show four entries.
    shown.clear();
    EXPECT_EQ(Step(ask()), gift);
    EXPECT_EQ(shown.size(), gift.size());
    EXPECT_THAT(Step(ask()), IsEmpty());
  }
  EXPECT_EQ(Step(Net::SubmitTribeUseGiftCard(Tribe().ID, "GIFT0003"))[Power], 100);
  Step(Net::SubmitTribeUseGiftCard(Tribe().ID, "NOADS030"));
  // The wrong code comes last, so the check below also fails if such a code resets the date that
  // the code before it has set.
  Step(Net::SubmitTribeUseGiftCard(Tribe().ID, "WRONG123"));
  EXPECT_GT(AccountInfo::ADVipDate, CommonManager::CurDateTime().AddDays(29));

  const ProductStack popularity = Tribe().GetPopGradeRewards(2).at(0);
  EXPECT_EQ(Step(Net::SubmitGetPopGradeRewards(Tribe().ID, 2))[popularity.ProtoID], popularity.Count);
}

TEST_F(Conversation, BuysGoodsAndPower) {
  Enter("grown");
  EXPECT_EQ(Step(Net::SubmitBuyGoodsCode(Tribe().ID, "gold500")), (Wealth{{Diamonds, -50}, {Gold, 500}}));
  EXPECT_THAT(Step(Net::SubmitBuyGoodsCode(Tribe().ID, "d60")), IsEmpty());  // this offer costs real money
  // The payment happens at the sandbox and not through a client request, so a Step without a
  // request collects the diamonds.
  sandbox.Tell("game pay d60,6,1," + std::to_string(Tribe().ID) + ",123");
  EXPECT_EQ(Step(), (Wealth{{Diamonds, 60}}));

  const int power = CommonManager::MyCommonData().BuyPowerNums;
  const int price = Tribe().GetBuyPowerProduct().Count;
  EXPECT_EQ(Step(Net::SubmitBuyPowerByDiamonds()), (Wealth{{Diamonds, -price}, {Power, power}}));
  EXPECT_EQ(Step(Net::SubmitBuyPowerByAD()), (Wealth{{Power, power}}));
  // Each kind brings exactly one product. Its id must be positive, because a negative one would
  // mean a building's storage.
  for (int kind = 0; kind <= 3; ++kind)
    EXPECT_THAT(Step(Net::SubmitGetADReward(kind)), ElementsAre(Pair(Gt(0), Gt(0))));
  // The counters go down from their maximum: the one advertisement for power uses the first
  // counter, and the four rewards from the loop use the second.
  EXPECT_EQ(AccountInfo::SeeADCount, AccountInfo::SeeADMax - 1);
  EXPECT_EQ(AccountInfo::SeeADCount2, AccountInfo::SeeADMax2 - 4);

  Step(Net::SubmitTribeNameChange(Tribe().ID, "海风部落"));
  EXPECT_EQ(Tribe().Name, "海风部落");
  EXPECT_EQ(AvatarOf(Chief).Name, "海风部落");
}

TEST_F(Conversation, GetsPowerForANewGradeOnce) {
  Enter("rising");
  sandbox.Tell("game take 50 100");  // takes away up to 100 points of power
  // The loss of power is absorbed here, so that the change after the upgrade contains only the
  // gain.
  Step();
  Wealth change = Step(Net::SubmitBuildingUpgradeNow(BuildingOf(Lumberyard).ID));
  EXPECT_EQ(change[Grade], 1);
  EXPECT_EQ(change[Power], CommonManager::MyCommonData().UpgradePower);
  const std::vector<AvatarInst*> heroes = Tribe().RecruitedAvatars(AvatarType::Hero);
  // With more than one hero, the loop also covers others than the chief, and it cannot pass on an
  // empty list.
  EXPECT_GT(heroes.size(), 1u);
  for (const AvatarInst* hero : heroes) EXPECT_EQ(hero->Grade, Tribe().Grade) << hero->Name;
}

// --- avatars ---

TEST_F(Conversation, ANewChiefJoinsTheFormation) {
  Enter("prepare");
  ASSERT_FALSE(Tribe().MasterAvatarInst());
  Net::SubmitCreateRole(Chief, Tribe().ID, 1, "阿浪");
  WaitForReplies();
  ASSERT_TRUE(Tribe().MasterAvatarInst());
  EXPECT_EQ(Tribe().MasterAvatarInst()->Name, "阿浪");
  const auto seat = Tribe().GetRelateObjByProtoID<PositionInst>(PositionInfo::GetPositionProtoID(true, 0, 0));
  // The pointers are compared, so the seat must lead to the tribe's own record of the chief and
  // not to an equal copy.
  EXPECT_EQ(seat->MyAvatarInst(), Tribe().MasterAvatarInst());
}

// Before some requests, the panels of the game change the client's records, for example with UseExpWater. This test has
// no panels, so it makes these changes itself.
TEST_F(Conversation, RecruitsAndImprovesAWarrior) {
  Enter("grown");
  const ProductData& price = *DataBank().GetProductData(DragonGuard);
  EXPECT_EQ(Step(Net::SubmitRecruitAvatarInst(DragonGuard, PayWith::Goods)),
            (Wealth{{price.ResourceID1, -price.ResourceNum1}}));
  AvatarInst& guard = AvatarOf(DragonGuard);

  Wealth change = Step(Net::SubmitAvatarStartUp(guard.ID, PayWith::Goods));
  EXPECT_LT(change[Souls], 0);
  EXPECT_EQ(guard.Grade, 2);
  // The experience for one grade serves as a measure for the larger step that follows.
  const int for_a_grade = change[Exp];
  const int used = guard.UseExpWater(Souls, 20);
  EXPECT_GT(guard.Grade, 3);
  change = Step(Net::SubmitAvatarUseExpWater(guard.ID, {{Souls, 20}}));
  EXPECT_EQ(change[Souls], -used);
  // The guard had grade 2 before, so Grade - 2 is the number of grades gained. If it reaches grade
  // 5, the tribe must get at least three times the experience of the first one.
  EXPECT_GE(change[Exp], (guard.Grade - 2) * for_a_grade);

  ASSERT_EQ(guard.UseProductInSlot(AvatarInst::AllSlots, 0), 3);
  EXPECT_EQ(Step(Net::SubmitUseWarriorItem(guard.ID, AvatarInst::AllSlots, false, 0))[Bracer], -1);
  // Grade, Level, Stars and Age are separate values: the evolution raises Level, and the next
  // request raises Stars, paid with the product that also paid for the recruiting.
  EXPECT_THAT(Step(Net::SubmitAvatarInstStartEvolution(guard.ID, PayWith::Goods)), ElementsAre(Pair(Gold, Lt(0))));
  EXPECT_EQ(guard.Level, 1);
  EXPECT_LT(Step(Net::SubmitAvatarInstPlusStar(guard.ID))[price.ResourceID1], 0);
  EXPECT_EQ(guard.Stars, 1);

  Step(Net::SubmitEquipUp2(guard.ID, 2));
  EXPECT_EQ(Step(Net::SubmitEquipUp2(guard.ID, 2)), (Wealth{{EliteCoins, -100}}));
  EXPECT_EQ(guard.PieceInSlot(2)->Grade, 2);

  const int worth = guard.TotalBattlePoint();
  EXPECT_EQ(Step(Net::SubmitFeedAvatarByProduct(guard.ID, 1)), (Wealth{{RefiningStone, -1}}));
  EXPECT_EQ(Step(Net::SubmitFeedAvatarByProduct(DragonGuard, 10)), (Wealth{{RefiningStone, -10}}));
  EXPECT_GT(guard.TotalBattlePoint(), worth);
  // The counter adds up the amounts of both requests, 1 + 10, and not the number of requests.
  EXPECT_EQ(Tribe().OrderFinishCountToday2, 11);

  ASSERT_TRUE(Tribe().AddAvatarToPosition(guard, 1, 3));
  Step(Net::SubmitAvatarInstChangePosition(1, guard.ID, 3));
  EXPECT_EQ(Tribe().GetRelateObjByProtoID<PositionInst>(PositionInfo::GetPositionProtoID(false, 1, 3))->MyAvatarInst(),
            &guard);

  // The bear already had nine stars, so it begins its next life (Age) with one star.
  Step(Net::SubmitAvatarInstPlusStar(AvatarOf(Bear).ID));
  EXPECT_EQ(std::pair(AvatarOf(Bear).Stars, AvatarOf(Bear).Age), std::pair(1, 1));
}

// Before most requests, the test changes the client's records itself, as the game does.
TEST_F(Conversation, ImprovesTheChief) {
  Enter("grown");
  AvatarInst& chief = AvatarOf(Chief);
  const int skill = chief.CurSkillIDs.at(0);
  ASSERT_TRUE(chief.UpgradeSkill(skill, PayWith::Goods));
  EXPECT_THAT(Step(Net::SubmitUpAvatarInstUpgradeSkill(chief.ID, skill, PayWith::Goods)),
              ElementsAre(Pair(Obsidian, Lt(0))));
  const int unused = chief.MySkillIDs.back();
  ASSERT_FALSE(chief.CheckSkillInUse(unused));
  // No change is made on the client beforehand, so the new skill can only come into use through
  // this request.
  Step(Net::SubmitAvatarChangeSkill(chief.ID, 0, unused));
  EXPECT_TRUE(chief.CheckSkillInUse(unused));

  EquipInst& axe = *chief.EquipInstList().front();
  ASSERT_TRUE(axe.Upgrade(PayWith::Goods, true));
  EXPECT_THAT(Step(Net::SubmitEquipUp(axe.ID, PayWith::Goods, true)), Not(IsEmpty()));
  EquipInst& crown = *chief.EquipInstList().back();
  ASSERT_TRUE(crown.Evolution(PayWith::Goods));
  EXPECT_THAT(Step(Net::SubmitEquipEvolution(crown.ID, PayWith::Goods)), Contains(Key(Obsidian)));

  ASSERT_TRUE(Tribe().BuyHorse(Stag, PayWith::Goods));
  // Stars is a product here, the currency for the stag, and not the star count of an avatar. The
  // stag is bought before the chief changes to it.
  EXPECT_EQ(Step(Net::SubmitBuyHorseByTH(Tribe().ID, Stag, PayWith::Goods)), (Wealth{{Stars, -150}}));
  ASSERT_TRUE(chief.ChangeHorse(Stag));
  Step(Net::SubmitSetCurHorse(chief.ID, Stag));

  AvatarInst& boss = AvatarOf(CrocodileKing);
  ASSERT_TRUE(boss.AddPower(PayWith::Goods));
  EXPECT_THAT(Step(Net::SubmitAddAvatarInstPower(boss.ID, PayWith::Goods)), ElementsAre(Pair(Diamonds, Lt(0))));
}

}  // namespace
