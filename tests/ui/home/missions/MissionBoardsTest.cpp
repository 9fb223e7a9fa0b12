/*
 * Drives the panels that list missions and compares their rows, buttons and texts with the
 * progress of the missions behind them. Most tests first change the mission tables, then enter the
 * game, report progress with DoMissionAction, and claim rewards by clicking. The order counts:
 * missions must be in the tables before the player enters, and replies must have arrived before a
 * balance is read. Rows appear on a panel bit by bit, so tests wait for a row or an order instead
 * of looking at once. Low IDs from 9000 on belong to missions made for a test.
 */
#include "app/openers/HomeOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/panels/UIManager.h"
#include "missions/MissionManager.h"
#include "net/protocol/messages/BattleMessages.h"
#include "tests/ui/home/missions/AtBoards.h"
#include "ui/home/hud/UIPopTribeUpgrade.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/home/missions/UIMissionEventBoard.h"

namespace {

class MissionBoards : public AtBoards {
 protected:
  // Allows a deviation of less than two units, because a scrolling list does not have to stop
  // exactly in the middle.
  static bool IsInTheMiddle(const std::string& row) {
    return std::abs(Hand::Find(row)->WorldPosition().x - Middle().x) < 2;
  }
  static Vec3 Middle() { return Hand::Find("Ribbon")->WorldPosition(); }
  // Reports a payment for this tribe and waits until the game knows of it. The condition is also
  // true after an earlier payment, so the wait is meaningful just for a tribe that has not paid
  // yet.
  void Pay() {
    sandbox.Tell(FormatText("game pay d60,6,1,{0},123", Tribe().ID));
    Await([] { return Tribe().PaymentCount > 0; });
  }
  void OpenFromTopRow(const std::string& entry) {
    ClickSoon(entry + "/UIBtnIcon");
    Run(1.5f);
  }
};

// One mission has three goals, one after the other: 2, 5 and 8 actions. Each has a reward of its own.
TEST_F(MissionBoards, EachStarHasItsOwnGoalAndReward) {
  // Removes the game's own main missions, so that the order checked below consists of the two test
  // missions alone.
  Without({MissionType::Main});
  AddGoal(9001, MissionType::Main, R"(TotalCount="9" Star1="9")");
  AddGoal(9002, MissionType::Main,
          R"(TotalCount="2" Star1="2" Star2="5" Star3="8" ResourceID1="1" ResourceNum1="11" ResourceID2="1"
             ResourceNum2="22" ResourceID3="1" ResourceNum3="33" Info="做 {0} 次")");
  Enter("young");
  // Reaches the first goal before the panel opens. That puts mission 9002, which can be claimed,
  // ahead of 9001, although its ID is higher.
  Live(9002)->DoMissionAction(2);
  ClickSoon("PrefabUIBtnMainMission/UIBtnIcon");
  AwaitOrder("PrefabUIMainMission/ItemRoot", "Mission9002 Mission9001");
  EXPECT_EQ(Read("UILabelTitle"), "主线任务");

  // The goals are totals, not separate counts. The first pass adds 2 - 2 = 0 actions, as they were
  // done above, the second 5 - 2 = 3, and the third 8 - 5 = 3.
  for (const auto& [goal, reward] : {std::pair(2, 11), {5, 22}, {8, 33}}) {
    EXPECT_EQ(Read("Mission9002/UILabelInfo"), FormatText("做 {0} 次", goal));
    EXPECT_EQ(Read("Mission9002/UILabelNums"), std::to_string(reward));
    Live(9002)->DoMissionAction(goal - Record(9002)->FinishCount);
    Frame();
    // Reaching a goal must not switch the row to the next star. The reward that can be claimed
    // stays on show until the player has taken it.
    EXPECT_EQ(Read("Mission9002/UILabelNums"), std::to_string(reward));
    const int diamonds = Tribe().Diamond;
    ClickSoon("Mission9002/UIBtnConfirm");
    TakeRewards();
    EXPECT_EQ(Tribe().Diamond, diamonds + reward);
  }
  // After the third star there is no further goal, so the row shows a mark instead of a reward or
  // a button.
  EXPECT_TRUE(IsShown("Mission9002/UISpriteFinished"));
  EXPECT_FALSE(IsShown("Mission9002/RewardRoot"));
  EXPECT_FALSE(IsShown("Mission9002/UIBtnGo"));
}

TEST_F(MissionBoards, RowsAreAddedAndRemovedWhileTheListIsOpen) {
  Without({MissionType::Daily});
  AddGoal(9001, MissionType::Daily, R"(TotalCount="1" ResourceID1="4" ResourceNum1="1")");
  AddGoal(9002, MissionType::Daily, R"(TotalCount="1")");
  AddGoal(9003, MissionType::Daily, R"(TotalCount="1")");
  // Names 9001 as its parent, so its row is missing at first and appears once the reward of 9001
  // has been claimed.
  AddGoal(9004, MissionType::Daily, R"(TotalCount="1" ParentID="9001")");
  Enter("young");
  UIManager::ShowUIMissionBoard(MissionType::Daily);
  Frame();
  Live(9003)->DoMissionAction(1);  // finishes the mission before its row has appeared on the board
  Live(9003)->GetReward(false);
  AwaitOrder("PrefabUIDailyMission/ItemRoot", "Mission9001 Mission9002");

  Live(9001)->DoMissionAction(1);
  ClickSoon("Mission9001/UIBtnConfirm");
  TakeRewards();
  AwaitOrder("PrefabUIDailyMission/ItemRoot", "Mission9002 Mission9004");
  Run(1.5f);
  // The remaining rows have closed the gap: 9002 has moved up to the top, and the new row stands
  // 160 units below it.
  EXPECT_EQ(Hand::Find("Mission9002")->Position.y, 0);
  EXPECT_EQ(Hand::Find("Mission9004")->Position.y, -160);
}

TEST_F(MissionBoards, TheGoButtonLeadsFromTheSeaMapBackToTheVillage) {
  Without({MissionType::Daily});
  // In a new tribe "guided", the first daily mission is already achieved. Here, that is mission 9000, so mission 9001
  // is still open.
  AddGoal(9000, MissionType::Daily, R"(TotalCount="1")");
  AddMission(R"(ID="9001" Type="3" TotalCount="1" PrefabName="MissionCheckIn")");
  Enter("guided");
  ClickSoon("BtnMap");
  Await([] { return Common::Instance->CurGameState() == Common::GameState::Map; });
  Run(2);
  Snap("ListAtSea");
  ClickSoon("PrefabUIBtnDailyMission/UIBtnIcon");
  ClickSoon("Mission9001/UIBtnGo");
  // The mission is done in the village, so the guiding hand has to begin with the button that
  // leaves the sea map. Following it from there must achieve the mission.
  EXPECT_EQ(TapHand(), "UIBtnBackToHome");
  FollowHandUntilAchieved(9001);
}

TEST_F(MissionBoards, PowerAndVipGiftsCanBeClaimedOnTheEventPanel) {
  Enter("grown");
  OpenFromTopRow("PrefabUIBtnEvent");
  const int power = Tribe().Power;
  ClickSoon("Mission6101/UIBtnConfirm");
  TakeRewards();
  EXPECT_GT(Tribe().Power, power);
  EXPECT_EQ(Read("Mission6101/UILabelFinished"), "已领取");

  // Changes to the VIP gifts within the same panel. The row of the daily meal has to disappear,
  // and a gift whose condition is not met shows that it cannot be claimed.
  ClickSoon("PrefabUIBtnVipGift/UIBtnIcon");
  AwaitShown("Mission7003/IconCanNotGetReward");
  EXPECT_FALSE(IsShown("Mission6101"));
  Live(7001)->DoMissionAction(1);
  ClickSoon("Mission7001/UIBtnConfirm");
  TakeRewards();
  EXPECT_EQ(Read("Mission7001/UIBtnConfirm"), "已领取");
  // The button stays visible as a label for the claimed gift, so it must be disabled, or it would
  // invite a second claim.
  EXPECT_FALSE(Hand::Find("Mission7001/UIBtnConfirm")->Get<Button>()->IsEnabled());
}

TEST_F(MissionBoards, TheDisplayCanOpenMissionPanelsWithoutMenuEntries) {
  Enter("grown");
  for (const auto& [operation, panel] : {std::pair{"OnClickDailyReward", "PrefabUIMissionSevenDays"},
                                         {"OnClickFirstPay", "UIMissionFirstPay"},
                                         {"OnClickMailBox", "UIMailBox"}}) {
    // Calls the operations by name, as there is no entry on the screen to click. A renamed
    // operation would therefore show up here and not when compiling.
    UITribeInfo::Instance->Call(operation);
    AwaitShown(panel);
  }
}

TEST_F(MissionBoards, OnlyOneAnimationIsShownForSeveralNewMissions) {
  AddGoal(9001, MissionType::Task, R"(TotalCount="1")");
  Enter("young");
  Templates::Declare("Token", R"(<Sprite Name="Token" Width="40" Height="40"/>)");
  const SceneObject& button = Build(R"(<UIMissionButton PrefabMissionItem="Token"/>)");
  // Reports the same new mission twice within one frame. The button may still get just one token
  // as its child, and this has to be gone after 0.3 seconds.
  for (int times = 0; times < 2; ++times) MissionManager::OnMissionInsert(*Live(9001));
  Frame();
  EXPECT_EQ(button.ChildCount(), 1);
  Run(0.3f);
  EXPECT_EQ(button.ChildCount(), 0);
}

TEST_F(MissionBoards, AnEventButtonShowsTheIconOfItsRow) {
  // Opens a single item without its board, so the icon can come from nowhere but the row passed to
  // Create.
  UIEventBoardItem& item = Open<UIEventBoardItem>();
  PromotionData row;
  row.Icon = "ButtonGold";
  item.Create(row);
  EXPECT_EQ(Hand::Find("UIBtnClick")->Get<Button>()->NormalSprite(), "ButtonGold");
}

// Missions 8111 to 8113 are the tasks of the first day (8110), and 8121 belongs to the second day.
TEST_F(MissionBoards, TheRewardOfADayCanBeClaimedAfterItsThreeTasks) {
  Enter("young");
  // One action completes mission 8112, but 8113 needs two and therefore reads "[1/2]" below.
  Live(8112)->DoMissionAction(1);
  Live(8113)->DoMissionAction(1);
  OpenFromTopRow("UIBtnSevenDays");
  EXPECT_EQ(Order("Mission8110/TaskRoot_SevenDays"), "Mission8111 Mission8112 Mission8113");
  EXPECT_TRUE(IsShown("Mission8110/BgGuang"));
  EXPECT_EQ(Read("Mission8113/UILabelCount"), "[1/2]");
  EXPECT_FALSE(IsShown("Mission8121/UIBtnGo"));
  ClickSoon("Mission8112/UIBtnConfirm");
  TakeRewards();
  EXPECT_EQ(Read("Mission8112/UIBtnConfirm"), "已领取");
  ClickSoon("Mission8113/UIBtnGo");
  Run(1);
  // The Go button closes the panel to make way for the task, which is why it is opened again
  // later.
  EXPECT_FALSE(IsShown("Mission8110"));

  // Completes the two open tasks. Their own rewards remain unclaimed, and the reward of the day is
  // available all the same: it depends on finished tasks, not on claimed ones.
  Live(8111)->DoMissionAction(1);
  Live(8113)->DoMissionAction(1);
  OpenFromTopRow("UIBtnSevenDays");
  const int diamonds = Tribe().Diamond;
  Snap("DayWon");
  ClickSoon("Mission8110/BtnDay");
  TakeRewards();
  EXPECT_EQ(Tribe().Diamond, diamonds + 30);
  EXPECT_EQ(Read("Mission8110/BtnDay"), "已领取");
}

TEST_F(MissionBoards, TheRowOfTodayIsHighlightedInTheMiddle) {
  Enter("young");
  // Moves the missions of the seven days two days into the past, which makes today the third day,
  // mission 8130. Start and end move together, so each mission keeps its length.
  for (int id = 8110; id <= 8170; id += 10) Record(id)->CreateTimeOA -= 2, Record(id)->ExpireTimeOA -= 2;
  OpenFromTopRow("UIBtnSevenDays");
  Await([] { return IsInTheMiddle("Mission8130"); });
  Snap("ThirdDay");
  EXPECT_TRUE(IsShown("Mission8130/BgGuang"));
  EXPECT_TRUE(IsShown("Mission8132/UIBtnGo"));
  // The second day is over. Its tasks can no longer be started, and its reward is marked as
  // expired instead of offering a button.
  EXPECT_FALSE(IsShown("Mission8122/UIBtnGo"));
  EXPECT_FALSE(IsShown("Mission8120/BtnDay"));
  EXPECT_EQ(Read("Mission8120/UILabelFinished"), "已过期");
}

TEST_F(MissionBoards, AnExpiredMissionIsNotShownAsClaimed) {
  Enter("young");
  // Shifts start and end by eight days, so the mission has ended without being finished or
  // claimed. The text must say "expired", which is easily confused with "claimed", as neither
  // leaves anything to do.
  Record(8201)->CreateTimeOA -= 8;
  Record(8201)->ExpireTimeOA -= 8;
  UIManager::ShowUIUpgradeMissionBoard();
  AwaitShown("Mission8202/IconCanNotGetReward");
  EXPECT_EQ(Read("Mission8201/UIBtnConfirm"), "已过期");
}

TEST_F(MissionBoards, AGoalContainsTheNameOfItsTargetIfThereIsOne) {
  // In the texts, {0} is the number and {1} the name of the target. Where the name comes from
  // depends on the type of the mission: target 110102 has one name for Explorer and another for
  // Boat. If no name is found, as for 424242, the text stays as it is, including its placeholders.
  const std::tuple<MissionType, int, std::string> cases[] = {{MissionType::NewCrops, 3101, "3 谷子"},
                                                             {MissionType::NewCrops, 424242, "{0} {1}"},
                                                             {MissionType::Explorer, 110102, "3 沉船礁"},
                                                             {MissionType::Boat, 110102, "3 浅滩"},
                                                             {MissionType::Boat, 1000, "{0} {1}"}};
  int id = 9000;
  for (const auto& [type, target, text] : cases) {
    AddGoal(++id, type, "TargetID=\"" + std::to_string(target) + R"(" TotalCount="3" Info="{0} {1}")");
  }
  Enter("young");
  // Starts again at the same number, so that the second loop meets the missions in the order in
  // which the first one added them.
  id = 9000;
  for (const auto& [type, target, text] : cases) {
    UIManager::ShowUIAceMissionContent(*Live(++id));
    Frame();
    EXPECT_EQ(Read(FormatText("Mission{0}/UILabelInfo", id)), text);
  }
}

TEST_F(MissionBoards, TheMessageShowsTheClaimedRewardNotThatOfTheNextStar) {
  Without({MissionType::Main});
  AddGoal(9001, MissionType::Main, R"(TotalCount="2" Star1="2" Star2="5" Star3="8" ResourceID1="1" ResourceNum1="11"
                                      ResourceID2="1" ResourceNum2="22")");
  Enter("young");
  // Six actions pass the first two goals, 2 and 5, but not the third. After the claim the mission
  // moves on to the second star with its reward of 22, while the message has to show the 11 just
  // received.
  Live(9001)->DoMissionAction(6);
  OpenFromTopRow("PrefabUIBtnMainMission");
  ClickSoon("Mission9001/UIBtnConfirm");
  AwaitShown("UIPopGetReward/UILabelNums");
  EXPECT_EQ(Read("UIPopGetReward/UILabelNums"), "11");

  Click("PrefabUIMainMission/UIBtnClose");
  Frame();
  UIManager::ShowUIAceMissionContent(*Live(9001));  // the message about the reward must not cover this panel
  Run(0.5f);
  EXPECT_FALSE(IsShown("UIPopGetReward"));
}

// The reward of a mission brings experience, and with it a new grade. Three messages follow: about the grade, about a
// mission that asked for this grade, and about the reward.
TEST_F(MissionBoards, ANewGradeIsShownBeforeTheRewardThatHasCausedIt) {
  Without({MissionType::Main});
  AddGoal(9001, MissionType::Main, R"(TotalCount="1" Star1="1" ResourceID1="7" ResourceNum1="700")");
  AddMission(R"(ID="9002" Type="10" Name="四级" TotalCount="4" Star1="4" PrefabName="MissionTribeGrade")");
  Enter("young");
  Live(9001)->DoMissionAction(1);
  OpenFromTopRow("PrefabUIBtnMainMission");
  Run(3);
  ClickSoon("Mission9001/UIBtnConfirm");
  AwaitShown("UIPopTribeUpgrade");
  AwaitShown("UIPopMainMissionAchieved");  // appears only after the server's reply
  Run(0.5f);
  Snap("GradeWithGoal");
  // The grade and the achieved mission may be on the screen together, but the reward has to wait
  // for its turn.
  EXPECT_TRUE(IsShown("UIPopTribeUpgrade") && !IsShown("UIPopGetReward"));
  EXPECT_EQ(Read("UIPopMainMissionAchieved/UILabelName"), "四级");
  AwaitShown("UIPopGetReward");
  Run(2);
  Snap("RewardAfterGrade");
  EXPECT_EQ(Read("UIPopGetReward/UILabelNums"), "700");

  UIManager::ShowPopTribeUpgrade(7, 8);  // the next reward waits until this message is closed
  // Requested while the message about grade 8 is open. The label must still be empty of this
  // reward until that message is closed, and then reads "1" instead of the earlier 700.
  UIManager::ShowPopGetReward({{4, 1}});
  Run(1);
  UIManager::Find<UIPopTribeUpgrade>()->OnClickClose();
  Run(1);
  EXPECT_EQ(Read("UIPopGetReward/UILabelNums"), "1");
  // This message opens before the player has had the time to read the one about the reward.
  UIManager::ShowPopTribeUpgrade(8, 9);
  EXPECT_GT(SceneController::Current->PlaceOfWarnings().y, 0) << "unlocked buildings show warnings at the same time";
  Run(1);
  EXPECT_EQ(Read("UILabelNewGrade"), "9");
  UIManager::Find<UIPopTribeUpgrade>()->OnClickClose();
  Run(1);
  // The message about grade 9 interrupted the reward before it could be read, so the reward is
  // shown a second time.
  EXPECT_EQ(Read("UIPopGetReward/UILabelNums"), "1");
}

// The board has three tabs: missions for grades, and the rankings of the tribes by grade and by strength.
TEST_F(MissionBoards, RankingsShowTheirRewardsTheBestTribesAndThePlayersOwnRank) {
  Enter("grown");
  ClickSoon("PrefabUIBtnSevenDaysGrade/UIBtnIcon");
  AwaitShown("Mission8201");
  // The panel ignores this click, because not all of its rows have appeared yet.
  Hand::Find("TabBtnList1")->Get<Button>()->Click();
  AwaitShown("Mission8204");
  Run(0.5f);

  Click("TabBtnList1");
  // For the ranking by grade, this label shows the tribe's own grade value, and for the ranking by
  // strength, further below, its battle points.
  AwaitText("MyRankRoot/labelValue", "12");
  Run(0.5f);
  EXPECT_EQ(Read("UILabelTitle"), "冲级大赛");
  EXPECT_FALSE(IsShown("Mission8201"));
  EXPECT_TRUE(Hand::Reads("Band/UILabelName", "全服等级排名第1名"));
  EXPECT_EQ(Read("RankGridRoot/LabelRank"), "1");

  Click("TabBtnList2");
  AwaitText("MyRankRoot/labelValue", std::to_string(Tribe().TotalBattlePoint()));
  Run(0.5f);
  EXPECT_TRUE(Hand::Reads("Band/UILabelName", "全服战力排名第4-10名"));
  // Taken from the data that the server has sent, so the first row of the list is compared with
  // the best tribe and not with a fixed number.
  const std::string best = std::to_string(Common::Instance->TribeRankInfos[TribeRankType::BattlePoint].at(0).Star);
  EXPECT_EQ(Read("RankGridRoot/labelValue"), best);

  // The server sends a ranking while another tab is open. When the player selects its tab, the first 50 rows are shown.
  BattleMessages::OnGetRankListData(TribeRankType::Grade, std::vector<TribeRankInfo>(80, {1, "[ff0000]甲", 1, 0, 99}));
  BattleMessages::OnGetRankByTribeData(Tribe().ID, 77, TribeRankType::Grade);
  Frame();
  // The ranking by grade has arrived while the one by strength is open. Neither the list nor the
  // player's own rank may change, since both would then belong to the wrong tab.
  EXPECT_EQ(Read("RankGridRoot/labelValue"), best);
  EXPECT_NE(Read("MyRankRoot/LabelRank"), "77");
  Click("TabBtnList1");
  AwaitReplies();
  Run(0.5f);
  // The server has sent 80 rows, and 50 of them are created. The name below shows that they come
  // from the list delivered in the meantime.
  EXPECT_EQ(Hand::Find("RankGridRoot")->Children().size(), 50u);
  EXPECT_EQ(Read("RankGridRoot/labelName"), "[ff0000]甲");

  Drag("RankView", {0, 200});
  Snap("Ranking");
  EXPECT_LT(Hand::Find("RankView")->Get<Panel>()->ClipOffset.y, -100);

  Click("TabBtnList0");
  AwaitShown("Mission8204");
  EXPECT_EQ(Read("UILabelTitle"), "七日冲级");
  // The time and the reward bands belong to the rankings, so they have to vanish with the change
  // back to the missions.
  EXPECT_FALSE(IsShown("LabelTimeRoot"));
  EXPECT_FALSE(IsShown("Band"));
}

TEST_F(MissionBoards, APurchaseGivesSomeDiamondsBack) {
  Enter("grown");
  OpenFromTopRow("PrefabUIBtnEvent");
  OpenFromTopRow("PrefabUIBtnPayReturn");
  EXPECT_TRUE(IsShown("UIBtnGotoPay"));
  EXPECT_FALSE(IsShown("UIBtnGeReward"));
  Pay();
  AwaitShown("UIBtnGeReward");
  EXPECT_FALSE(IsShown("UIBtnGotoPay"));
  // Replies that are still on their way could change the diamonds. Without this wait, the
  // difference of 300 below could include more than the claimed reward.
  AwaitReplies();
  const int diamonds = Tribe().Diamond;
  Hand::Find("UIBtnGeReward")->Get<Button>()->Click();
  TakeRewards();
  EXPECT_EQ(Tribe().Diamond, diamonds + 300);
  EXPECT_FALSE(IsShown("UIBtnGeReward"));
  EXPECT_EQ(Read("UILabelFinished"), "已领取");
}

// After the first purchase the player can claim a reward. The panel does not list warriors, so the second part of the
// reward is not shown.
TEST_F(MissionBoards, TheRewardForTheFirstPurchaseCanBeClaimedOnce) {
  // Adds a warrior as the second reward. This has to happen before the player enters, so that the
  // panel has something to leave out.
  ChangeRow("LocalMissionData", 4001, R"(ResourceID2="100501" ResourceNum2="1")");
  Enter("young");
  // Closes what is open before showing the panel, so each call builds it from the current state of
  // the mission. The frame in between lets the old panels go first.
  const auto open = [] {
    UIManager::ClearUIs();
    UIManager::CloseVipPlus();
    Frame();
    UIManager::ShowUIMissionFirstPay();
    Run(0.5f);
  };
  open();
  EXPECT_FALSE(IsShown("RewardList1"));
  EXPECT_EQ(Read("RewardList2"), "5");
  EXPECT_FALSE(IsShown("UIBtnGetReward"));
  Click("UIBtnGotoStore");
  AwaitShown("Goods1/UIBtnBuy");
  Pay();
  // The payment is known to the tribe before the mission counts as achieved, so this is a wait of
  // its own. The panel opened next then offers the reward.
  AwaitAchieved(4001);
  AwaitReplies();

  open();
  ClickSoon("UIBtnGetReward");
  TakeRewards();
  // Opened once more after the claim: the panel must remember it and offer neither the reward nor
  // the way to the store.
  open();
  EXPECT_TRUE(IsShown("ClaimedTips"));
  EXPECT_FALSE(IsShown("UIBtnGetReward"));
  EXPECT_FALSE(IsShown("UIBtnGotoStore"));
}

}  // namespace
