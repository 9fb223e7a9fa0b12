/*
 * Plays through the boards of the village as a player would: orders, market, eggs, reward
 * messages, boss pedestal and daily check-in. A test enters a village state, opens a board by a
 * tap or through `UIManager`, clicks, and then compares the tribe's record and the widgets with
 * the values from before. The client changes some things at once and others only after an answer,
 * so `AwaitReplies` separates the two. Commands to `sandbox` give goods, or hold back and refuse
 * answers, so that the moments in between can be checked.
 */
#include "app/openers/BuildingOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/missions/MissionInst.h"
#include "model/tribe/OrderInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "tests/world/InVillage.h"
#include "ui/common/Newcomers.h"
#include "ui/common/UIPromotionBtn.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/home/boards/UIBossList.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/home/rewards/UIRewardBox.h"
#include "world/OrderManager.h"

namespace {

class Boards : public InVillage {
 protected:
  static int Stock(int product) { return Tribe().GetRemainProductStorage(product); }

  // The half second lets the board finish opening before a test clicks on it.
  void OpenBoardOf(int building) {
    Tap(building);
    Run(0.5f);
  }
  // Waits until all rewards are shown. Closes the screens that present new warriors.
  void AwaitEggsOpened() {
    // The condition also acts: each time it is checked, it removes a recruit screen, because the
    // next rewards do not appear while one is open. The finish button is the sign that all rewards
    // are there.
    Await([] {
      if (SceneObject* recruit = Hand::Find("UIAvatarRecruit")) recruit->Destroy();
      return IsShown("UIGetReward/UIBtnFinish");
    });
  }
  // The places are relative to `ItemRoot` and in the order of its children, so an index stands for
  // the same reward in the list.
  static std::vector<Vec2> PlacesOfRewards() {
    std::vector<Vec2> places;
    for (const SceneObject* item : Hand::Find("UIGetReward/ItemRoot")->Children()) {
      places.push_back({item->Position.x, item->Position.y});
    }
    return places;
  }
};

// The first order can be delivered, the second lacks some products.
TEST_F(Boards, AnOrderCanBeDeliveredForItsRewards) {
  Enter("grown");
  OrderManager::Instance->CurOrderList().at(1)->OrderFromName = "一二三四五六七八九十百千";
  const RecordPtr<OrderInst> order = OrderManager::Instance->CurOrderList().at(0);
  const ProductStack asked = order->Products().at(0);
  const int stock = Stock(asked.ProtoID), money = Tribe().Money();
  OpenBoardOf(OrderBoard);
  EXPECT_TRUE(IsShown("Order_0/UISpriteAchieved"));
  EXPECT_FALSE(IsShown("Order_1/UISpriteAchieved"));
  Snap("Orders");
  Click("Order_1");
  // `Hand::Click` returns the reason why a click is impossible, or an empty text if it worked.
  EXPECT_EQ(Hand::Click("OrderInfoRoot/UIBtnFinish"), "UIBtnFinish is disabled");
  Run(0.5f);
  Snap("OrderShort");

  Click("Order_0");
  Click("OrderInfoRoot/UIBtnFinish");
  AwaitShown("UIPopGetReward");
  // Each product that is handed over is announced as its name, a minus sign and the amount, such
  // as "name-3".
  Await([&] { return Said(FormatText("{0}-{1}", asked.MyData()->Name, asked.Count)) > 0; });
  AwaitReplies();
  EXPECT_EQ(Stock(asked.ProtoID), stock - asked.Count);
  EXPECT_GT(Tribe().Money(), money);
  EXPECT_TRUE(Read("UILabelTodayCount").starts_with("1/"));
  EXPECT_FALSE(IsShown("OrderInfoRoot"));
  Run(0.4f);
  Snap("OrderDelivered");
}

TEST_F(Boards, AnOrderIsMarkedAsReadyWhenTheGoodsArrive) {
  Enter("grown");
  const ProductStacks asked = OrderManager::Instance->CurOrderList().at(1)->Products();
  OpenBoardOf(OrderBoard);
  // Gives the tribe one unit of each product, which is not enough, and then as many as the order needs.
  for (const bool is_enough : {false, true}) {
    // The unit from the first round stays in stock, so after the second round the tribe has at
    // least one more of each product than the order needs.
    for (const ProductStack& each : asked) {
      sandbox.Tell(FormatText("game give {0} {1}", each.ProtoID, is_enough ? each.Count : 1));
    }
    AwaitReplies();
    EXPECT_EQ(IsShown("Order_1/UISpriteAchieved"), is_enough);
  }
}

TEST_F(Boards, TheBadgeOfOrdersIsHiddenAfterTheLastDeliveryOfTheDay) {
  Enter("grown");
  EXPECT_TRUE(IsShown("BtnOrder/UISpriteBG"));
  // Adds all deliveries that are left today, so none remains. Setting the field does not refresh
  // the badge; the arrival of the flatbread below makes it count again.
  Tribe().OrderFinishCountToday += Tribe().GetRemainOrderCount();
  sandbox.Tell("game give 3001 1");  // gives the tribe 1 loaf of flatbread
  AwaitReplies();
  Frame();
  EXPECT_FALSE(IsShown("BtnOrder/UISpriteBG"));
}

TEST_F(Boards, TwoOrdersCanBeDeliveredWithoutWaitingForTheServer) {
  Enter("grown");
  const auto& open_orders = OrderManager::Instance->CurOrderList();
  // `open_orders` refers to the live list, which changes with each delivery, so the two orders are
  // copied out first.
  const std::vector<RecordPtr<OrderInst>> both(open_orders.begin(), open_orders.begin() + 2);
  for (const RecordPtr<OrderInst>& order : both) OrderManager::Instance->FinishOrder(*order, PayWith::GoodsAndDiamonds);
  AwaitReplies();
  // Runs through the live list as it is after both answers. No order may be left waiting in some
  // other state.
  for (const RecordPtr<OrderInst>& listed : open_orders) EXPECT_EQ(listed->MyStatus(), OrderState::None);
}

// The place of a rejected order stays empty for some time. Diamonds end that time.
TEST_F(Boards, ARejectedOrderHasAWaitingTimeThatDiamondsCanEnd) {
  Enter("grown");
  OpenBoardOf(OrderBoard);
  Click("Order_1");
  Click("UIBtnReject");
  Run(0.5f);
  Snap("OrderReject");
  // Going back closes only the question. The order is still there, so it can be rejected again
  // below.
  Back();
  Run(0.5f);
  EXPECT_FALSE(IsShown("ConfirmRejectOrder"));
  Click("UIBtnReject");
  Click("ConfirmRejectOrder/UIBtnConfirm");
  // The order vanishes as soon as the player confirms. Its place comes back with a countdown and a
  // button that ends the wait.
  EXPECT_FALSE(IsShown("Order_1"));
  AwaitShown("Order_1/UIBtnRemove");
  const std::string time = Read("Order_1/UILabelTime");
  // Waits for the text to change, which proves that the countdown is running.
  Await([&] { return Read("Order_1/UILabelTime") != time; });
  Snap("OrderRejected");

  const int price = std::stoi(Read("Order_1/UILabelDiamonds"));
  // One diamond less than the price must be refused, and exactly the price must be enough.
  Tribe().Diamond = price - 1;
  Click("UIBtnRemove");
  EXPECT_EQ(Said("钻石不够!"), 1);
  Tribe().Diamond = price;
  EXPECT_EQ(Hand::Click("UIBtnRemove"), "");
  EXPECT_EQ(Tribe().Diamond, 0);  // the client subtracts the price at once; later the server sends the true number
  Frame();
  EXPECT_FALSE(IsShown("UIBtnRemove"));
}

// The player looks at an offer and declines, then buys it, and at last has too few coins for the next one.
TEST_F(Boards, AMarketOfferIsBoughtAfterTheQuestionIsAnswered) {
  constexpr int EliteCoins = 53;
  Enter("grown");
  OpenBoardOf(Market);
  const int coins = Stock(EliteCoins), price = std::stoi(Read("Box_0/UIPriceItemPrice"));
  Click("Box_0");
  Run(0.5f);
  Snap("MarketQuestion");
  for (const char* chip : {"PriceRoot/AskedPrice", "RewardRoot/AskedPrice"}) {
    // The description of a product is open only while the chip is held, so each chip has to be
    // released before the next one is pressed.
    Press(chip);
    Run(0.5f);
    EXPECT_TRUE(IsShown("UIProductPop")) << chip;
    Release(chip);
  }
  Click("UIBtnNo");
  EXPECT_EQ(Stock(EliteCoins), coins);

  // The player buys an offer, and taps on the next one before the server has answered. The message about the bought
  // goods must not cover the question whether to buy the next offer.
  sandbox.Tell("game stall");
  Click("Box_0");
  Click("UIBtnYes");
  // The purchase of the first box is still unanswered here, so the question about the second box
  // is already open when the goods arrive.
  Click("Box_1");
  sandbox.Tell("game go-on");
  AwaitReplies();
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIPopGetReward"));
  // Closing the question lets the waiting message appear. Opening the next question, two lines
  // below, takes it away again.
  Click("UIBtnNo");
  AwaitShown("UIPopGetReward");
  Click("Box_1");
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIPopGetReward"));
  Click("UIBtnNo");

  // Only the first box was paid for. The questions about the second box were all answered with no.
  EXPECT_EQ(Read("UIPriceItemList0"), std::to_string(coins - price));
  EXPECT_TRUE(IsShown("Box_0/UISpriteFinished"));
  Snap("Market");

  sandbox.Tell("game take 53 " + std::to_string(coins - price));  // takes all elite coins
  AwaitReplies();
  Click("Box_1");
  ClickSoon("UIBtnYes");
  Frame();
  EXPECT_EQ(Said("勇闯币不够了"), 1);
  EXPECT_FALSE(IsShown("Box_1/UISpriteFinished"));
  EXPECT_GT(Standing(Market).TitleItem()->Get<UIPromotionBtn>()->Nums(), 0) << "the player may renew the offers";
}

TEST_F(Boards, MarketOffersCanBeRenewedForFreeThenForDiamondsAndLaterForFreeAgain) {
  Enter("grown");
  OpenBoardOf(Market);
  const int diamonds = Tribe().Diamond;
  // This reference becomes empty when the box is destroyed. The check after the loop uses that to
  // prove that renewing replaced the boxes.
  const Ref<SceneObject> first_box = Hand::Find("Box_0");
  const auto& title = *Standing(Market).TitleItem()->Get<UIPromotionBtn>();
  for (int left = std::stoi(Read("UILabelRemainFreeCount")); left > 0; --left) {
    // The badge above the market counts the free renewals that are left, so it has to fall
    // together with the label.
    EXPECT_EQ(title.Nums(), left);
    Click("UIBtnRefresh");
    if (left == 1) {
      // After the last free renewal is clicked, its answer is still on the way. The button for
      // diamonds must not work yet, or a quick second tap would cost diamonds.
      EXPECT_EQ(Hand::Click("UIBtnRefreshDiamond"), "UIBtnRefreshDiamond is disabled");
    }
    AwaitReplies();
  }
  Run(1);
  EXPECT_FALSE(first_box);
  EXPECT_FALSE(IsShown("UIBtnRefresh"));
  EXPECT_EQ(Tribe().Diamond, diamonds);
  Snap("MarketForDiamonds");

  Click("UIBtnRefreshDiamond");
  AwaitReplies();
  EXPECT_LT(Tribe().Diamond, diamonds);
  Run(1);
  // Emptied only on the client, which must then refuse the renewal by itself.
  Tribe().Diamond = 0;
  Click("UIBtnRefreshDiamond");
  EXPECT_EQ(Said("钻石不够!"), 1);

  LetPass(3600);
  AwaitShown("UIBtnRefresh");
}

TEST_F(Boards, AFreeBombIsUsedBeforeOneFromTheStockAndIsAvailableAgainLater) {
  constexpr int SmallBomb = 61;
  Enter("grown");
  const int bombs = Stock(SmallBomb), money = Tribe().Money();
  OpenBoardOf(GodHall);
  EXPECT_EQ(Read("UILabelFreeSmallTips"), "今日免费 5/5");
  Snap("Eggs");
  Click("UIBtnSmall");
  AwaitEggsOpened();
  // The first egg used a free bomb, so the stock is unchanged.
  EXPECT_EQ(Stock(SmallBomb), bombs);
  Snap("OneEgg");

  Click("UIGetReward/UIBtnFinish");
  // The free bomb now has a waiting time. An egg broken during that time takes a bomb from the
  // stock, and no money.
  AwaitShown("UILabelFreeTimeSmall");
  Run(0.5f);
  Snap("EggsWaiting");
  Click("UIBtnSmall");
  AwaitEggsOpened();
  AwaitReplies();
  EXPECT_EQ(Stock(SmallBomb), bombs - 1);
  EXPECT_EQ(Tribe().Money(), money);

  Click("UIGetReward/UIBtnFinish");
  AwaitShown("UILabelFreeTimeSmall");
  LetPass(600);
  // 4 of 5 are left, although two eggs were broken: the one from the stock did not count as free.
  AwaitText("UILabelFreeSmallTips", "今日免费 4/5");
}

TEST_F(Boards, TheAgainButtonBreaksMoreEggsWithoutOpeningTheBombPanel) {
  constexpr int HugeBomb = 63;
  Enter("grown");
  const int bombs = Stock(HugeBomb);
  OpenBoardOf(GodHall);
  Click("UIBtnBigGroup");
  AwaitEggsOpened();
  EXPECT_EQ(PlacesOfRewards().size(), 10u);
  Snap("TenEggs");
  Click("UIBtnAgain");
  Frame();
  // Checked right after one frame, because the bomb panel must not flash up between the two groups
  // either.
  EXPECT_FALSE(IsShown("UIBombBoard"));
  AwaitEggsOpened();
  AwaitReplies();
  // Each group of ten eggs took one bomb.
  EXPECT_EQ(Stock(HugeBomb), bombs - 2);
}

TEST_F(Boards, OnlyTenRewardsAreShownForAThousandEggs) {
  Enter("grown");
  sandbox.Tell("game give 63 100");
  AwaitReplies();
  OpenBoardOf(GodHall);
  Click("UIBtnBigBombEx1000");
  AwaitEggsOpened();
  EXPECT_EQ(PlacesOfRewards().size(), 10u);
}

TEST_F(Boards, ASmallBombFromTheStockCannotBreakAGroupOfEggs) {
  constexpr int SmallHammer = 61;
  Enter("grown");
  const int hammers = Stock(SmallHammer), money = Tribe().Money();
  // With no bomb in stock, the unchanged number at the end would prove nothing.
  ASSERT_GT(hammers, 0);
  OpenBoardOf(GodHall);
  Click("UIBtnSmallGroup");
  AwaitEggsOpened();
  // The price is taken from what the first group cost. The group started by the other button must
  // cost the same again, in money and not in bombs.
  const int price = money - Tribe().Money();
  Click("UIBtnAgain");
  AwaitEggsOpened();
  AwaitReplies();
  EXPECT_EQ(Tribe().Money(), money - 2 * price);
  EXPECT_EQ(Stock(SmallHammer), hammers);
}

TEST_F(Boards, TheDisplayReturnsWhenTheServerRefusesToBreakAnEgg) {
  Enter("grown");
  OpenBoardOf(GodHall);
  // The refusal is held back as well, so the test can look at the display while the answer is
  // still missing. It is hidden for the breaking egg, and only the refusal brings it back.
  sandbox.Tell("game refusing");
  sandbox.Tell("game stall");
  Click("UIBtnBig");
  EXPECT_FALSE(IsShown("UIMask") || UITribeInfo::Instance->IsVisible());
  sandbox.Tell("game go-on");
  Await([] { return UITribeInfo::Instance->IsVisible(); });
  EXPECT_FALSE(IsShown("UIGetReward"));
  Logged();
}

TEST_F(Boards, RewardsAreShownInLinesOfFiveAndUnknownOnesAreSkipped) {
  Enter("young");
  const auto places = [this](const ProductStacks& rewards) {
    UIManager::ShowUIGetRewardEgg(rewards, 0, false);
    AwaitEggsOpened();
    Run(0.5f);
    return PlacesOfRewards();
  };
  // A single reward stands in the middle.
  EXPECT_EQ(places({{4, 1}}), (std::vector<Vec2>{{0, -50}}));
  // Several rewards start at the left of a line with five places, 156 apart, from -312 to 312. The
  // unknown product leaves no gap, so the third reward moves up to the second place.
  EXPECT_EQ(places({{4, 1}, {987654, 1}, {5, 1}}), (std::vector<Vec2>{{-312, -50}, {-156, -50}}));
  // The seventh reward is the second one in the second line: -312 + 156 = -156 across, and 122
  // below the first line, at -172.
  EXPECT_EQ(places(ProductStacks(7, {4, 1})).at(6), (Vec2{-156, -172}));
  Click("UIGetReward/UIBtnFinish");
  Frame();
  EXPECT_FALSE(IsShown("UIBombBoard"));
}

TEST_F(Boards, AWarriorFromAnEggIsPresentedBeforeTheNextReward) {
  Enter("grown");
  UIManager::ShowUIGetRewardEgg({{4, 1}, {100500, 1}, {5, 1}}, 63, true);
  AwaitShown("UIAvatarRecruit");
  Run(1);
  // Only the reward before the warrior is laid out. The list stops while his screen is open.
  EXPECT_EQ(PlacesOfRewards().size(), 1u);
  Snap("EggWarrior");
  AwaitEggsOpened();
  EXPECT_EQ(PlacesOfRewards().size(), 3u);
  EXPECT_EQ(Read("UIPriceItemSure"), "50") << "five souls from each of the ten eggs";

  constexpr int Newcomer = 100401;
  sandbox.Tell(FormatText("game give {0} 1", Newcomer));
  // In the game, the egg first has to break, so the panel opens a moment after the warrior has joined the tribe. Here,
  // the test has to wait for this moment to pass.
  Await([] {
    // Covers two waits. The warrior is null until the server's gift has arrived, and then the
    // clock has to move past the moment when he joined.
    const AvatarInst* newcomer = Tribe().FindAvatarInstByProtoID(Newcomer);
    return newcomer && newcomer->CreateTime() < CommonManager::CurDateTime();
  });
  for (const bool was_there : {false, true}) {
    UIManager::ShowUIGetRewardEgg({{Newcomer, 1}}, 63, true);
    AwaitShown("UIAvatarRecruit");
    EXPECT_EQ(IsShown("UILabelRecruitTips"), was_there) << "the second time, the tribe has him already";
    AwaitEggsOpened();
  }
}

TEST_F(Boards, AWarriorScreenThatFollowsATapOfThePlayerAcceptsTapsAtOnce) {
  Enter("grown");
  // Presents a warrior and tells whether his screen ignores taps for a moment. The result depends
  // on the `Newcomers` object, which remembers whether it has presented one before.
  const auto ignores_early_taps = [](Newcomers& newcomers) {
    ProductStack reward{100500, 1};
    newcomers.Present(reward, {});
    Frame();
    return WaitsUntilSeen::Holds(*Hand::Find("UIAvatarRecruit"));
  };
  Newcomers eggs, fight{DateTime()};
  EXPECT_FALSE(ignores_early_taps(eggs));
  EXPECT_FALSE(ignores_early_taps(eggs));
  // Only the first screen after a fight comes unexpectedly and has to ignore early taps. The next
  // one follows a tap that closed the first, so it accepts them.
  EXPECT_TRUE(ignores_early_taps(fight));
  EXPECT_FALSE(ignores_early_taps(fight));
  // While this object exists, what happens counts as the result of a player's tap. It therefore
  // has to be created before the `Newcomers` below, whose first screen then accepts taps at once.
  const Touches::ByPlayer end_of_dialogue;
  Newcomers fight_with_dialogue{DateTime()};
  EXPECT_FALSE(ignores_early_taps(fight_with_dialogue));
}

TEST_F(Boards, RewardsThatArriveTogetherShareOneMessageThatClosesByItself) {
  Enter("young");
  UIManager::ShowPopGetReward({});
  EXPECT_FALSE(IsShown("UIPopGetReward"));
  UIManager::ShowPopGetReward({{5, 15}, {4, 1}});
  Run(0.5f);
  // Product 5 comes in both calls, so its amounts are added: 15 + 5 = 20. The ten entries name
  // nine different products, which makes nine items.
  UIManager::ShowPopGetReward({{5, 5}, {1, 5}, {6, 8}, {4001, 1}, {100500, 1}, {987654, 2}, {3001, 3}, {7, 40}});
  Run(0.5f);
  EXPECT_EQ(Read("UIPopGetReward/ItemRoot"), "20");
  EXPECT_EQ(Hand::Find("UIPopGetReward/ItemRoot")->ChildCount(), 9u);
  Snap("RewardPopUp");
  Run(4);
  EXPECT_FALSE(IsShown("UIPopGetReward"));
}

TEST_F(Boards, TheNewStarOfAMissionLightsUpAfterTheOthers) {
  Enter("grown");
  MissionInst& mission = *Tribe().MissionInstList().at(0);
  // With two stars, the first was there before and shines at once. The second is the new one and
  // lights up later, and the third stays dark.
  mission.CurStar = 2;
  UIManager::ShowPopMainMissionAchieved(mission);
  const auto shines = [](const char* star) { return Hand::Find(star)->Get<Sprite>()->Color() == Color(); };
  Run(0.3f);
  EXPECT_TRUE(shines("UIPopMainMissionAchieved/StarList0"));
  EXPECT_FALSE(shines("UIPopMainMissionAchieved/StarList1"));
  Run(1.2f);
  EXPECT_TRUE(shines("UIPopMainMissionAchieved/StarList1"));
  EXPECT_FALSE(shines("UIPopMainMissionAchieved/StarList2"));
  Snap("MissionAchieved");
}

TEST_F(Boards, ARewardBoxDisappearsWhenItsFirstRewardHasRisen) {
  Enter("young");
  // The box destroys itself, which empties this reference. That is how the test sees that it is
  // gone.
  const Ref<UIRewardBox> box = Open<UIRewardBox>();
  box->ShowRewardEffects({{4, 10}, {5, 20}});
  Frame();
  EXPECT_TRUE(box);
  Run(1);
  EXPECT_FALSE(box);
}

TEST_F(Boards, TappingABossPutsHimOnThePedestal) {
  Enter("grown");
  Tap(BossIdol);
  ClickSoon("BtnOperation");
  Run(0.5f);
  Snap("BossList");
  const RowList<UIAvatarItem>& cards = UIManager::Find<UIBossList>()->MyItemList();
  // Stops the test here if a card is missing, because both are used by index below.
  ASSERT_EQ(cards.size(), 2u);
  const RecordPtr<AvatarInst> boss = cards[1]->MyInst;
  Click(cards[1]->Object().Name());
  AwaitReplies();
  EXPECT_EQ(RecordOf(BossIdol).BindFighterInstID, boss->ID);
  EXPECT_TRUE(cards[1]->IsSelected && !cards[0]->IsSelected);
  Run(0.5f);
  Snap("BossBound");

  // Opening the list again sorts the boss on the pedestal to the front, so he moves from the
  // second place to the first.
  UIManager::ShowBossList(&Standing(BossIdol));
  Frame();
  EXPECT_EQ(UIManager::Find<UIBossList>()->MyItemList()[0]->MyInst, boss);
}

TEST_F(Boards, TodaysRewardCanBeClaimedOnce) {
  Enter("grown");
  // The old count must not carry over: today's reward is that of day 1, and after the claim the
  // label reads 1, not 10.
  Tribe().CurCheckInCount = 9;  // the tribe has checked in on 9 days of an earlier month
  const int money = Tribe().Money();
  UIManager::ShowUICheckInBoard();
  Run(0.5f);
  EXPECT_EQ(Read("Today/UILabelDays"), "1");
  Snap("CheckIn");
  Click("Day_2/UIBtnIcon");
  EXPECT_EQ(Said("还没到这一天哦"), 1);

  Click("Today/UIBtnIcon");
  // The message about the reward has to be tapped away before the board can be clicked again. The
  // second claim must be refused, so the money rises by 200 just once.
  ClickSoon("UIPopGetReward/UISpriteBG");
  ClickSoon("Today/UIBtnIcon");
  AwaitReplies();
  EXPECT_EQ(Said("这一天已经签过了"), 1);
  EXPECT_EQ(Read("UITribeCheckIn/UILabelCount"), "1");
  EXPECT_EQ(Tribe().Money(), money + 200);
  Run(1);
  Snap("CheckedIn");
}

TEST_F(Boards, MarketAndPedestalChangeNothingWithoutAConnection) {
  Enter("grown");
  // Calls the button directly instead of touching the screen, so it works even where the boss list
  // covers the market and its question.
  const auto click = [](std::string_view name) { Hand::Find(name)->GetBelow<Button>()->Click(); };
  OpenBoardOf(Market);
  Click("Box_0");
  UIManager::ShowBossList(&Standing(BossIdol));
  Frame();
  // Read after both panels are open and before the connection ends, so any difference below comes
  // from the three clicks.
  const int coins = Stock(53), boss = RecordOf(BossIdol).BindFighterInstID;
  const std::string renewals = Read("UILabelRemainFreeCount");
  NetworkDispatcher::DisconnectGameServer();
  // The clicks buy an offer, renew the offers and choose a boss. None of them may change the
  // client's data in advance when no server can confirm it.
  for (const char* button : {"UIBtnYes", "UIBtnRefresh", "Boss_100902"}) click(button);
  EXPECT_EQ(Stock(53), coins);
  EXPECT_EQ(Read("UILabelRemainFreeCount"), renewals);
  EXPECT_EQ(RecordOf(BossIdol).BindFighterInstID, boss);
  Logged();
}

TEST_F(Boards, TheDailyRewardCannotBeClaimedWithoutAConnection) {
  Enter("grown");
  UIManager::ShowUICheckInBoard();
  Frame();
  NetworkDispatcher::DisconnectGameServer();
  Hand::Find("Today/UIBtnIcon")->Get<Button>()->Click();
  // The claim must not be noted on the client alone, or the tribe would seem to have checked in
  // today.
  EXPECT_FALSE(Tribe().HasCheckInToday());
  Logged();
}

}  // namespace
