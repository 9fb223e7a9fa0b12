/*
 * Covers what a tribe buys, throws, sells and draws, along with the change of its name. Most tests
 * enter products with a price through AddProduct, let the tribe compute or pay, and compare the
 * exact price or the stock that is left. The free bombs also depend on Clock, since both a waiting
 * time and a daily count limit them. Several calls change their arguments, so the tests read those
 * back as part of the result.
 */
#include "data/rows/AvatarRows.h"
#include "data/rows/CommonData.h"
#include "model/avatars/AvatarInst.h"
#include "model/social/ShareInst.h"
#include "tests/model/ModelTest.h"
#include "tests/model/Products.h"

namespace {

constexpr int SmallBomb = CommonManager::SmallBombProtoID;
constexpr int BigBomb = CommonManager::BigBombProtoID;
constexpr int HugeBomb = CommonManager::HugeBombProtoID;

class TribeGoods : public ModelTest {
 protected:
  static ProductData* AddProduct(int id, int money, float produce_time = 0) {
    ProductData* row = AddRow(DataBank().ProductDB, id);
    row->Money = money;
    row->ProduceTime = produce_time;
    return row;
  }
};

TEST_F(TribeGoods, ANameIsCheckedAndCanBeChangedFiveTimes) {
  AddRow(DataBank().AvatarDB, 301);
  AvatarInst* chief = Add<AvatarInst>(1, 301);
  tribe->MasterInstID = chief->ID;
  // One character is too short although it takes three bytes in UTF-8, while the two letters of
  // "ab" are accepted below.
  std::string name = "七";
  EXPECT_FALSE(tribe->ChangeName(name, true));
  name = "七个字 和更多的字";
  EXPECT_TRUE(tribe->ChangeName(name, false));
  // ChangeName writes the corrected name back: the space becomes a question mark, and of nine
  // characters eight remain.
  EXPECT_EQ(name, "七个字?和更多的");
  EXPECT_EQ(tribe->Name, name);
  EXPECT_EQ(chief->Name, name);
  EXPECT_FALSE(tribe->ChangeName(name, true));
  // The long name and these four make five changes. After that a call with false is refused, while
  // one with true still succeeds.
  for (const std::string each : {"ab", "cd", "ef", "gh"}) EXPECT_TRUE(tribe->ChangeName(name = each, false));
  EXPECT_FALSE(tribe->ChangeName(name = "ij", false));
  EXPECT_TRUE(tribe->ChangeName(name = "ij", true));
}

TEST_F(TribeGoods, AHorseCanBeBoughtOnceAndIsSharedWithFriends) {
  constexpr int Horse = 3501;
  ProductData* row = AddProduct(Horse, 0);
  row->ResourceID1 = Diamond;
  row->ResourceNum1 = 30;
  // Has to listen before the purchase, or the event would be missed. The refused purchases add no
  // line.
  Heard shared(ShareInfo::OnCreateShareInstData);
  tribe->Diamond = 40;
  EXPECT_TRUE(tribe->BuyHorse(Horse, PayWith::Goods));
  EXPECT_FALSE(tribe->BuyHorse(Horse, PayWith::Goods));
  EXPECT_FALSE(tribe->BuyHorse(Horse + 1, PayWith::Goods));
  EXPECT_TRUE(tribe->ExistsHorse(Horse));
  EXPECT_EQ(tribe->Diamond, 10);
  EXPECT_EQ(shared.Lines.size(), 1u);
}

TEST_F(TribeGoods, ABombWithoutStockIsPaidByItsPrice) {
  AddProduct(SmallBomb, 200);
  AddProduct(BigBomb, 950);
  AddProduct(HugeBomb, 1);
  const int huge = CommonManager::MyCommonData().HugeBombDiamonds;
  EXPECT_EQ(tribe->GetBombPrice(SmallBomb, false, 1), (ProductStack{Money, 200}));
  // Ten bombs at 200 would be 2000, so a group is a tenth cheaper.
  EXPECT_EQ(tribe->GetBombPrice(SmallBomb, true, 1), (ProductStack{Money, 1800}));
  // At 100 money for a diamond, 950 money are 9.5 diamonds, which become 10.
  EXPECT_EQ(tribe->GetBombPrice(BigBomb, false, 1), (ProductStack{Diamond, 10}));
  // A group of big bombs costs as much as a huge bomb, for which the Money of the row does not
  // matter.
  EXPECT_EQ(tribe->GetBombPrice(BigBomb, true, 2), (ProductStack{Diamond, 2 * huge}));
  EXPECT_EQ(tribe->GetBombPrice(HugeBomb, false, 2), (ProductStack{Diamond, 2 * huge}));
  EXPECT_FALSE(tribe->GetBombPrice(64, false, 1));
}

TEST_F(TribeGoods, SmallBombsAreFreeAfterAWaitUpToADailyLimit) {
  AddProduct(SmallBomb, 200, 600);
  StorageInst* bombs = Stock(SmallBomb, 10);
  const auto paid_for = [&](bool in_group) {
    // The difference in stock tells whether a throw was free: 0 for a free bomb, 1 for one taken
    // from the store.
    const int before = bombs->Count;
    tribe->DoBreakEgg(SmallBomb, true, in_group, 1);
    return before - bombs->Count;
  };
  // A group is paid from the stock and leaves the free bomb untouched, as the next line shows.
  EXPECT_EQ(paid_for(true), 1);
  EXPECT_EQ(paid_for(false), 0);
  EXPECT_EQ(paid_for(false), 1);  // has to be paid, because the next free bomb is not ready yet
  // One free bomb is used up already, hence the limit minus 1. Each further one needs the full
  // wait of 600 seconds.
  for (int more = CommonManager::MyCommonData().FreeSmallBombCountDaily - 1; more > 0; --more) {
    Clock::Advance(600);
    EXPECT_EQ(paid_for(false), 0);
  }
  Clock::Advance(600);
  EXPECT_EQ(paid_for(false), 1);
  EXPECT_EQ(tribe->GetRemainFreeSmallBombCountToday(), 0);
  Clock::Set(DateTime(2026, 3, 11, 0, 5));
  EXPECT_EQ(tribe->GetRemainFreeSmallBombCountToday(), CommonManager::MyCommonData().FreeSmallBombCountDaily);
  // The waiting time began at midnight, which is five minutes ago.
  EXPECT_FLOAT_EQ(tribe->RemainFreeSmallBombTime(), 300);
}

TEST_F(TribeGoods, SellingGoodsPaysAThirtiethOfTheirValue) {
  // The price of a single piece is rounded down but is at least 1, and is then multiplied by 3: 95
  // / 30 gives 3 and so 9, while 29 and 0 give 1 and so 3.
  for (const auto& [money, price] : {std::pair(29, 3), {30, 3}, {95, 9}, {0, 3}}) {
    AddProduct(Bread, money);
    EXPECT_EQ(tribe->GetProductSellPrice(Bread, 3), (ProductStack{Money, price})) << money;
  }
}

TEST_F(TribeGoods, RandomProductsAreAllDifferentAndWithinTheirPoints) {
  for (int id = 1; id <= 6; ++id) {
    ProductData* fish = AddProduct(2200 + id, 0);
    fish->Type = ProductType::Fish;
    fish->BuildingGrade = id;
    fish->Point = id;
  }
  // Fish 2202 is in the list from the start and must not be drawn again. That leaves 4 or 1 + 3 to
  // spend the four points, and both use them up. The call lowers point to what is left.
  ProductStacks products{{2202, 4}};
  int point = 4;
  tribe->GetProductsByBuildingGradeAndPoint(products, 9, ProductType::Fish, 1, 5, point);
  int spent = 0;
  std::vector<int> seen;
  for (const ProductStack& each : products) {
    EXPECT_EQ(std::ranges::count(seen, each.ProtoID), 0);
    seen.push_back(each.ProtoID);
    if (each.ProtoID != 2202) spent += each.ProtoID - 2200;
  }
  EXPECT_EQ(spent, 4 - point);
  EXPECT_EQ(point, 0);
}

}  // namespace
