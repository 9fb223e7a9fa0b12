/*
 * Tests the list of missions on the home screen, in which the entry of a mission is an object
 * called "Ace" plus its ID. A test first puts missions of its own into the tables, then enters
 * home with a named tribe, because the list is built from what is there at that moment. After that
 * it changes progress through the live mission or its record and waits until the names under
 * ItemRoot have the expected order. The list follows such changes over several frames, so most
 * checks of the order wait, while a plain read follows only where the state has settled. Clicking
 * an entry opens a panel called "Mission" plus the ID, where rewards are taken or a mission is
 * skipped.
 */
#include "app/openers/MissionOpeners.h"
#include "missions/guide/UIHelpIndicator.h"
#include "model/base/CommonManager.h"
#include "tests/ui/home/missions/AtBoards.h"
#include "ui/home/missions/UIAceMissionBoard.h"
#include "world/HomeManager.h"

namespace {

class SideList : public AtBoards {
 protected:
  SideList() {
    // The tests compare the complete list, so missions of these types from the ordinary tables
    // would spoil the comparison. They go before a test adds its own.
    Without({MissionType::TribeGrade, MissionType::Task, MissionType::ChildTask, MissionType::LevelTask,
             MissionType::NewBuilding, MissionType::NewCrops, MissionType::NewProduct, MissionType::BuildingUpgrade});
  }

  // The names are separated by spaces and stand from top to bottom. An empty string waits for an
  // empty list.
  void AwaitItems(const std::string& names) { AwaitOrder("UIAceMissionRoot/ItemRoot", names); }
  static std::string LookOf(const std::string& item) {
    return Hand::Find(item + "/UIBtnBG")->Get<Button>()->NormalSprite();
  }
};

TEST_F(SideList, AnAchievedMissionMovesToTheTopAndTurnsPurple) {
  AddGoal(9001, MissionType::TribeGrade, R"(Name="甲" TotalCount="5")");
  AddGoal(9002, MissionType::Task,
          R"(Name="攻下{0}" TargetID="110102" TotalCount="2" ResourceID1="1" ResourceNum1="7" Info="赢 {0} 次{1}")");
  // This goal is missing from the lists expected below: a mission of type Main gets no entry here.
  AddGoal(9003, MissionType::Main, R"(Name="丙" TotalCount="5")");
  Enter("young");
  AwaitItems("Ace9001 Ace9002");
  // In Name, {0} is replaced by the name of the target. In Info, {0} is the count and {1} the
  // target, so the text checked further down has "2" first and then the same name.
  AwaitText("Ace9002/UILabelTips", "攻下沉船礁");
  EXPECT_EQ(LookOf("Ace9002"), "CycleGreen");

  // Two actions reach the TotalCount of 2 in one call, which achieves the mission and lets it
  // overtake 9001.
  Live(9002)->DoMissionAction(2);
  AwaitItems("Ace9002 Ace9001");
  EXPECT_EQ(LookOf("Ace9002"), "CyclePurple");
  EXPECT_TRUE(IsShown("Ace9002/UISpriteAchieved"));
  Await([] { return !IsShown("Ace9002/UILabelTips"); });
  EXPECT_TRUE(IsShown("Ace9001/UILabelTips"));
  // The tip of an unachieved mission is still visible above and goes away by itself within this
  // time. The achieved mission has lost its tip already.
  Run(8.5f);
  EXPECT_FALSE(IsShown("Ace9001/UILabelTips"));

  // Taken before the reward, so that the 7 of ResourceNum1 can be checked as a difference,
  // whatever the tribe owned.
  const int diamonds = Tribe().Diamond;
  ClickSoon("Ace9002/UIBtnBG");
  AwaitText("Mission9002/UILabelInfo", "赢 2 次沉船礁");
  EXPECT_FALSE(IsShown("Mission9002/UIBtnGo"));
  EXPECT_FALSE(IsShown("Mission9002/UIBtnSkip"));
  Run(0.4f);
  Click("Mission9002/UIBtnConfirm");
  TakeRewards();
  AwaitItems("Ace9001");
  EXPECT_EQ(Tribe().Diamond, diamonds + 7);
  Await([] { return !IsShown("Mission9002") && !Common::CurMaskUI(); });
}

TEST_F(SideList, OnlyTheMostAdvancedMissionOfASeriesIsListed) {
  // The targets are 501, 503 and 502, and 9003 with target 502 is the one listed. So neither the
  // first row nor the highest target number decides.
  AddGoal(9001, MissionType::NewBuilding, R"(TargetID="501" TotalCount="5")");
  AddGoal(9002, MissionType::NewBuilding, R"(TargetID="503" TotalCount="3")");
  AddGoal(9003, MissionType::NewBuilding, R"(TargetID="502" TotalCount="3")");
  Enter("young");
  AwaitItems("Ace9003");
  // This brings 9001 to its dialog while 9003 still holds the place. Once 9003 is finished and
  // rewarded, the place goes to 9001 and not to 9002.
  Live(9001)->ChangeMissionStep(MissionStep::Dialog, false);
  Live(9003)->DoMissionAction(3);
  Live(9003)->GetReward(false);
  AwaitItems("Ace9001");

  // A refresh empties the list first and fills it in later frames. That is why the entry is
  // missing one frame later and has to be awaited again.
  Hand::Find("UIAceMissionRoot")->Get<UIAceMissionBoard>()->RefreshItemList();
  Frame();
  EXPECT_FALSE(IsShown("Ace9001"));
  AwaitItems("Ace9001");
}

TEST_F(SideList, AMissionThatStartsAgainOnANewDayIsListedOnce) {
  AddGoal(9001, MissionType::TribeGrade, R"(Name="甲" TotalCount="5")");
  Enter("young");
  AwaitItems("Ace9001");
  Record(9001)->Type = MissionType::Daily;  // on a new day, the type in the record counts, not that in the table
  CommonManager::OnNewDay();
  // Leaves time for a second entry to appear. Without it, the comparison could succeed before a
  // duplicate is added.
  Run(1);
  AwaitItems("Ace9001");
}

TEST_F(SideList, AMissionIsListedAsSoonAsItsLevelIsUnlocked) {
  AddMission(R"(ID="9001" Type="108" TargetID="110101" TotalCount="9" PrefabName="MissionTask")");
  // The level now needs grade 2, which the tribe has not reached yet, so the list starts empty.
  ChangeRow("LocalTaskData", 110101, R"(HomeGrade="2")");
  Enter("young");
  EXPECT_EQ(Order("UIAceMissionRoot/ItemRoot"), "");
  Tribe().Grade = 2;
  // The grade was written straight into the tribe, so the mission is asked to check its conditions
  // again.
  Live(9001)->CheckValid(false);
  AwaitItems("Ace9001");
}

TEST_F(SideList, ArrowsShowThatTheListGoesOnAndBadgesThatThereIsSomethingToDo) {
  for (int id = 9001; id <= 9006; ++id)
    AddGoal(id, MissionType::TribeGrade, R"(Name="目标" TotalCount="5" Icon="Egg")");
  Enter("young");
  AwaitItems("Ace9001 Ace9002 Ace9003 Ace9004 Ace9005 Ace9006");
  // Six entries are more than the list can show at once, so the lower arrow appears. The drag then
  // reaches the end, where the arrows change places.
  Run(1.5f);
  EXPECT_TRUE(IsShown("UISpriteArrowDown"));
  EXPECT_FALSE(IsShown("UISpriteArrowUp"));
  Drag("Ace9003/UIBtnBG", {0, 400});
  Await([] { return IsShown("UISpriteArrowUp") && !IsShown("UISpriteArrowDown"); });

  // Sets the flag by hand and lets the mission announce it. Its entry jumps to the top with the
  // badge "1", and the list scrolls back there, which hides the upper arrow.
  Live(9005)->CanAction = true;
  Live(9005)->CheckMissionCanAction();
  AwaitItems("Ace9005 Ace9001 Ace9002 Ace9003 Ace9004 Ace9006");
  EXPECT_EQ(Read("Ace9005/UILabelNUms"), "1");
  Await([] { return !IsShown("UISpriteArrowUp"); });

  // Makes the guide hand point at the last entry, although the list stands at its top.
  MissionBase::OnMissionTryPoint(*Live(9006));
  Run(2);
  EXPECT_EQ(TapHand(), "UIBtnBG");
  AwaitShown("Mission9006/UIBtnGo");
}

TEST_F(SideList, TheGuideHandLeadsThroughATutorialMission) {
  AddGoal(9001, MissionType::Newbie,
          R"(Name="第一步" IndicateTypeValue="4" DialogID="201" TotalCount="1" ResourceID1="4" ResourceNum1="50"
             Info="跟着小螺走一走。")");
  Enter("young");
  int guided = 0;
  Listener listener;
  listener.Listen(Begin(9001).OnDoIndicator, [&guided] { ++guided; });
  EXPECT_EQ(TapHand(), "UIBtnBG");
  // The hand moves from the entry to the button in the panel that opens. Tapping before it has
  // arrived would hit the wrong object.
  Await([] { return Common::CurIndicator() && Common::CurIndicator()->MyUITarget->Object().Name() == "UIBtnGo"; });
  Run(1);
  Snap("LoneFirstStep");
  EXPECT_FALSE(Hand::Find("MyAvatarItem")->Parent()->Child("UISpriteIcon")->IsShown());
  EXPECT_EQ(TapHand(), "UIBtnGo");
  Await([&guided] { return guided == 1; });
  EXPECT_EQ(Read("Ace9001/UILabelTips"), "第一步");

  Live(9001)->DoMissionAction(1);
  // Achieving the mission does not end it. The hand still leads through the remaining steps until
  // the record says Finished, and then the entry goes.
  FollowHandUntil([] { return Record(9001)->MyStep() == MissionStep::Finished; });
  AwaitItems("");
}

TEST_F(SideList, AMissionCanBeSkippedForDiamonds) {
  AddGoal(9001, MissionType::NewCrops, R"(Name="收获{0}" TargetID="3102" TotalCount="30" Info="收获 {0} 份{1}。")");
  Enter("young");
  const int price = Record(9001)->GetSkipPrice()->Count;
  ASSERT_GT(price, 0);
  // With 50 diamonds and a price of 30, for example, this takes 50 - 30 + 1 = 21 and leaves 29.
  sandbox.Tell("game take 1 " + std::to_string(Tribe().Diamond - price + 1));  // leaves one diamond too few
  Await([price] { return Tribe().Diamond == price - 1; });
  ClickSoon("Ace9001/UIBtnBG");
  AwaitText("UIPriceItemSkip/UILabelNums", std::to_string(price));
  Run(0.4f);
  Snap("LoneCrop");
  Click("UIBtnSkip");
  Await([] { return Hand::Reads("WarningDlg", "钻石不够!"); });
  EXPECT_FALSE(IsAchieved(9001));

  sandbox.Tell("game give 1 1");  // gives the tribe 1 diamond
  Await([price] { return Tribe().Diamond == price; });
  // Now the tribe owns exactly the price, which is enough and leaves 0. The skip fills the count
  // to 30/30, but the reward still has to be confirmed.
  ClickSoon("UIBtnSkip");
  AwaitReplies();
  EXPECT_EQ(Tribe().Diamond, 0);
  EXPECT_EQ(Read("Mission9001/UILabelCount"), "30/30");
  EXPECT_TRUE(IsShown("Mission9001/UIBtnConfirm"));
  EXPECT_FALSE(IsShown("UIBtnSkip"));
}

TEST_F(SideList, MissionsAreHiddenDuringAVisit) {
  AddGoal(9001, MissionType::Story, R"(TotalCount="1")");
  Enter("guided");
  Begin(9001);
  AwaitItems("Ace9001");
  VisitAFriend();
  // The entry, the story line and the button must all be gone during the visit. The failing name
  // is printed.
  for (const char* each : {"Ace9001", "UIMissionStoryRoot", "UIBtnSevenDays"}) EXPECT_FALSE(IsShown(each)) << each;

  HomeManager::Instance->OnClickBackHome();
  AwaitHome();
  AwaitItems("Ace9001");
  EXPECT_TRUE(IsShown("UIMissionStoryRoot"));
}

TEST_F(SideList, TheStoryLineShowsTheStoryMissionUntilItEnds) {
  AddGoal(9001, MissionType::Story, R"(Name="椰子不见了" TotalCount="1")");
  Enter("young");
  Begin(9001);
  AwaitText("UIMissionStoryRoot/UILabelInfo", "椰子不见了");
  Run(2);
  Snap("StoryStrip");
  int guided = 0;
  Listener listener;
  listener.Listen(Live(9001)->OnDoIndicator, [&guided] { ++guided; });
  ClickSoon("UIMissionStoryRoot/UISpriteBG");
  Await([&guided] { return guided == 1; });

  // While this panel is open, the label of the story line is switched off. The mission then ends
  // under it, and the whole line has to disappear.
  UIManager::ShowUIMissionFirstPay();
  Run(0.1f);
  EXPECT_FALSE(Hand::Find("UIMissionStoryRoot")->GetBelow<Label>()->IsOn());
  Live(9001)->DoMissionAction(1);
  Await([] { return !IsShown("UIMissionStoryRoot"); });
}

}  // namespace
