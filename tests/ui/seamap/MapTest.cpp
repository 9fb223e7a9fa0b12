/*
 * Tests the sea map itself: its view, fog, icons, side menus, and the ways into it and out of it.
 * After PutToSea a test moves or zooms the view and asks the fog whether a place is clear, or it
 * works with the panels around the map. The fog closes before a battle or a visit and opens again
 * afterwards, so several tests change how the server answers in order to stop at a point in
 * between. Places come from the table of tasks as optional values, which the tests dereference
 * because the tasks they name have one. Numbers such as diamonds are compared before and after a
 * purchase.
 */
#include "app/panels/UIManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/social/FriendInst.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "platform/draw/Screen.h"
#include "platform/ui/touch/Touches.h"
#include "tests/ui/seamap/AtSea.h"
#include "ui/seamap/activities/UIActivitiesBoard.h"
#include "ui/seamap/map/BossButtons.h"
#include "ui/seamap/map/UITaskLeftMenu.h"
#include "world/HomeManager.h"

namespace {

class SeaChart : public AtSea {};

TEST_F(SeaChart, OpensAtTheNextChapterAndCoversOtherPlacesWithFog) {
  PutToSea("young");
  Snap("Young");
  EXPECT_FALSE(IsShown("CountPlate")) << "the tribe has no boss";
  const UIFogBoard& fog = *TaskBoard().CurFogBoard();
  EXPECT_TRUE(IsShown("Task1101/Arrow"));
  // The view has to contain the first chapter when the map opens. The fog is clear there and also
  // 380 units to the right, but not at the chapter and the port that come later.
  EXPECT_TRUE(View().View().Contains(*UITaskBoard::PlaceOfTask(1101)));
  EXPECT_TRUE(fog.IsClearAt(*UITaskBoard::PlaceOfTask(1101) + Vec2{380, 0}));
  EXPECT_FALSE(fog.IsClearAt(*UITaskBoard::PlaceOfTask(1102)));
  EXPECT_FALSE(fog.IsClearAt(*UITaskBoard::PlaceOfTask(1201)));

  View().MoveTo({3000, 3000});
  EXPECT_LT(View().Center().x, 1000);  // the view cannot move far beyond the open part of the map
  OpenTask(1301);
  EXPECT_EQ(Read("LableWarningText"), "部落达到6级后开放");

  // The view must not drift while the map is closed, so its centre is compared again after two
  // seconds at home.
  const Vec2 left_at = View().Center();
  Tap("UIBtnBackToHome");
  EXPECT_FALSE(IsShown("UITaskBoard") || TaskBoard().IsOpened());
  Run(2);
  EXPECT_EQ(View().Center(), left_at);
}

TEST_F(SeaChart, SendsNoRequestThatTheServerRefuses) {
  std::vector<std::string> refused;
  Listener listener;
  // Listens before the map is opened, because the requests in question are sent while it opens.
  // Failures without an answer do not count, since there the server has refused nothing.
  listener.Listen(Requests::OnRequestFailed, [&](NetProtocol request, const Requests::Failure& failure) {
    if (failure.IsAnswered) refused.emplace_back(request.Name());
  });
  PutToSea("grown");
  EXPECT_THAT(refused, testing::IsEmpty());
}

TEST_F(SeaChart, PointsAtTheChapterOfALevelThatANewGradeHasOpened) {
  Enter("grown");
  // With grade 1 there is no open level to point at. The true grade is put back while the map is
  // closed, so the arrow has to come from opening it again.
  const int grade = std::exchange(Tribe().Grade, 1);
  Tap("BtnMap");
  EXPECT_FALSE(IsShown("Arrow"));
  Tap("UIBtnBackToHome");
  Tribe().Grade = grade;
  Tap("BtnMap");
  EXPECT_TRUE(IsShown("Arrow"));
}

TEST_F(SeaChart, CanRequestTheTasksBelowATaskAgainAndClearTheirFog) {
  constexpr int LastLevel = 110105, FirstPort = 1201, ItsIsland = 120101, SecondPort = 1202;
  PutToSea("grown");
  std::vector<int> fetched;
  Listener listener;
  listener.Listen(RecordEvents::OnGetTaskInstData, [&fetched](TaskInst& task) { fetched.push_back(task.ProtoID); });
  UITaskBoard::RefreshInstDataByParent(FirstPort);
  AwaitReplies();
  // Stops the test here if too little has arrived, because the next line reads two elements.
  ASSERT_GE(fetched.size(), 2u);
  // The order counts too: first the island below the port, then the next port.
  EXPECT_EQ(std::pair(fetched[0], fetched[1]), std::pair(ItsIsland, SecondPort));

  // The number is made up and set on the port by hand. Searching for it among the islands must
  // find nothing, so the type has to match as well as the tribe.
  Task(SecondPort).CurEnermyTribeID = 77;
  EXPECT_EQ(TaskBoard().FindTaskItemByEnermyID(TaskType::Port, 77), TaskBoard().FindTaskItem(SecondPort));
  EXPECT_FALSE(TaskBoard().FindTaskItemByEnermyID(TaskType::Island, 77));

  UIFogBoard& fog = *TaskBoard().CurFogBoard();
  // Covers the whole map first, as the half size doubled is the full size. Otherwise a place might
  // be clear already and prove nothing.
  fog.CreateOverMap(UITaskDrag::PicSizeHalf * 2);
  // Clears one step down: the first port lies directly below this level, while the second lies
  // below the first port and stays covered.
  TaskBoard().ClearFogsByParent(LastLevel);
  EXPECT_TRUE(fog.IsClearAt(*UITaskBoard::PlaceOfTask(FirstPort)));
  EXPECT_FALSE(fog.IsClearAt(*UITaskBoard::PlaceOfTask(SecondPort)));
}

TEST_F(SeaChart, UnlocksAnIconWhenTheTribeReachesItsGrade) {
  PutToSea("young");
  EXPECT_TRUE(IsShown("Task1301/UISpriteLock"));
  sandbox.Tell("game give 7 3000");  // gives the tribe 3000 points of experience
  // The experience reaches the game in a message from the server, so the grade rises some time
  // after the command. The lock must then go without the map being opened again.
  Await([] { return Tribe().Grade >= 6; });
  EXPECT_FALSE(IsShown("Task1301/UISpriteLock"));
  Run(1);
  Snap("NewGrade");
}

TEST_F(SeaChart, GlidesOnAfterADragUnlessTheFingerHasRested) {
  PutToSea("sailor");
  // Returns how far the centre has moved from the first chapter. Each call starts there again, so
  // the two results can be compared.
  const auto swipe = [](float rest) {
    View().MoveTo(*UITaskBoard::PlaceOfTask(1101));
    Vec2 finger = Screen::Pixels() * 0.5f;
    Touches::Handle({.What = InputEvent::Kind::Press, .Position = finger});
    for (int step = 0; step < 6; ++step) {
      Frame();
      // Divides by the scale of the screen, so that a step is 20 units on the map at any
      // resolution. The finger goes left, which moves the view to the right and makes the result
      // positive.
      finger.x -= 20 / Screen::UnitsPerPixel();
      Touches::Handle({.What = InputEvent::Kind::Move, .Position = finger});
    }
    Run(rest);
    Touches::Handle({.What = InputEvent::Kind::Release, .Position = finger});
    Run(2);
    return View().Center().x - UITaskBoard::PlaceOfTask(1101)->x;
  };
  // The first of the six steps only begins the drag, so the map moves by five steps of 20 units. Then it stops, because
  // the finger rests before it is lifted.
  EXPECT_NEAR(swipe(0.3f), 100, 0.1);
  // Lifted in motion, the finger leaves the map gliding well past the 100 units of the drag
  // itself.
  EXPECT_GT(swipe(0), 300);
  // The finger was pressed in the middle of the view, where the chapter lies, but a drag must not
  // count as a tap on it.
  EXPECT_FALSE(IsShown("UIChildTaskBoard"));
}

TEST_F(SeaChart, CanBeZoomedWithWheelAndPinchWithinLimits) {
  PutToSea("sailor");
  View().MoveTo(*UITaskBoard::PlaceOfTask(1101));
  const auto roll = [](float steps) {
    // An empty string means that the movement of the wheel has reached the icon.
    EXPECT_EQ(Hand::Roll(IconOf(1101), steps), "");
    Run(0.5f);
    return View().CurScale();
  };
  EXPECT_FLOAT_EQ(roll(0.25f), 1);  // too little to zoom, but it counts for the next movement of the wheel
  // The 0.25 from before and this 0.75 make one full step, which raises the scale from 1 to 1.25.
  // Nine steps then stop at the upper limit of 1.5, and nine back at the lower one of 0.75.
  EXPECT_FLOAT_EQ(roll(0.75f), 1.25f);
  EXPECT_FLOAT_EQ(roll(9), 1.5f);
  EXPECT_FLOAT_EQ(roll(-9), 0.75f);
  // Zooming over the chapter in the centre leaves the centre where it was.
  EXPECT_EQ(View().Center(), *UITaskBoard::PlaceOfTask(1101));
  for (const auto& [name, place] : {std::pair("North", Vec2{900, 500}),
                                    {"South", {900, -750}},
                                    {"West", {-900, -700}},
                                    {"NorthWest", {-900, 600}}}) {
    View().MoveTo(place);
    Frame();
    Snap(name);
  }
  View().MoveTo(*UITaskBoard::PlaceOfTask(1101));
  // The pinch starts from the scale of 0.75 that the wheel has left. It ends near 1.15, and two
  // fingers on the icon must not open the chapter.
  EXPECT_EQ(Hand::Pinch(IconOf(1101), 150 * Screen::UnitsPerPixel()), "");
  EXPECT_FALSE(IsShown("UIChildTaskBoard"));
  EXPECT_NEAR(View().CurScale(), 1.15f, 0.1f);
}

TEST_F(SeaChart, ClosesItsFogForBattlesAndVisitsAndOpensItAgain) {
  PutToSea("sailor");
  const UIFogBoard& fog = *TaskBoard().CurFogBoard();
  OpenTask(20001);
  const Vec2 tower = *UITaskBoard::PlaceOfTask(20001);
  // The server refuses the battle, so the fog that has closed for it must open again once the
  // warning is shown.
  sandbox.Tell("game refusing");
  Click("UIBtnBattle");
  Await([&] { return IsShown("LableWarningText") && !IsShown("Cover"); });
  EXPECT_TRUE(fog.IsClearAt(tower));
  sandbox.Tell("game good");
  Logged();

  // Kept in a variable of its own, because the iterator found in the next line must refer to a
  // list that still exists.
  const auto islands = Tribe().IslandInstList();
  // Looks for an island with a target tribe, as there must be somebody to visit. The tribe
  // "sailor" has to own one, since the result is used directly.
  IslandInst& held = **std::ranges::find_if(islands, [](const IslandInst* each) { return each->TargetID > 0; });
  TribeMessages::SubmitGetTribeByID(held.TargetID);
  AwaitReplies();
  TaskBoard().OnClickVisitTribe(held.TargetID, &held);
  // Waits until fog covers the tower or a square beside it. The fog covers a few squares at a time. In the frame in
  // which it has covered the last ones, it is removed again. If the tower is among the last ones, the test never sees
  // it covered, but it sees a square beside it.
  const Vec2 square{UIFogBoard::FogSize, 0};
  Await([&] { return !fog.IsClearAt(tower) || !fog.IsClearAt(tower + square) || !fog.IsClearAt(tower - square); });
  AwaitHome();
  EXPECT_FALSE(TaskBoard().IsOpened());
  EXPECT_EQ(HomeManager::Instance->TribeInstID(), held.TargetID);
  // The map is closed by now, but its fog must have opened again, or the next voyage would start
  // covered.
  EXPECT_TRUE(fog.IsClearAt(tower));
}

TEST_F(SeaChart, StaysCoveredWhenTheWindowBecomesWiderWhileTheFogIsClosed) {
  PutToSea("sailor");
  OpenTask(20001);
  // Without any answer to the battle request the fog stays closed, which gives the test time to
  // change the window.
  sandbox.Tell("game silent");
  Click("UIBtnBattle");
  Run(3);
  Screen::Open({.Width = 2560, .Height = 768, .OpensWindow = false});
  Run(0.2f);
  Snap("Widened");
  const Rect view = View().View();
  // Samples the fog every 64 units from the left edge of the wide view to the right one, at the
  // height of its centre. One clear sample would be a gap.
  for (float x = view.x; x < view.x + view.width; x += 64) {
    EXPECT_FALSE(TaskBoard().CurFogBoard()->IsClearAt({x, View().Center().y})) << x;
  }
}

TEST_F(SeaChart, ReturnsToThePlayersOwnTribeAfterAVisit) {
  PutToSea("sailor");
  TaskBoard().OnClickVisitTribe(Tribe().FriendInstList().front()->ProtoID, nullptr);
  Await([] { return !TaskBoard().IsOpened(); });
  AwaitHome();
  // Opening the map during the visit must lead back to the player's own tribe, which the next line
  // checks.
  Tap("BtnMap");
  EXPECT_TRUE(Common::CheckCurrentMyTribe());
  Tap("BtnBosses/UIBtnIcon");
  // Clicks all bosses, because one of them lacks power and his click opens the offer to buy it.
  for (const UIBtnTaskWarrior* boss : TaskBoard().Object().AllBelow<UIBtnTaskWarrior>()) boss->UIBtnIcon->Click();
  const int diamonds = Tribe().Diamond;
  Tap("UIBtnOne");
  EXPECT_LT(Tribe().Diamond, diamonds);
  // Closes the side menu first, so that the button for home can be used after it.
  Back();
  Run(1);
  Tap("UIBtnBackToHome");
  EXPECT_FALSE(TaskBoard().IsOpened());
  // This button belongs to a visit, so it must be gone once the player is in his own home.
  EXPECT_FALSE(IsShown("UIBtnBackHome"));
}

TEST_F(SeaChart, ShowsTheWorldBossAfterAVisit) {
  Enter("sailor");
  VisitAFriend();
  Tap("BtnMap");
  OpenTask(1401);
  // The panel has one text for players who are not at home. After the visit it must show another.
  EXPECT_NE(Read("UIWorldBossInfo/UILabelInfoTips"), Texts::Get("OnlyAtHome"));
  Snap("WorldBossAfterVisit");
}

TEST_F(SeaChart, OpensOneSideMenuAtATimeWhoseEntriesOpenPorts) {
  PutToSea("sailor");
  EXPECT_TRUE(IsShown("BtnPorts/UISpriteBG"));  // the badge on the button
  Tap("BtnBosses/UIBtnIcon");
  // Opening the second menu must close the first, whose entries are looked for in the next line.
  Tap("BtnPorts/UIBtnIcon");
  EXPECT_FALSE(IsShown("PrefabUIBtnTaskWarrior"));
  Snap("PortMenu");
  Tap("TaskButton/UISpriteIcon");
  EXPECT_TRUE(IsShown("UIPortEventInfoCarrier"));
}

TEST_F(SeaChart, CountsThePortsWithAnEventOnASideButton) {
  PutToSea("sailor");
  // Builds the button alone, without the menu around it. A frame has to pass before it is filled.
  UITaskLeftBtn& button = *Build("<UITaskLeftBtn/>").Get<UITaskLeftBtn>();
  Frame();
  button.Create(TaskType::Port);
  EXPECT_EQ(button.Nums(), 4);
}

TEST_F(SeaChart, SellsABossHisMissingPower) {
  PutToSea("sailor");
  // Of the two bosses one has full power, which is the first number.
  EXPECT_EQ(Read("BtnBosses/UILabelCount"), "1/2");
  LetPass(7200);  // waits while the boss recovers half of his power
  Tap("BtnBosses/UIBtnIcon");
  // Both are clicked, whatever their order: the one with full power causes the warning, and the
  // other opens the offer with the price.
  for (const UIBtnTaskWarrior* boss : TaskBoard().Object().AllBelow<UIBtnTaskWarrior>()) boss->UIBtnIcon->Click();
  Run(0.5f);
  Snap("BossList");
  EXPECT_EQ(Read("LableWarningText"), Texts::Get("NoNeedToAddPower")) << "one of the two bosses has full power";
  // Reads the price from the offer after two hours of recovery, so it covers only the power still
  // missing.
  const int price = std::stoi(Read("UIPriceProduct")), diamonds = Tribe().Diamond;
  EXPECT_EQ(price, 3);
  Tap("UIBtnOne");
  EXPECT_EQ(Tribe().Diamond, diamonds - price);
  AwaitReplies();
  EXPECT_EQ(Tribe().Diamond, diamonds - price) << "the server has taken the same price";
  EXPECT_EQ(Read("BtnBosses/UILabelCount"), "2/2");

  // The first step back closes the side menu and leaves the map open. The second one closes the
  // map.
  Back();
  Run(1);
  EXPECT_FALSE(IsShown("PrefabUIBtnTaskWarrior"));
  EXPECT_TRUE(TaskBoard().IsOpened());
  Back();
  Run(1);
  EXPECT_FALSE(TaskBoard().IsOpened());
}

TEST_F(SeaChart, ShowsHowMuchPowerAWarriorHas) {
  PutToSea("sailor");
  AvatarInst& warrior = *Tribe().FindAvatarInstByProtoID(100500);
  // A quarter of the maximum gives the 25% in the label.
  warrior.Power = warrior.MaxPower() / 4;
  auto* icon = UIManager::Add<UITaskWarriorIcon>(warrior);
  EXPECT_EQ(Read("UITaskWarriorIcon/UILabelCountdown"), "25%");
  // Fills the same icon from the table row and not from a warrior of the tribe. It then shows a
  // lock, and the slider for power is hidden.
  icon->Create(*warrior.MyData());
  EXPECT_TRUE(IsShown("UITaskWarriorIcon/UISpriteLock"));
  EXPECT_FALSE(IsShown("UITaskWarriorIcon/UISliderPower"));
}

TEST_F(SeaChart, ListsEachKindOfEventOnce) {
  Enter("sailor");
  Tap("PrefabUIBtnEvent/UIBtnIcon");
  Tap("PrefabUIBtnSeaEvents/UIBtnIcon");
  Run(1);
  Snap("Events");
  const std::vector<UIEventTypeItem*> rows = Engine::Root().AllBelow<UIEventTypeItem>();
  ASSERT_EQ(rows.size(), 5u);  // of the types WorldBoss, Group, Elite, ThreeStar and Boss
  // Although the test started at home, this must close the board, open the map and centre it on
  // the world boss.
  Tap("UIBtnGoto");
  EXPECT_FALSE(IsShown("UIActivitiesBoard"));
  EXPECT_EQ(View().Center(), *UITaskBoard::PlaceOfTask(1401));
}

TEST_F(SeaChart, ShowsTheWayToABossUntilHeLeaves) {
  constexpr int Hunt = 1402;
  Enter("sailor");
  // Opens the board of events and returns the button of its last row, the one for the boss. The
  // result is null when that row has no button, so callers have to check it.
  const auto way_to_boss = [this] {
    Tap("PrefabUIBtnEvent/UIBtnIcon");
    Tap("PrefabUIBtnSeaEvents/UIBtnIcon");
    Run(1);
    return Engine::Root().AllBelow<UIEventTypeItem>().back()->Object().GetBelow<Button>();
  };
  Button* way = way_to_boss();
  ASSERT_TRUE(way);
  way->Click();
  Run(1);
  Snap("WayToBoss");
  EXPECT_EQ(View().Center(), *UITaskBoard::PlaceOfTask(Hunt));
  // Returns from the map to home, because the way to the board begins at a button there.
  Back();
  // Two hours later the boss has left. His row has no button any more, so the search finds none.
  LetPass(7200);
  EXPECT_FALSE(way_to_boss());
}

}  // namespace
