/*
 * Opens product chips from two layouts, drives them with frames, presses and clicks, and reads the
 * labels they show. Each chip is filled with Create before it is used, after the fixture's
 * constructor has loaded the tables.
 */
#include "app/widgets/UIPriceItem.h"
#include "model/base/CommonManager.h"
#include "tests/support/OnScene.h"

namespace {

class PriceChip : public OnScene {
 protected:
  PriceChip() { Common::LoadTablesIfNeeded(); }
  static constexpr int Wood = CommonManager::WoodsProductID;
};

TEST_F(PriceChip, CountsARewardUp) {
  UIPriceItem& chip = Open<UIPriceItem>("UI/UIProductChip");
  chip.Create({Wood, 7}, {.ShowPlus = true});
  chip.StartAutoFloat(0.2f);
  // One reading before the loop and five in it are joined without separators: 0, +2, +4, +6, +7,
  // +7. Four frames make 0.204 s, just past the 0.2 s of the count.
  std::string seen = Read("UILabelNums");
  for (int tick = 0; tick < 5; ++tick) {
    Frame(0.051f);
    seen += Read("UILabelNums");
  }
  EXPECT_EQ(seen, "0+2+4+6+7+7");
  chip.StartAutoFloat(0);
  EXPECT_EQ(Read("UILabelNums"), "+7");
}

TEST_F(PriceChip, DescribesItsProductWhileItIsPressed) {
  UIPriceItem& chip = Open<UIPriceItem>("UI/UIProductChip");
  chip.Create({Wood, 7});
  Press("UIProductChip");
  EXPECT_EQ(Read("UIProductPop/UILabelTitle"), "(hidden)");
  Run(0.5f);
  EXPECT_EQ(Read("UIProductPop/UILabelTitle"), chip.MyData()->Name);
  Release("UIProductChip");
  EXPECT_EQ(Read("UIProductPop/UILabelTitle"), "(hidden)");
}

TEST_F(PriceChip, ATapShowsWhereTheProductComesFromButALongPressDoesNot) {
  UIPriceItem& chip = Open<UIPriceItem>("UI/Goods/Wanted");
  chip.Create({Wood, 7});
  Press("Wanted");
  Run(0.5f);
  EXPECT_TRUE(IsShown("UIProductPop"));
  Release("Wanted");
  // The release that ends a long press must not count as a tap.
  EXPECT_FALSE(IsShown("UIProductPop") || IsShown("UIProductInfo"));
  Click("Wanted");
  EXPECT_TRUE(IsShown("UIProductInfo"));
}

}  // namespace
