/*
 * Sails boats along the routes between ports and checks what they meet: treasure, islands, pirates
 * and the port at the end. A leg begins with a click on the boat, is paid for through a request
 * and ends when the boat stops at the next spot, so the helpers wait for the reply first and for
 * the arrival second. Several tests make the sandbox refuse, hang up or drop the connection, and
 * set it to good again before they go on. They then check that the boat's place, the spot in the
 * model and the money still agree.
 */
#include "app/panels/UIGameBehavier.h"
#include "model/tasks/ThroneInst.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "tests/ui/seamap/AtSea.h"
#include "ui/seamap/routes/UIBoat.h"
#include "ui/seamap/routes/UIIslandItem.h"

namespace {

TEST(BoatHeading, IsRoundedToTheNearestPictureAndHalvesToAnEvenNumberOfSteps) {
  // Pictures are 36 degrees apart, counted from straight up, and left and right share them. {3, 3}
  // is 45 degrees or 1.25 steps, which gives 36. {-7, 0} is 90 degrees or 2.5 steps, and the half
  // goes to the even 2, which gives 72. {3, -3} is 3.75 steps, which gives 144. No movement gives
  // 0.
  const std::pair<Vec2, int> cases[] = {{{0, 5}, 0},   {{0, -5}, 180}, {{3, 3}, 36},
                                        {{-7, 0}, 72}, {{3, -3}, 144}, {{}, 0}};
  for (const auto& [way, heading] : cases) EXPECT_EQ(BoatBase::Heading({1, 1}, Vec2{1, 1} + way), heading);
}

class Routes : public AtSea {
 protected:
  static constexpr int Port = 1203, Island = 120301;

  // Needs a boat on the route, because the result of the search is dereferenced unchecked.
  static UIBoat& Boat() { return *TaskBoard().FindBoat(Island); }
  void AwaitArrival() {
    // A boat that still waits for its reply does not move either, so without this step the next
    // wait could end before the boat has left.
    AwaitReplies();
    // At the end of the route the boat may be gone. That counts as arrived and is tested first,
    // since Boat() must not be called then.
    Await([] { return !TaskBoard().FindBoat(Island) || !Boat().IsMoving(); });
    Run(0.7f);
  }
  void SailALeg() {
    Boat().UIBtnBoat->Click();
    AwaitArrival();
  }
  UIIslandItem& OpenIsland(bool is_held) {
    for (const auto& [id, item] : TaskBoard().CurIslandItems()) {
      // A positive TargetID means that another tribe holds the island.
      if ((item->MyInst()->TargetID > 0) != is_held) continue;
      item->MySeaStuff->UIBtnClick->Click();
      AwaitReplies();
      Run(2);
      return *item;
    }
    // Throwing ends the test at once, as there is no item to return a reference to.
    throw std::runtime_error("there is no such island");
  }
};

// The player sails the route step by step, and finds treasure, an island and a pirate. At its end, he wins the port.
TEST_F(Routes, ABoatFindsTreasureAnIslandAndAPirateAndWinsThePort) {
  PutToSea("grown");
  OpenTask(Port);
  Snap("Port");
  EXPECT_EQ(Read("UIPortInfo/UIGoPriceItem"), "180");
  const int money = Tribe().Money(), woods = Tribe().Woods();
  // The first stop is still under fog. PlaceOfRoot can come back without a place, so it is
  // dereferenced here only for a spot known to exist.
  EXPECT_FALSE(TaskBoard().CurFogBoard()->IsClearAt(*UITaskBoard::PlaceOfRoot(Island, 1)));
  Tap("UIBtnConfirm");
  EXPECT_FALSE(IsShown("RootBox"));  // the treasure only appears when the boat has arrived
  AwaitArrival();
  Snap("Treasure");
  EXPECT_EQ(Tribe().Money(), money - 180);
  Tap("RootBox/UIBtnClick");
  EXPECT_EQ(Tribe().Woods(), woods + 100);
  EXPECT_FALSE(IsShown("RootBox"));

  // The count before the second leg, which must add exactly one island.
  const std::size_t islands = TaskBoard().CurIslandItems().size();
  SailALeg();
  EXPECT_EQ(TaskBoard().CurIslandItems().size(), islands + 1);
  SailALeg();
  ReadStory();
  Tap("ConfirmDlg/UIBtnClose");
  Snap("Pirate");
  // Closing the dialog does not open the way. The boat stays at spot 3, where the third leg ended,
  // and the click brings the offer of a battle back.
  SailALeg();
  EXPECT_EQ(Task(Island).CurRootSpot, 3);
  Click("ConfirmDlg/UIBtnYes");
  WinAndReturn();

  EXPECT_TRUE(View().View().Contains(SeaMap::PlaceOf(Boat().Object())));
  int finishes = 0;
  Listener listener;
  // Counts how often the end of the route is announced. Two legs follow, but only the last one may
  // raise the event.
  listener.Listen(UIBoat::OnBoatFinishRoot, [&finishes] { ++finishes; });
  SailALeg();
  SailALeg();
  Snap("RouteEnd");
  EXPECT_EQ(finishes, 1);
  // Winning the port does three things: its event waits for a start, port 1204 opens and a boat
  // stands ready on route 120401.
  EXPECT_EQ(Task(Port).MyState(), TaskState::Waiting);
  EXPECT_TRUE(TaskBoard().FindTaskItem(1204)->IsEnable());
  EXPECT_TRUE(TaskBoard().FindBoat(120401));
}

TEST_F(Routes, TheNextEventOfAPortIsRequestedAlsoBeforeThePortIsWon) {
  std::set<int> granted;
  Listener listener;
  // Listens before the tribe goes to sea, because the request is answered during PutToSea.
  listener.Listen(TaskMessages::OnFinishPortEventData, [&granted](int task_inst_id, bool ok) {
    if (ok) granted.insert(task_inst_id);
  });
  PutToSea("grown");
  EXPECT_TRUE(granted.contains(Task(Port).ID));
  EXPECT_EQ(Task(Port).MyState(), TaskState::None);
}

TEST_F(Routes, ALegIsPaidOnceAndCanBeRequestedAgainAfterARefusal) {
  PutToSea("grown");
  const int money = Tribe().Money();
  sandbox.Tell("game refusing");
  bool is_refused = false;
  Listener listener;
  listener.Listen(Requests::OnRequestFailed,
                  [&is_refused](NetProtocol id) { is_refused |= id != NetProtocol::EVENT_MGS_SYNC_DATETIME; });
  Boat().OnClickBoat();
  Await([&is_refused] { return is_refused; });
  sandbox.Tell("game good");
  Logged();
  // Together with the click in SailALeg, the boat is clicked twice for one leg. It must still
  // advance by one spot and cost 180 once.
  Boat().OnClickBoat();
  SailALeg();
  EXPECT_EQ(Task(Island).CurRootSpot, 1);
  EXPECT_EQ(Tribe().Money(), money - 180);
  EXPECT_EQ(SeaMap::PlaceOf(Boat().Object()), UITaskBoard::PlaceOfRoot(Island, 1));
}

TEST_F(Routes, ALegCanBeSailedAfterTheConnectionWasLostDuringItsRequest) {
  PutToSea("grown");
  const int money = Tribe().Money();
  sandbox.Tell("game hang-up EVENT_MGS_GO_TASKINST_FOWARDBOAT");
  Boat().OnClickBoat();
  Await([] { return CommonNetwork::Instance->IsReconnectingGame(); });
  sandbox.Tell("game good");
  // A single click may be lost while the connection recovers, so the click is repeated until the
  // boat moves. The price is checked at the end, since these clicks must not be charged more than
  // once.
  Await([] {
    Boat().OnClickBoat();
    return Boat().IsMoving();
  });
  sandbox.Tell("game drop");  // drops the connection while the boat is sailing
  Await([] { return !Boat().IsMoving(); });
  Logged();
  EXPECT_EQ(SeaMap::PlaceOf(Boat().Object()), UITaskBoard::PlaceOfRoot(Island, 1));
  EXPECT_EQ(Tribe().Money(), money - 180);
}

TEST_F(Routes, ADragFromTheBoatMovesTheMapAndPaysNothing) {
  PutToSea("grown");
  // Brings the boat into view, so that the drag can begin on its button.
  View().MoveTo(SeaMap::PlaceOf(Boat().Object()));
  Frame();
  const float x = View().Center().x;
  EXPECT_EQ(Hand::Drag("Boat/UIBtnBoat", {-200, 0}), "");
  AwaitReplies();
  // Dragging to the left moves the view to the right. The model must still show spot 0, which
  // means that the drag did not count as a click.
  EXPECT_GT(View().Center().x, x + 100);
  EXPECT_EQ(Task(Island).CurRootSpot, 0);
}

TEST_F(Routes, AnIslandWithAnOldRecordIsFetchedBeforeTheBattle) {
  PutToSea("grown");
  IslandInst& island = *OpenIsland(true).MyInst();
  // Makes the record older than the server's, so the battle needs a fresh one first. While that is
  // refused, the player gets a message and no battle; the second click succeeds.
  island.LastUpdateTimeOA -= 1;
  sandbox.Tell("game refusing");
  Click("UIBtnBattle");
  AwaitSaid(Texts::Get("RefusedByServer"));
  sandbox.Tell("game good");
  Logged();
  Click("UIBtnBattle");
  AwaitFight();
}

TEST_F(Routes, DiamondsCanReplaceMissingMoney) {
  PutToSea("grown");
  sandbox.Tell(FormatText("game take 4 {0}", Tribe().Money()));
  Await([] { return Tribe().Money() == 0; });
  const int diamonds = Tribe().Diamond;
  Boat().OnClickBoat();
  Tap("UIDiamondInstead/UIBtnConfirm");
  EXPECT_EQ(Task(Island).CurRootSpot, 1);
  // The purse is empty, so the whole price of 180 is converted to diamonds.
  EXPECT_EQ(Tribe().Diamond, diamonds - CommonManager::ConvertResourcesToDiamond(CommonManager::MoneyProductID, 180));
}

TEST_F(Routes, ThingsWithoutAPlaceOnTheMapAreLoggedAndLeftOut) {
  PutToSea("grown");
  Logged();
  TaskMessages::OnGetIslandInstData(*IslandInfo::GenerateIslandInst(Tribe().ID, Island, 77, IslandType::Tribe));
  BoxInst& box = *BoxInfo::GenerateBoxInst(Tribe().ID, BoxType::Treature, 0, BindTargetType::TaskInstID,
                                           Task(120101).ID, {}, 0, 0);
  // The route has no spot 77, neither for this box nor for the island above. Each of the two must
  // leave at least one entry in the log.
  box.Position = 77;
  RecordEvents::OnGetBoxInstData(box);
  EXPECT_GE(Logged().size(), 2u);
  TaskInst& stranger = *Create<TaskInst>();
  // A task with an unknown number must not stop the board from being built; it is logged and gets
  // no item.
  stranger.ID = stranger.ProtoID = 777'777;
  stranger.TribeInstID = Tribe().ID;
  TaskInfo::UpdateInst(stranger);
  RecordEvents::OnGetTaskInstData(stranger);
  TaskBoard().InitialTaskList();
  EXPECT_FALSE(Logged().empty());
  EXPECT_FALSE(TaskBoard().FindTaskItem(stranger.ProtoID));
  EXPECT_EQ(TaskBoard().CurIslandItems().size(), 2u);
  EXPECT_FALSE(IsShown("RootBox"));
}

TEST_F(Routes, AnotherHolderOfAnIslandCostsAFixedPriceOfAHundredDiamonds) {
  PutToSea("grown");
  const IslandInst& island = *OpenIsland(true).MyInst();
  const std::string holder = island.TribeName;
  // One diamond too few, then just enough. The order matters, because after the change at 100 the
  // name would differ from the first holder's in any later round.
  for (const int diamonds : {99, 100}) {
    Tribe().Diamond = diamonds;
    Hand::Find("UIIslandTribeInfo")->Get<UIGameBehavier>()->Call("OnClickResetPKTribe2");
    AwaitReplies();
    EXPECT_EQ(island.TribeName != holder, diamonds == 100);
  }
}

TEST_F(Routes, ANamePlateCountsDownAndRaisesAnEventAtTheEnd) {
  PutToSea("grown");
  UIRootBoxTitle& plate = *OpenIsland(true).GetBelow<UIRootBoxTitle>();
  int ends = 0;
  Listener listener;
  listener.Listen(plate.OnCountdownFinish, [&ends] { ++ends; });
  // The countdown takes 2 seconds. It is still running after 1.5, and after 4.5 it must have
  // raised its event once and not again.
  plate.UpdateCountdown("", 2);
  Run(1.5f);
  EXPECT_EQ(ends, 0);
  Run(3);
  EXPECT_EQ(ends, 1);
}

TEST_F(Routes, TheHolderOfAnIslandCanBeVisitedAndAttackedAndHasABoss) {
  PutToSea("grown");
  const std::string holder = OpenIsland(true).MyInst()->TribeName;
  Click("UIIslandTribeInfo/UIBtnVisit");
  AwaitHome();
  Snap("HoldersHome");
  EXPECT_EQ(Read("UILabelTribeName"), holder);
  ClickSoon("UIBtnStartBattle");
  AwaitFight();
  EXPECT_EQ(Ticket().CurCombatType, CombatType::Island);
  // Lets the battle run for a moment before the defenders are searched for their boss.
  PlayFor(3);
  Snap("HoldersBoss");
  EXPECT_TRUE(std::ranges::any_of(Battle().TotalAvatarList[DefendingTeam].Units(),
                                  [](const Avatar* each) { return each->MyAvatarType() == AvatarType::Boss; }));
  WinAndReturn();
}

// A free island pays tribute. If another tribe holds the island, the player can ask for another opponent, or fight.
TEST_F(Routes, AFreeIslandShowsItsTributeAndAHeldOneCanGetAnotherHolder) {
  PutToSea("grown");
  OpenIsland(false);
  Snap("FreeIsland");
  EXPECT_EQ(Read("UILabelTribute"), "60");
  // Opening the menu must hide the island's panel, and the second tap closes the menu again.
  Tap("BtnPorts/UIBtnIcon");
  EXPECT_FALSE(IsShown("UIPopIslandInfo")) << "it would cover the menu";
  Tap("BtnPorts/UIBtnIcon");

  // A reference to the record in the model, so the later checks see the new holder without another
  // search.
  const IslandInst& island = *OpenIsland(true).MyInst();
  Snap("HeldIsland");
  EXPECT_FALSE(IsShown("UIPopIslandInfo"));
  EXPECT_GT(std::stoi(Read("UIIslandTribeInfo/UILabelPoint")), 0);
  const std::string holder = island.TribeName;
  const int diamonds = Tribe().Diamond, price = std::stoi(Read("UIPriceReset"));
  Tap("UIBtnDiamondReset");
  EXPECT_NE(island.TribeName, holder);
  EXPECT_EQ(Read("Plate/UILabelTitle"), island.TribeName);
  EXPECT_EQ(Tribe().Diamond, diamonds - price);

  sandbox.Tell("game refusing");
  // While the refused request is under way, a waiting sign is shown. The name plate has to come
  // back afterwards, or the island could no longer be tapped.
  TaskBoard().FindIslandItem(island.ID)->RefreshPKTribe(IfTooEarly::PayDiamonds);
  EXPECT_TRUE(IsShown("EffectWaiting"));
  AwaitShown("Plate");
  sandbox.Tell("game good");
  Logged();

  Tap("Plate/UISpriteBG");
  Click("UIBtnBattle");
  AwaitFight();
  EXPECT_EQ(Ticket().CurCombatType, CombatType::Island);

  // After this victory, no island of the player is held by another tribe. So on the next day, another tribe takes one
  // of them.
  WinAndReturn();
  const auto is_one_held = [] {
    return std::ranges::any_of(Tribe().IslandInstList(), [](const IslandInst* each) { return each->TargetID > 0; });
  };
  EXPECT_FALSE(is_one_held());
  CommonNetwork::Instance->ReturnToLogin();
  OpenLoginBox();
  // The clock moves on by a day while the player is logged out, so the loss of the island is part
  // of what the next login brings.
  sandbox.Tell("game clock 86400");
  ClickSoon("BtnLogin");
  ClickSoon("BtnEnterGame");
  AwaitHome();
  EXPECT_TRUE(is_one_held());
  ClickSoon("BtnCombat");
  Run(0.5f);
  Snap("LostIsland");
  EXPECT_EQ(Read("Combat/UILabelTitle"), Texts::Get("LostIsland"));
}

}  // namespace
