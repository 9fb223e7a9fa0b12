/*
 * Plays the port events of the sea map the way a player would and checks that panels, map objects
 * and the tribe's goods agree. The fixture puts a tribe to sea before each test; a test then opens
 * a port by its number, taps controls by their path and compares labels with the model behind
 * Tribe() and Task(). Amounts are read just before the step that changes them, so that a check
 * covers that step alone. Replies, voyages and other tribes take time, so tests wait for a visible
 * result or move the clock with PassTime, which counts in seconds.
 */
#include "app/network/TribeCorrection.h"
#include "data/rows/CommonData.h"
#include "tests/ui/seamap/AtSea.h"
#include "ui/seamap/ports/PortEventItems.h"
#include "ui/seamap/routes/UIBoatTransport.h"
#include "ui/seamap/routes/UIFalseBoat.h"
#include "ui/seamap/routes/UIRootBoxItem.h"

namespace {

class PortEvents : public AtSea {
 protected:
  // These numbers serve both as arguments of OpenTask and Task and as parts of object names on the
  // map.
  static constexpr int Carrier = 1201, Discover = 1202, Transport = 1203, Market = 1204;

  void SetUp() override { PutToSea("sailor"); }
  // Builds the path from the port number, so 1202 gives Task1202/UINumsIcon/UISpriteBG. The badge
  // belongs to the port on the map, so no panel has to be open.
  static bool HasBadge(int port) { return IsShown(FormatText("Task{0}/UINumsIcon/UISpriteBG", port)); }
};

TEST_F(PortEvents, AShipReturnsFromItsSearchWithGoods) {
  EXPECT_TRUE(HasBadge(Discover));
  OpenTask(Discover);
  Snap("DiscoverWaiting");
  Tap("DiscoverShip/UIBtnGo");
  // The badge marks a port that needs the player. It goes out while the ship is searching and
  // comes back once the goods can be collected.
  EXPECT_FALSE(HasBadge(Discover));
  OpenTask(Discover);
  Snap("DiscoverRunning");
  // Taken before both UIBtnAchieve and UIBtnFinish, so the 300 woods are the total of the two
  // steps.
  const int woods = Tribe().Woods();
  Tap("UIBtnAchieve");
  EXPECT_TRUE(HasBadge(Discover));
  Tap("UIBtnFinish");
  EXPECT_EQ(Tribe().Woods(), woods + 300);
  EXPECT_EQ(Task(Discover).MyState(), TaskState::Waiting);
}

TEST_F(PortEvents, AShipOnASearchLooksTheSameAfterALogin) {
  const auto picture = [] { return Hand::Find("MyEventInfo/UISpriteIcon")->Get<Sprite>()->SpriteName(); };
  OpenTask(Discover);
  // Index 2 is the third search on offer, so the panel must list at least three.
  Engine::Root().AllBelow<UIPortEventItemDiscover>().at(2)->Object().GetBelow<Button>()->Click();
  AwaitReplies();
  OpenTask(Discover);
  // Remembered before the login, because the picture shown afterwards has to be found again from
  // the data that the login brings.
  const std::string sent_out = picture();
  LogInAgain();
  AwaitHome();
  Tap("BtnMap");
  OpenTask(Discover);
  EXPECT_EQ(picture(), sent_out);
}

TEST_F(PortEvents, AShipSailsOutForASearchAndReturns) {
  // Searches the map anew on each call, so the count follows ships that leave or return and no old
  // object is kept.
  const auto ships = [] { return TaskBoard().TaskRoot->AllBelow<UIFalseBoat>(); };
  ASSERT_EQ(ships().size(), 1u);  // the ships of the merchants have not arrived yet
  const Vec2 berth = SeaMap::PlaceOf(ships()[0]->Object());
  OpenTask(Discover);
  Tap("DiscoverShip/UIBtnGo");
  Await([&] { return ships().empty(); });
  OpenTask(Discover);
  Tap("UIBtnAchieve");
  ASSERT_EQ(ships().size(), 1u);
  // The returning ship must first appear away from its berth and then reach exactly the old place.
  // A ship that simply reappeared at its berth would fail here.
  EXPECT_NE(SeaMap::PlaceOf(ships()[0]->Object()), berth);
  Await([&] { return SeaMap::PlaceOf(ships()[0]->Object()) == berth; });
}

TEST_F(PortEvents, AMerchantPaysForEachBoxAndForAFullLoad) {
  OpenTask(Carrier);
  Snap("CarrierWaiting");
  // Before the start, slot 2 hides its amount and slot 3 is not shown. After the start, the loop
  // below can use all nine slots, 0 to 8.
  EXPECT_EQ(Read("BoxItemList2/UILabelNums"), "???");
  EXPECT_FALSE(IsShown("BoxItemList3"));
  Tap("UIBtnStart");
  for (int slot = 0; slot < 9; ++slot) {
    Tap(FormatText("BoxItemList{0}/UIBtnIcon", slot));
    if (slot == 2) Snap("CarrierRunning");
    // The price belongs to the box selected by the tap above, so it has to be read anew for each
    // slot. With 1000 money and a price of 50, the purse must show 1050 and the box "+50".
    const int money = Tribe().Money(), price = std::stoi(Read("MyEventInfo/RewardList0"));
    Tap("MyEventInfo/UIBtnGo");
    EXPECT_EQ(Tribe().Money(), money + price);
    if (slot == 4) Snap("CarrierPays");
    EXPECT_EQ(Read(FormatText("BoxItemList{0}/UIFloatUpTextBig/UILabelCount", slot)), "+" + std::to_string(price));
    // The payment floats up from the box itself. A reward panel would have to be closed before the
    // next box could be tapped.
    EXPECT_FALSE(IsShown("UIPopGetReward"));
  }
  // The second finish reward is the one in woods. It is read before the finish, which sends the
  // event back to Waiting.
  const int woods = Tribe().Woods(), reward = Task(Carrier).PortEventFinishRewards().at(1).Count;
  Tap("UIBtnFinish");
  EXPECT_EQ(Tribe().Woods(), woods + reward);
  EXPECT_EQ(Task(Carrier).MyState(), TaskState::Waiting);
}

TEST_F(PortEvents, HelpCanBeRequestedForThreeBoxesOfAMerchant) {
  OpenTask(Carrier);
  Tap("UIBtnStart");
  for (int slot = 0; slot < 4; ++slot) {
    Tap(FormatText("BoxItemList{0}/UIBtnIcon", slot));
    Tap("UIBtnHelpMe");
    // Slots 0, 1 and 2 get the help sign. The request for slot 3 is turned down, and the warning
    // after the loop says why.
    EXPECT_EQ(IsShown(FormatText("BoxItemList{0}/UISpriteHelpMe", slot)), slot < 3);
  }
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("HelpMeIsFull"));
  Snap("CarrierHelp");
}

TEST_F(PortEvents, AnotherTribeCanDeliverTheLastBoxBeforeTheShipLeaves) {
  OpenTask(Carrier);
  Tap("UIBtnStart");
  Tap("BoxItemList0/UIBtnIcon");
  Tap("UIBtnHelpMe");
  // Starts at 1 because box 0 is left to another tribe. The player delivers the other eight, which
  // is not yet enough for the finish button to appear.
  for (int slot = 1; slot < 9; ++slot) {
    Tap(FormatText("BoxItemList{0}/UIBtnIcon", slot));
    Tap("MyEventInfo/UIBtnGo");
  }
  EXPECT_FALSE(IsShown("UIBtnFinish"));
  // One second more than the minute after which the other tribe delivers the box.
  PassTime(61);
  AwaitShown("BoxItemList0/UISpriteFinished");
  Snap("CarrierHelped");
  const int woods = Tribe().Woods(), reward = Task(Carrier).PortEventFinishRewards().at(1).Count;
  Tap("UIBtnFinish");
  EXPECT_EQ(Tribe().Woods(), woods + reward);
}

TEST_F(PortEvents, AnEventStartsAgainWhenItsTimeIsOver) {
  // Copies the number rather than keeping the box, since the event has other boxes when it starts
  // again.
  const int first_box = Task(Carrier).BoxInstList().front()->ID;
  const CommonData& common = CommonManager::MyCommonData();
  // The event runs without a tap on UIBtnStart once its check-in time is over. The second wait
  // begins where this one ends, and each goes one second past its limit.
  PassTime(common.CarrierCheckInTime + 1);
  EXPECT_EQ(Task(Carrier).MyState(), TaskState::Running);
  EXPECT_TRUE(HasBadge(Carrier));
  PassTime(common.CarrierCheckOutTime + 1);
  EXPECT_EQ(Task(Carrier).MyState(), TaskState::Waiting);
  EXPECT_NE(Task(Carrier).BoxInstList().front()->ID, first_box);
}

TEST_F(PortEvents, AButtonWorksAgainAfterALostConnection) {
  OpenTask(Carrier);
  const int state = Task(Carrier).State;
  sandbox.Tell("game hang-up EVENT_MGS_START_PORT_EVENT");
  Click("UIBtnStart");
  // The loss has to be noticed before the server answers again. Otherwise the next wait, for the
  // end of the reconnection, could succeed before the reconnection has begun.
  Await([] { return CommonNetwork::Instance->IsReconnectingGame(); });
  sandbox.Tell("game good");
  Await([] { return !CommonNetwork::Instance->IsReconnectingGame(); });
  AwaitReplies();
  // Waits for the end of the correction, which also closes panels that may show wrong values.
  Await([] { return !TribeCorrection::IsUnderWay(); });
  // The request was lost, so the event must still be in its old state, and the same button has to
  // work a second time.
  EXPECT_EQ(Task(Carrier).State, state);
  OpenTask(Carrier);
  Click("UIBtnStart");
  Await([state] { return Task(Carrier).State != state; });
  Logged();
}

TEST_F(PortEvents, AGoldTransportStopsAtTreasureAndDeliversItsGold) {
  OpenTask(Transport);
  Snap("TransportWaiting");
  Tap("GoldLoad/UIBtnGo");
  ReadStory();
  AwaitShown("UIPopGetReward");
  CloseRewards();
  Snap("TransportAtSea");
  OpenTask(Transport);
  Snap("TransportRunning");
  // The ship has halted at the treasure with a fifth of the voyage done. It goes on only after
  // UIBtnGotoBoat, and its boat leaves the map when the voyage is complete.
  EXPECT_EQ(Read("UIPortEventInfoTransport/UILabelProcess"), "20%");
  Tap("UIBtnGotoBoat");
  Await([] { return !IsShown("TransportBoat"); });
  OpenTask(Transport);
  // Read after the voyage, so that only the 750 for the delivered gold counts.
  const int money = Tribe().Money();
  Tap("UIBtnFinish");
  EXPECT_EQ(Tribe().Money(), money + 750);
  // A delivered load closes the port for a day: no badge, and a warning instead of new loads until
  // 86400 seconds have passed.
  EXPECT_FALSE(HasBadge(Transport));
  OpenTask(Transport);
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("TransportCantStart"));
  PassTime(86400);
  EXPECT_TRUE(HasBadge(Transport));
}

TEST_F(PortEvents, AGoldTransportKeepsItsPlaceWhenTheMapIsCreatedAgain) {
  constexpr int Route = 120301;
  OpenTask(Transport);
  Tap("GoldLoad/UIBtnGo");
  ReadStory();
  AwaitShown("UIPopGetReward");
  CloseRewards();
  HomeManager::Instance->SetCamera(false);
  for (const int spot : {1, 2}) {
    // Sets the spot directly in the model and lets the board build its objects from it. Two
    // different spots are tried, so a boat that is put back at one fixed place cannot pass.
    Task(Transport).CurRootSpot = spot;
    TaskBoard().InitialTaskList();
    Frame();
    EXPECT_EQ(SeaMap::PlaceOf(TaskBoard().TaskRoot->GetBelow<UIBoatTransport>()->Object()),
              UITaskBoard::PlaceOfRoot(Route, spot));
  }
}

TEST_F(PortEvents, AWarningIsShownWhenAGoldTransportIsLate) {
  OpenTask(Transport);
  Tap("GoldLoad/UIBtnGo");
  ReadStory();
  AwaitShown("UIPopGetReward");
  CloseRewards();
  PassTime(CommonManager::MyCommonData().TransportTotalTime);
  // Exactly one warning: neither silence nor a repeated message is accepted when the time runs
  // out.
  EXPECT_EQ(Said(Texts::Get("Map.GoldIsLate")), 1);
  EXPECT_EQ(Task(Transport).MyState(), TaskState::Waiting);
}

TEST_F(PortEvents, AfterTheEndOfAVoyagePiratesOfferNoBattleAndThePortShowsNoWarning) {
  OpenTask(Transport);
  // Sends the start request without the panel, using the last load in the list.
  TaskMessages::SubmitStartPortEvent(Task(Transport).ID, Task(Transport).BoxInstList().back()->ID,
                                     PayWith::GoodsAndDiamonds);
  ReadStory();
  AwaitShown("UIPopGetReward");
  CloseRewards();
  OpenTask(Transport);
  Tap("UIBtnGotoBoat");
  ReadStory();
  AwaitShown("ConfirmDlg");
  PassTime(CommonManager::MyCommonData().TransportTotalTime);
  // The offer of a battle was open when the voyage ended, so it must close by itself.
  EXPECT_FALSE(IsShown("ConfirmDlg"));

  Task(Transport).State = TaskState::None;  // as if the voyage had ended during a long battle
  HomeManager::Instance->SetCamera(false);
  // Makes the transport port the target of the return to the map. Coming back this way must not
  // raise the warning that a player gets when he opens the closed port himself.
  Common::Instance->SetCurMapType(MapType::Boat, Transport, true);
  HomeManager::Instance->SetCamera(true);
  EXPECT_EQ(Said(Texts::Get("TransportCantStart")), 0);
}

TEST_F(PortEvents, TreasureFromAnUnfinishedVoyageIsNotAmongTheNextLoads) {
  OpenTask(Transport);
  Tap("GoldLoad/UIBtnGo");
  HomeManager::Instance->SetCamera(false);
  PassTime(CommonManager::MyCommonData().TransportTotalTime + 5);
  HomeManager::Instance->SetCamera(true);
  Run(1);
  OpenTask(Transport);
  Snap("LoadsAfterVoyage");
  // Three loads are the normal offer. A treasure box left from the old voyage would show up as a
  // fourth.
  EXPECT_EQ(Engine::Root().AllBelow<UIPortEventItemTransport>().size(), 3u);
  Tap("GoldLoad/UIBtnGo");
  EXPECT_EQ(Task(Transport).MyState(), TaskState::Running);
}

// There is a treasure on the route of a ship. The voyage ends before the ship has arrived, because its time is over.
// The treasure stays on the map until the next ship sets sail.
TEST_F(PortEvents, TreasureOfAGoldTransportStaysOnTheMapUntilTheNextTransport) {
  // Finds an active box on the map that belongs to the transport. The result is empty if there is
  // none, so callers have to test it before use.
  const auto seen_treasure = []() -> Ref<UIRootBoxItem> {
    for (UIRootBoxItem* box : Engine::Root().AllBelow<UIRootBoxItem>()) {
      if (box->IsActive() && box->MyTaskInst() == &Task(Transport)) return box;
    }
    return {};
  };
  HomeManager::Instance->SetCamera(false);
  TaskMessages::SubmitStartPortEvent(Task(Transport).ID, Task(Transport).BoxInstList().back()->ID,
                                     PayWith::GoodsAndDiamonds);
  AwaitReplies();
  TaskMessages::SubmitGoPortEvent(Tribe().ID, Task(Transport).ID, 0, PayWith::GoodsAndDiamonds);
  AwaitReplies();
  PassTime(CommonManager::MyCommonData().TransportTotalTime + 5);
  HomeManager::Instance->SetCamera(true);
  // The board is rebuilt only after the voyage has ended in the model, so the treasure has to
  // survive a rebuild in the Waiting state.
  Await([] { return Task(Transport).MyState() == TaskState::Waiting; });
  TaskBoard().InitialTaskList();  // creates the objects of the map again, as after a battle
  Run(1);
  const Ref<UIRootBoxItem> left = seen_treasure();
  EXPECT_TRUE(left);
  Snap("TreasureLeft");
  OpenTask(Transport);
  Tap("GoldLoad/UIBtnGo");
  AwaitReplies();
  // Checks only the old treasure, because on a busy machine the next ship may already have found a new one.
  EXPECT_FALSE(left && left->IsActive());
}

TEST_F(PortEvents, TradersSellGoodsOnlyAfterAConfirmation) {
  OpenTask(Market);
  Tap("UIBtnStart");
  Tap("MarketWare/UIBtnGo");
  Tap("UIBtnNo");
  BoxInst& ware = *Task(Market).BoxInstList().front();
  // Both stacks are copied before the trade, so the sums do not depend on what happens to the box.
  // If 5 goods cost 40, a stock of 10 becomes 15 and a purse of 100 becomes 60.
  const ProductStack goods = ware.Products().front(), price = ware.Prices()->front();
  const int stock = Stock(goods.ProtoID), purse = Stock(price.ProtoID);
  Tap("MarketWare/UIBtnGo");
  Tap("UIBtnYes");
  CloseRewards();
  Snap("Market");
  EXPECT_EQ(Stock(goods.ProtoID), stock + goods.Count);
  EXPECT_EQ(Stock(price.ProtoID), purse - price.Count);
  const int obsidian = Stock(CommonManager::ObsidianProductID);
  sandbox.Tell("game take 12 3");  // takes 3 pieces of obsidian from the tribe
  AwaitReplies();
  // The market is still open, so its label has to follow a loss that no trade has caused.
  EXPECT_EQ(Read("UIPriceTaoJin"), std::to_string(obsidian - 3));
  Tap("UIBtnFinish");
  EXPECT_EQ(Task(Market).MyState(), TaskState::Waiting);
}

TEST_F(PortEvents, AnExplorationPointsAtItsNextLevel) {
  constexpr int Oracle = 1211;
  OpenTask(Oracle);
  Snap("Oracle");
  Tap("UIBtnStart");
  OpenTask(Oracle);
  Snap("Throne");
  EXPECT_EQ(Read("UILabelThroneName"), "火山之子");
  // The throne still has another holder, and none of the island's three levels is won.
  EXPECT_EQ(Read("UIPortEventInfoExplorer/UILabelProcess"), "0/3");
  Tap("UIBtnContinue");
  EXPECT_TRUE(IsShown("Task121101/Pointer"));
  Snap("Explored");
  OpenTask(121101);
  Snap("ExplorersLevel");
  EXPECT_TRUE(IsShown("UITaskTribeInfo/UIBtnBattle"));
  Tap("UITaskTribeInfo/UIBtnClose");
  OpenTask(120101);
  Snap("RouteIsland");
}

TEST_F(PortEvents, AnExplorationShowsNoCountdownWhenItsTimeIsOver) {
  constexpr int Oracle = 1211;
  OpenTask(Oracle);
  Tap("UIBtnStart");
  OpenTask(Oracle);
  EXPECT_FALSE(IsShown("UILabelRemainTime")) << "the sandbox sets no time limit";
  Tap("UIBtnContinue");
  // Gives the exploration a limit of its own; the panel is then opened again to show it. After
  // exactly 60 seconds the countdown is gone, but the player can still continue.
  Task(Oracle).SetRemainTime(60);
  OpenTask(Oracle);
  EXPECT_TRUE(IsShown("UILabelRemainTime"));
  PassTime(60);
  EXPECT_FALSE(IsShown("UILabelRemainTime"));
  EXPECT_TRUE(IsShown("UIBtnContinue"));
}

// The player asks all other tribes for help with a level. After a minute, one of them has won it, and the next level is
// open.
TEST_F(PortEvents, AnotherTribeCanWinALevelOfAnExplorationForThePlayer) {
  OpenTask(1211);
  Tap("UIBtnStart");
  OpenTask(121101);
  Snap("ExplorersHelp");
  Tap("UITaskTribeInfo/UIBtnHelp");
  Tap("BtnToWorld");
  Snap("ExplorersCall");
  EXPECT_FALSE(IsShown("UITaskTribeInfo/UIBtnBattle"));
  PassTime(61);
  // The result comes from the server some time after the minute is over, so the model is watched
  // until the star arrives.
  Await([] { return Task(121101).FinishStars == 1; });
  Frame();
  Snap("ExplorersHelped");
  Tap("UITaskTribeInfo/UIBtnClose");
  EXPECT_TRUE(IsShown("Task121102/Pointer") && !IsShown("Task121102/UISpriteLock"));
  OpenTask(121102);
  EXPECT_TRUE(IsShown("UITaskTribeInfo/UIBtnBattle"));

  // Changes the record and announces it as a reply would, which makes the map draw the level
  // again. 1 star means won, and -1 hides the level.
  Task(121102).FinishStars = 1;
  RecordEvents::OnGetTaskInstData(Task(121102));
  Frame();
  EXPECT_FALSE(IsShown("Task121102/Pointer")) << "there is no next level";

  Task(121102).FinishStars = -1;
  RecordEvents::OnGetTaskInstData(Task(121102));
  Frame();
  EXPECT_FALSE(IsShown("Task121102")) << "the level is closed until the next exploration";
}

TEST_F(PortEvents, WinningAllLevelsOfAnIslandTakesItsThrone) {
  constexpr int Oracle = 1211;
  OpenTask(Oracle);
  Tap("UIBtnStart");
  // The order matters, since a level stays locked until the one before it is won.
  for (const int level : {121101, 121102, 121103}) {
    OpenTask(level);
    Click("UITaskTribeInfo/UIBtnBattle");
    WinAndReturn();
    Snap(FormatText("AfterExplorersLevel{0}", level));
  }
  OpenTask(Oracle);
  Snap("OwnThrone");
  EXPECT_EQ(Read("UILabelThroneName"), Tribe().Name);
  EXPECT_FALSE(IsShown("UIBtnStart"));

  // Puts a new event in place of the won one and announces it, so the open panel has to offer the
  // start again.
  Task(Oracle).GeneratePortEvent();
  RecordEvents::OnGetTaskInstData(Task(Oracle));
  EXPECT_TRUE(IsShown("UIBtnStart")) << "a rival has taken the throne, so a new exploration can begin";
}

}  // namespace
